// The body of a form as web servers know it, for forms that carry files.
#pragma once

#include "conn/request/UploadFile.h"
#include "os/base/ArrayList.h"

/// The fields as they are now: the script may change them and their files once it has sent the form.
JRef<ArrayList*> takenFields(const ArrayList& fields);
/// Adds the fields (DirectFormSubmitInfo), divided by DirectFormSubmitInfo::Boundary.
void addMultipart(UploadFile& body, const ArrayList& fields);
/// The name of a file among the fields that isn't there any more; empty without one. Such a form can't be
/// sent.
std::string missingFile(const ArrayList& fields);
