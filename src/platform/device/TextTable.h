// Reads files of user texts: lines of "key" = "text"; with comments between them.
#pragma once

#include <string>
#include <string_view>
#include <unordered_map>

/// Adds the file's texts, replacing those that are known. False when the file breaks the rules; what comes
/// before the fault is kept.
bool readTextTable(std::string_view file, std::unordered_map<std::string, std::string>& texts);
