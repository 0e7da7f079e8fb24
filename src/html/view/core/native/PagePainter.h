// Lets a page view paint into the context of its native view.
#pragma once

#include "event/Module.h"
#include "platform/views/UIView.h"

namespace PagePainter {
/// Sends the owner a draw event for the area, which is in the native view's coordinates.
void paint(const WeakRef<Module>& owner, UIView& view, const CGRect& area, CGContext& context);
}  // namespace PagePainter
