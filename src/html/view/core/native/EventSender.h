// Hands events to the page or page view behind a native view. Scripts that run on them may close the page:
// its object is kept until the call returns.
#pragma once

#include "event/Module.h"
#include "os/base/JRef.h"
#include "os/base/Object.h"
#include "platform/base/WeakRef.h"

inline int sendUIEvent(const WeakRef<Module>& owner, EventObj& event) {
    Module* const module = owner.get();
    if (!module) return 0;
    const JRef<Object*> kept = dynamic_cast<Object*>(module);
    return module->handleUIEvent(event);
}

inline int sendEvent(const WeakRef<Module>& owner, EventObj& event) {
    Module* const module = owner.get();
    if (!module) return 0;
    const JRef<Object*> kept = dynamic_cast<Object*>(module);
    return module->handleEvent(event);
}
