// The body of a form as web servers know it, for forms that carry files.
#pragma once

#include "conn/request/UploadFile.h"
#include "os/base/ArrayList.h"

/// Adds the fields (DirectFormSubmitInfo), divided by DirectFormSubmitInfo::Boundary.
void addMultipart(UploadFile& body, const ArrayList& fields);
/// The name of a file among the fields that isn't there any more; empty without one. Such a form can't be
/// sent.
std::string missingFile(const ArrayList& fields);
