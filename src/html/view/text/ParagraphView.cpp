#include "html/view/text/ParagraphView.h"

ParagraphView::ParagraphView(Element* of) : BlockView(of) {}

SizeExt ParagraphView::setSize(int availableWidth, int availableHeight, int, int styleHeight) {
    return BlockView::setSize(availableWidth, availableHeight, SizeNotSet, styleHeight);
}
