// Pages can write every database and settings file in the storage root, so a path that is read from one of
// them is outside input: it counts only when it names a file in the folder that it is meant for.
#pragma once

#include <initializer_list>

#include "os/base/String.h"

namespace Utils {

/// The whole path, when it passes the gate and lies in one of the folders ("data/imagecache"), at any depth.
/// Otherwise, and for a path that names a folder, an empty text. The file need not exist. Whole paths hold
/// after the storage root has moved, too.
JRef<String*> storedPath(const JRef<String*>& path, std::initializer_list<const char*> folders);

}  // namespace Utils
