#include "view/window/switcher/CloseRectView.h"

#include "os/graphics/Graphics.h"
#include "os/image/ImageExt.h"

void CloseRectView::paint(Graphics& graphics, const RectExt& area) {
    graphics.drawImage(ImageExt::LoadImageFromFile("bundle:close_swithappview.png"), area);
}

int CloseRectView::cellAt(PointExt point) const {
    return RectExt(bounds()).contains(point.x, point.y) ? 0 : NoCell;
}
