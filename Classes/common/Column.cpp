#include "Classes/common/Column.h"

#include <cmath>

#include "Classes/common/Look.h"

void Column::append(const std::shared_ptr<UIView>& view) {
    addSubview(view);
    Look::resized(*view);
}

void Column::addCentred(const std::shared_ptr<UIView>& view) {
    centred_.push_back(add(view));
}

void Column::addSpace(CGFloat height) {
    make<UIView>(CGRect(0, 0, 0, height))->setUserInteractionEnabled(false);
}

void Column::setFilling(const std::shared_ptr<UIView>& view) {
    filling_ = view;
    setNeedsLayout();
}

void Column::setPadding(const UIEdgeInsets& padding) {
    if (std::exchange(padding_, padding) != padding) setNeedsLayout();
}

void Column::show(UIView& view, bool shows) {
    view.setHidden(!shows);
    Look::resized(view);
}

CGSize Column::sizeThatFits(CGSize available) const {
    const CGFloat width = available.width - padding_.left - padding_.right;
    CGFloat height = 0;
    for (const auto& view : subviews()) {
        if (view->isHidden()) continue;
        height += gap_ + (view == filling_.lock() ? 0 : Look::heightOf(*view, width));
    }
    return {available.width, padding_.top + std::max(0.0, height - gap_) + padding_.bottom};
}

void Column::layoutSubviews() {
    const CGSize size = bounds().size;
    const CGFloat width = size.width - padding_.left - padding_.right;
    CGFloat y = padding_.top;
    for (const auto& view : subviews()) {
        if (view->isHidden()) continue;
        CGRect frame(padding_.left, y, width, Look::heightOf(*view, width));
        if (view == filling_.lock())
            frame.size.height = std::max(0.0, size.height - sizeThatFits(size).height);
        if (std::ranges::any_of(centred_, [&](const auto& one) { return one.lock() == view; })) {
            frame.size.width = std::min(width, view->sizeThatFits({width, 0}).width);
            frame.origin.x += std::floor((width - frame.size.width) / 2);
        }
        view->setFrame(frame);
        y = frame.bottom() + gap_;
    }
}
