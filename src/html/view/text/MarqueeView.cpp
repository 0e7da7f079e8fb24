#include "html/view/text/MarqueeView.h"

#include "markup/AttributeSet.h"
#include "markup/Element.h"
#include "os/graphics/Font.h"
#include "os/graphics/Graphics.h"
#include "os/utils/Paths.h"
#include "platform/base/Unicode.h"
#include "platform/loop/NSTimer.h"
#include "platform/views/UIView.h"

namespace {
constexpr double FrameSeconds = 1.0 / 60;  // no step comes sooner than the next picture
constexpr int StepPixels = 5;
constexpr int DefaultDelay = 100;  // milliseconds

JRef<String*> textIn(const Element& element) {
    std::string text = element.getAttribute(AttrValue)->str();
    for (int i = 0; i < element.getElementCount(); ++i) {
        const Element* child = element.getElement(i);
        if (child->tagId == TagText) text += child->getAttribute(AttrValue)->str();
    }
    return newString(inOneLine(text));  // wherever the markup breaks its own
}
}  // namespace

MarqueeView::MarqueeView(Element* of) : View(of) {
    if (!of) return;
    MarqueeView::parseBaseAttribute();
    href = getAttribute(AttrHref);
    urltype = getAttribute(AttrUrltype);
    target = Utils::getTarget(getAttribute(AttrTarget));
    behavior = getAttribute(AttrBehavior);
    if (!alternates()) behavior = newString("scroll");
    direction = attributes->getAttribute_Str(AttrDirection, "left");
    way_ = writtenWay();
    scrollDelay = attributes->getAttribute_Int(AttrScrolldelay, DefaultDelay);
    if (scrollDelay < 1) scrollDelay = DefaultDelay;
    loop = attributes->getAttribute_Int(AttrLoop, -1);
    if (loop == 0) loop = -1;
}

MarqueeView::~MarqueeView() {
    stop();
}

void MarqueeView::parseBaseAttribute() {
    View::parseBaseAttribute();
    if (element) value = textIn(*element);
}

SizeExt MarqueeView::setSize(int availableWidth, int, int styleWidth, int styleHeight) {
    font = textFont();
    contentWidth = font->measureTextWidth(utf16(value), 0, static_cast<int>(utf16(value).size()));
    contentHeight = font->getHeight();
    const RectExt before = rect;
    rect.width = styleWidth > 0 ? styleWidth : availableWidth;
    rect.height = styleHeight > 0 ? styleHeight : contentHeight;
    if (rect.width < before.width || rect.height < before.height)
        placeAtStart();  // it may be far outside now
    return {rect.width, rect.height};
}

void MarqueeView::createSysView() {
    View::createSysView();
    if (!sysView || !sysView->superview()) return;
    sysView->setClipsToBounds(true);
    if (timer_) return;
    placeAtStart();
    setScrollDelay(scrollDelay);
}

void MarqueeView::removeFromSuperView() {
    stop();
    View::removeFromSuperView();
}

// Moving.

bool MarqueeView::alternates() const {
    return behavior && behavior->equalsIgnoreCase("alternate");
}

MarqueeView::Way MarqueeView::writtenWay() const {
    if (!direction) return Left;
    if (direction->equalsIgnoreCase("right")) return Right;
    if (direction->equalsIgnoreCase("up")) return Up;
    return direction->equalsIgnoreCase("down") ? Down : Left;
}

void MarqueeView::placeAtStart() {
    const Way to = way_;
    const int room = isSideways() ? rect.width : rect.height,
              text = isSideways() ? contentWidth : contentHeight;
    turnedBack_ = false;
    if (alternates()) {
        position_ = to == Left || to == Up ? room - text : 0;
    } else {
        position_ = to == Left || to == Up ? room : -text;
    }
}

void MarqueeView::step() {
    const Way to = way_;
    const int room = isSideways() ? rect.width : rect.height,
              text = isSideways() ? contentWidth : contentHeight;
    const bool shrinks = (to == Left || to == Up) != turnedBack_;
    position_ += shrinks ? -StepPixels : StepPixels;

    bool hasPassed = false;
    if (alternates()) {
        // A text longer than the room moves until its other end is seen.
        const int low = std::min(0, room - text), high = std::max(0, room - text);
        hasPassed = shrinks ? position_ <= low : position_ >= high;
        position_ = std::clamp(position_, low, high);
        if (hasPassed) turnedBack_ = !turnedBack_;
    } else {
        hasPassed = shrinks ? position_ <= -text : position_ >= room;
        if (hasPassed) placeAtStart();
    }
    redrawSelf();
    if (hasPassed && loop > 0 && ++passes_ >= loop) stop();
}

void MarqueeView::stop() {
    if (timer_) timer_->invalidate();
    timer_.reset();
}

void MarqueeView::paint(Graphics* graphics, const RectExt& area) {
    const unsigned fill = style.getBackgroundColor(0);
    if (fill >> 24) graphics->fillRectangle(fill, area);
    const int x = isSideways() ? position_ : 0;
    const int y = isSideways() ? (area.height - contentHeight) / 2 : position_;
    graphics->drawSingleLineString(font, value, {area.x + x, area.y + y, contentWidth + 1, contentHeight},
                                   textColor(), AlignLeft, AlignTop);
}

int MarqueeView::partAt(PointExt) {
    return isEmpty(href) || disabled ? NoPart : WholeView;
}

void MarqueeView::onTap(int) {
    openLink(href, Utils::getTargetType(static_cast<char>(target)), urltype);
}

// Scripts.

void MarqueeView::setBehavior(const JRef<String*>& text) {
    behavior = text;
    way_ = writtenWay();
    placeAtStart();
    redrawSelf();
}

void MarqueeView::setDirection(const JRef<String*>& text) {
    direction = text;
    if (!alternates()) return;
    way_ = writtenWay();
    placeAtStart();
    redrawSelf();
}

void MarqueeView::setScrollDelay(int milliseconds) {
    stop();
    if (disabled) return;
    scrollDelay = milliseconds;
    timer_ = NSTimer::scheduledTimerWithTimeInterval(
        std::max(milliseconds / 1000.0, FrameSeconds), RunLoop::Target(this), [this](NSTimer&) { step(); },
        true);
}
