// The body of a form as web servers know it, for forms that carry files.
#pragma once

#include "conn/request/UploadFile.h"
#include "os/base/ArrayList.h"

/// Adds the fields (DirectFormSubmitInfo), divided by DirectFormSubmitInfo::Boundary. A file that isn't there
/// is sent as its path.
void addMultipart(UploadFile& body, const ArrayList& fields);
