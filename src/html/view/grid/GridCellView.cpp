#include "html/view/grid/GridCellView.h"

#include "html/view/core/View.h"
#include "os/utils/Sizes.h"

GridCellView::GridCellView(View& cell) : canvas(cell.rect.GetCGRect()) {
    setWnd(WeakRef<Module>(&cell));
}

void GridCellView::touchesBegan(const UITouchSet& touches, UIEvent& event) {
    if (touches.front()->tapCount() >= 2) return;
    canvas::touchesBegan(touches, event);
    closeLongPressTimer();
}

CGPoint GridCellView::getTipPostion(CGSize bubble) {
    const CGFloat gap = Utils::getPixelByDp(2);
    return {bounds().size.width - gap - bubble.width, gap};
}
