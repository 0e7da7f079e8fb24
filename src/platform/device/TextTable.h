// Reads files of user texts: lines of "key" = "text"; with comments between them.
#pragma once

#include <string>
#include <string_view>
#include <unordered_map>

/// Adds the file's texts, replacing those that are known. The number of the first line that breaks the rules,
/// or 0: such a line is left out.
int readTextTable(std::string_view file, std::unordered_map<std::string, std::string>& texts);
