// How much memory the client takes.
#pragma once

#include <cstddef>

/// What lies in the machine's memory now, in bytes; 0 where the system doesn't tell.
size_t residentMemory();
/// Gives back what has been freed, which the client would otherwise keep for later.
void returnFreeMemory();
