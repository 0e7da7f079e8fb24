// A file that is needed later, when its page, its app and the cleaners may have changed or removed it.
#pragma once

#include <string>

namespace Utils {

/// Keeps what a file holds now under a name of the caller's own, in a folder that is made if it is missing.
/// From then on the two have nothing to do with each other. True once the whole of it would be found again
/// after a power cut; otherwise the name is as before.
bool takeFile(const std::string& from, const std::string& to);

}  // namespace Utils
