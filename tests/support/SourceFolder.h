// Where tests find the files of the project.
#pragma once

#include <string>

/// A path below the project's root: sourcePath("/tests/server/demo").
std::string sourcePath(const std::string& below);
