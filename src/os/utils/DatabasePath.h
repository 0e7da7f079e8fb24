// The gate for databases. Other files pass Utils::allowedPath, which first brings what stands in the log of a
// database into its file; one that is opened as a database keeps its log.
#pragma once

#include <string>

namespace Utils {

std::string allowedDatabase(const std::string& path);

}  // namespace Utils
