// Long work whose caller needs the answer before it can go on, as a script does that has called a function.
#pragma once

#include <functional>

/// Main thread. Does the work on a thread of its own and gives its answer. Work that ends within a moment is
/// simply waited for. During longer work the run loop goes on, so that the window answers: whatever the
/// caller doesn't hold may be gone afterwards.
bool awaitWork(std::function<bool()> work);
