// The body of a form that carries files, written to a file of its own: forms can be larger than the memory.
#pragma once

#include <string>

#include "os/ArrayList.h"

/// Writes the fields (DirectFormSubmitInfo), divided by DirectFormSubmitInfo::Boundary; false when the file
/// can't be written. A file that isn't there is sent as its path.
bool writeMultipartBody(const ArrayList& fields, const std::string& path);
