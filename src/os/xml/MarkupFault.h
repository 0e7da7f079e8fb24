// Says in the log why markup could not be read, so that its author finds the place.
#pragma once

#include <string>

#include "os/base/String.h"

namespace Utils {

/// A file or address as its author knows it: from the app's folder on, and without a query.
std::string nameForAuthors(const JRef<String*>& address);
/// Logs file, line and reason of the first fault.
void logMarkupFault(const JRef<String*>& address, const JRef<String*>& markup);

}  // namespace Utils
