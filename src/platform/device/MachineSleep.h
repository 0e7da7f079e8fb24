// The machine's sleep, as the system announces it.
#pragma once

#include <functional>

/// Calls with true before the machine sleeps, and with false when it has woken. Never where no system tells.
void followMachineSleep(std::function<void(bool sleeps)> told);
