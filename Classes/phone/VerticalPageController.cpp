#include "Classes/phone/VerticalPageController.h"

#include "Classes/common/Look.h"
#include "platform/graphics/CGContext.h"

namespace {
constexpr CGFloat DotSize = 6;
constexpr CGFloat DotStep = 14;
}  // namespace

VerticalPageController::VerticalPageController(const CGRect& frame) : UIView(frame) {
    setUserInteractionEnabled(false);
}

void VerticalPageController::setPageNumber(int pages) {
    pageNumber_ = pages;
    setNeedsDisplay();
}

void VerticalPageController::UpdatePageViewWithIndex(int index) {
    if (std::exchange(currentIndex_, index) != index) setNeedsDisplay();
}

void VerticalPageController::drawRect(const CGRect&, CGContext& context) {
    for (int page = 0; page < pageNumber_; ++page) {
        context.setFillColor(Look::color(page == currentIndex_ ? Palette::Accent : Palette::Border));
        context.fillPath(CGPath::withEllipse({0, DotStep * page, DotSize, DotSize}));
    }
}
