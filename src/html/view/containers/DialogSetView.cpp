#include "html/view/containers/DialogSetView.h"

DialogSetView::DialogSetView(Element* of) : BlockView(of) {}

SizeExt DialogSetView::setSize(int, int, int, int) {
    rect = {};
    return {0, 0};
}

int DialogSetView::handleEvent(EventObj&) {
    return 0;
}
