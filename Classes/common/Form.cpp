#include "Classes/common/Form.h"

#include <cmath>

#include "Classes/common/Look.h"
#include "platform/loop/NSNotificationCenter.h"
#include "platform/views/UIWindow.h"

namespace {

constexpr CGFloat Side = 12;

UIView* firstResponderIn(UIView& view) {
    if (view.isFirstResponder()) return &view;
    for (const auto& subview : view.subviews())
        if (UIView* found = firstResponderIn(*subview)) return found;
    return nullptr;
}

/// Stands where the text on a card begins.
std::shared_ptr<Column> indented(const std::shared_ptr<UILabel>& label, CGFloat above, CGFloat below) {
    const auto holder =
        std::make_shared<Column>(0, UIEdgeInsets{above, Palette::Margin, below, Palette::Margin});
    holder->add(label);
    return holder;
}

}  // namespace

Form::Form() : column_(std::make_shared<Column>(Side, UIEdgeInsets{Side, Side, Palette::Margin, Side})) {
    setAlwaysBounceVertical(true);
    addSubview(column_);
    NSNotificationCenter::defaultCenter().addObserver(
        this, UIKeyboardWillShowNotification,
        [this](const NSNotification& notice) { avoidKeyboard(notice.userInfo["height"].real()); });
}

std::shared_ptr<Card> Form::addCard(const std::string& heading, Card::Kind kind) {
    if (heading.empty()) return column_->make<Card>(kind);
    const auto group = column_->make<Column>();
    group->add(indented(Look::label(Look::Text::Heading, heading), 2, 6));
    return group->make<Card>(kind);
}

void Form::addNote(const std::string& text) {
    column_->add(indented(Look::label(Look::Text::Caption, text, 0), -4, 0));
}

void Form::layoutSubviews() {
    const CGFloat width = std::min(bounds().size.width, Widest);
    column_->setFrame(
        {std::floor((bounds().size.width - width) / 2), 0, width, Look::heightOf(*column_, width)});
    setContentSize({bounds().size.width, column_->frame().size.height});
    UIScrollView::layoutSubviews();
}

void Form::reveal(UIView& view) {
    layoutIfNeeded();
    CGRect area = view.convertRectToView(view.bounds(), this).inset(0, -Side);
    area.size.height = std::min(area.size.height, bounds().size.height);
    scrollRectToVisible(area, true);
}

void Form::avoidKeyboard(CGFloat height) {
    const UIView* field = window() ? firstResponderIn(*this) : nullptr;
    if (!field) return;
    const CGFloat below = window()->bounds().size.height - convertRectToView(bounds(), window()).bottom();
    const CGFloat covered = std::max(0.0, height - below);
    setContentInset({0, 0, covered, 0});
    const CGFloat least =
        field->convertRectToView(field->bounds(), this).bottom() + Side + covered - bounds().size.height;
    if (least > contentOffset().y) setContentOffset({0, least}, true);
}

void Form::touchesEnded(const UITouchSet&, UIEvent&) {
    endEditing(true);
    setContentInset({});
}
