#include "html/view/text/BRView.h"

#include "markup/AttributeSet.h"
#include "os/graphics/Font.h"

BRView::BRView(Element* of) : View(of) {}

SizeExt BRView::setSize(int, int, int, int) {
    const int height = attributes ? attributes->getAttribute_Int(AttrSize, 0) : 0;
    return {0, height > 0 ? height : textFont()->getHeight()};
}
