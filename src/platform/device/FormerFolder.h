// A folder that gives way to a new one, on a disk that can't exchange the two in one step: meanwhile it lies
// beside its place.
#pragma once

#include <string>

namespace FormerFolder {

/// Where it lies.
std::string pathOf(const std::string& folder);
/// For all folders in this one: if the client was ended in between, there is the old or the new one.
void bringBack(const std::string& parent);

}  // namespace FormerFolder
