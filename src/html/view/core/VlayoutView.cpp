#include "html/view/core/VlayoutView.h"

#include "html/view/text/LabelView.h"

VlayoutView::VlayoutView(Element* of) : BlockView(of) {}

void VlayoutView::Layout(SizeList& sizes) {
    int y = 0, widest = 0;
    for (size_t i = 0; i < children.size(); ++i) {
        View& child = *children[i];
        if (sizes[i].width == SizeFillRest) sizes[i] = resetSize(children[i], rect.width);
        child.rect.x = child.marginLeft;
        child.rect.y = y;
        reline(static_cast<int>(i), 1, sizes, sizes[i].width - LabelView::blankAfter(child), sizes[i].height);
        y += sizes[i].height;
        widest = std::max(widest, sizes[i].width);
    }
    contentWidth = std::max(rect.width, widest);
    LayoutY(y);
}
