// Files that have to lie in the folder of one app, whatever a page or a script has written.
#pragma once

#include <string>

#include "os/base/String.h"

namespace Utils {

/// The file of a path within an app's folder, which may begin with "res:", or "res:{other}" for another
/// app's. Empty when it leads out of that folder.
std::string fileOfApp(std::string appId, std::string path);

/// The path of a file without the query and the anchor that an address has behind it, unless they belong to
/// the name of a file that exists.
JRef<String*> withoutQuery(const JRef<String*>& path);

}  // namespace Utils
