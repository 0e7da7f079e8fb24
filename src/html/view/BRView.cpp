#include "html/view/BRView.h"

#include "html/view/TextStyle.h"
#include "markup/AttributeSet.h"
#include "os/Font.h"
#include "os/ResMng.h"

BRView::BRView(Element* of) : View(of) {}

SizeExt BRView::setSize(int, int, int, int) {
    int height = attributes ? attributes->getAttribute_Int(AttrSize, 0) : 0;
    if (height <= 0) {
        const int size = textStyle().fontSize > 0 ? textStyle().fontSize : style.getFontsize(20, false);
        height = ResMng::getFont(0, size)->getHeight();
    }
    return {0, height};
}
