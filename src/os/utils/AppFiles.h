// Files that have to lie in the folder of one app, whatever a page or a script has written.
#pragma once

#include <string>

namespace Utils {

/// The file of a path within an app's folder, which may begin with "res:". Empty when it leads out of that
/// folder.
std::string fileOfApp(const std::string& appId, std::string path);

}  // namespace Utils
