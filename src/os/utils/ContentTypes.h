// The content type that a file is uploaded under.
#pragma once

#include "os/JRef.h"
#include "os/String.h"

namespace Utils {

/// By the name's extension; "unkown" for all that are not in the table.
JRef<String*> getContentTypeByFileName(const JRef<String*>& fileName);

}  // namespace Utils
