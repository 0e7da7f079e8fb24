#include "html/view/core/HlayoutView.h"

#include "html/view/text/LabelView.h"

HlayoutView::HlayoutView(Element* of) : BlockView(of) {}

void HlayoutView::Layout(SizeList& sizes) {
    int used = 0, filling = 0;
    for (const SizeExt& size : sizes) {
        if (size.width == SizeFillRest) {
            ++filling;
        } else {
            used += size.width;
        }
    }
    int rest = std::max(0, rect.width - used), x = 0, end = 0, height = 0;
    for (size_t i = 0; i < children.size(); ++i) {
        View& child = *children[i];
        if (sizes[i].width == SizeFillRest) {
            const int share = rest / filling--;
            rest -= share;
            sizes[i] = resetSize(children[i], share);
        }
        child.rect.x = x + child.marginLeft;
        child.rect.y = 0;
        x += sizes[i].width;
        if (sizes[i].width > 0) end = x - LabelView::blankAfter(child);
        height = std::max(height, sizes[i].height);
    }
    reline(0, static_cast<int>(children.size()), sizes, end, height);
    contentWidth = std::max(rect.width, x);
    LayoutY(height);
}
