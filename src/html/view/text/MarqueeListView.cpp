#include "html/view/text/MarqueeListView.h"

#include "markup/AttributeSet.h"
#include "markup/Element.h"
#include "os/graphics/Font.h"
#include "os/graphics/Graphics.h"
#include "platform/loop/NSTimer.h"
#include "platform/views/UIView.h"

namespace {
constexpr double SecondsEach = 3;
}  // namespace

MarqueeListView::MarqueeListView(Element* of) : View(of) {
    for (int i = 0; of && i < of->getElementCount(); ++i) {
        const AttributeSet& child = *of->getElement(i)->getAttributes();
        const JRef<String*> caption = child.getAttribute_Str(AttrCaption, "");
        if (isEmpty(caption)) continue;
        entries_.push_back(
            {caption, child.getAttribute_Str(AttrHref, ""), child.getAttribute_Str(AttrTarget, "")});
    }
}

MarqueeListView::~MarqueeListView() {
    stop();
}

SizeExt MarqueeListView::setSize(int availableWidth, int, int styleWidth, int styleHeight) {
    rect.width = styleWidth > 0 ? styleWidth : availableWidth;
    rect.height = styleHeight > 0 ? styleHeight : textFont()->getHeight();
    return {rect.width, rect.height};
}

void MarqueeListView::createSysView() {
    View::createSysView();
    if (timer_ || entries_.size() < 2 || !sysView || !sysView->superview()) return;
    const auto showNext = [this](NSTimer&) {
        if (isPressed()) return;  // the finger means this one
        shown_ = (shown_ + 1) % entries_.size();
        redrawSelf();
    };
    timer_ = NSTimer::scheduledTimerWithTimeInterval(SecondsEach, RunLoop::Target(this), showNext, true);
}

void MarqueeListView::removeFromSuperView() {
    stop();
    View::removeFromSuperView();
}

void MarqueeListView::stop() {
    if (timer_) timer_->invalidate();
    timer_.reset();
}

void MarqueeListView::paint(Graphics* graphics, const RectExt& area) {
    const unsigned fill = style.getBackgroundColor(0);
    if (fill >> 24) graphics->fillRectangle(fill, area);
    if (entries_.empty()) return;
    graphics->drawSingleLineString(textFont(), entries_[shown_].caption, area, textColor(),
                                   style.getTextAlign(AlignLeft), AlignMiddle);
}

void MarqueeListView::onTap(int) {
    openLink(entries_[shown_].href, entries_[shown_].target);
}
