// Tells a page view that the keyboard shows while its text is edited.
#pragma once

#include "event/Module.h"
#include "platform/base/WeakRef.h"

namespace KeyboardWatch {
/// Until stop or the watcher's end.
void start(const Weakable& watcher, const WeakRef<Module>& view);
void stop(const Weakable& watcher);
}  // namespace KeyboardWatch
