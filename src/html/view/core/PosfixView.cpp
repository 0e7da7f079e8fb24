#include "html/view/core/PosfixView.h"

PosfixView::PosfixView(Element* of) : View(of) {}

SizeExt PosfixView::setSize(int, int, int, int) {
    return {0, 0};
}
