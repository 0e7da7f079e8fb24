// The one folder of the storage that the gate keeps closed, for what pages may reach only with the user's
// leave. It lies directly in the root, so that no folder above it can be moved or deleted either.
#pragma once

#include <string>

namespace Utils {

std::string privateFolder();

}  // namespace Utils
