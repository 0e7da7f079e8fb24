// Which page view a finger touches, with those around it, where one native view shows many.
#pragma once

#include "platform/views/TouchedThing.h"

class Module;

namespace TouchedViews {

/// Adds them and answers the native view of their page; none when the owner of the native view isn't one.
const UIView* add(Module* owner, const UIView& native, CGPoint point, TouchedThings& things);

}  // namespace TouchedViews
