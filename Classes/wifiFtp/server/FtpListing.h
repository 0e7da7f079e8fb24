// What LIST and NLST send.
#pragma once

#include <string>

/// A line "total N", then one for each entry of the folder that isn't hidden, as "ls -l" writes it; or for
/// the file itself.
std::string createList(const std::string& directory);
