// How full the device's battery is.
#pragma once

#include <optional>

namespace Battery {

/// From 0 to 100; none on a machine without one.
std::optional<int> percent();
/// For tests: what is answered from now on, whatever the machine has. Negative: there is no battery. None:
/// the machine's again.
void feed(std::optional<int> percent);

}  // namespace Battery
