#include "html/view/core/native/PagePainter.h"

#include <cmath>

#include "event/ViewEvents.h"
#include "html/view/core/native/EventSender.h"
#include "os/graphics/Graphics.h"

void PagePainter::paint(const WeakRef<Module>& owner, UIView& view, const CGRect& area, CGContext& context) {
    if (!owner) return;
    const CGRect all = view.bounds();
    Graphics graphics(&context, static_cast<int>(std::ceil(all.right())),
                      static_cast<int>(std::ceil(all.bottom())));
    // Whole pixels around the area, so that nothing at its edge is left out.
    const int x = static_cast<int>(std::floor(area.origin.x)),
              y = static_cast<int>(std::floor(area.origin.y));
    const RectExt clip(x, y, static_cast<int>(std::ceil(area.right())) - x,
                       static_cast<int>(std::ceil(area.bottom())) - y);
    DrawEvent event(&graphics, clip, &view);
    sendUIEvent(owner, event);
}
