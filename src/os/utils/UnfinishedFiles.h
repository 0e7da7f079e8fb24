// Files on their way to their place.
#pragma once

#include <string>

namespace Utils {

/// Where a new file or folder is made before it takes its place: among the temporary files, which each start
/// clears away, or beside its place where that is on another disk.
std::string unfinishedPath(const std::string& target);

}  // namespace Utils
