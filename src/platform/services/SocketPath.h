// Where a local socket lies that belongs to a folder.
#pragma once

#include <string>

/// By that name it can be made and found in this process, however long the folder's own name is: only some
/// hundred bytes of a path count for a socket. From outside it is FOLDER/NAME.
std::string socketPath(const std::string& folder, const std::string& name);
