// The one folder of the storage that the gate keeps closed, for what pages may reach only with the user's
// leave. It lies directly in the root, so that no folder above it can be moved or deleted either.
#pragma once

#include <string>

namespace Utils {

std::string privateFolder();
/// Whether a file of the bundle is for the client alone: apps may come from anybody's server.
bool isForClientAlone(const std::string& path);

}  // namespace Utils
