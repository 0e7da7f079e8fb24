#include "html/view/capture/SignView.h"

#include "html/view/files/BrowseView.h"

SignView::SignView(const BrowseView& strokes) : strokes_(strokes) {
    setUserInteractionEnabled(false);
    setAutoresizingMask(UIViewAutoresizingFlexibleWidth | UIViewAutoresizingFlexibleHeight);
}

void SignView::drawRect(const CGRect&, CGContext& context) {
    strokes_.drawWithScale(context, 1);
}
