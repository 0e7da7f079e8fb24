// Files that grow at their end, and have something to close them there.
#pragma once

#include <string>
#include <string_view>

namespace FileEnd {

/// Writes over the end of a file that has just this end; false, and nothing changed, for any other.
bool replace(const std::string& path, std::string_view end, std::string_view bytes);

}  // namespace FileEnd
