#include "platform/controls/UITextView.h"

#include <algorithm>
#include <cmath>

#include "platform/controls/AreaEditor.h"
#include "platform/controls/TextInputNotice.h"
#include "platform/graphics/CGContext.h"

namespace {
constexpr CGFloat margin = 8;  // around the text
}

UITextView::UITextView(const CGRect& frame) : UIScrollView(frame), font_(UIFont::systemFontOfSize(12)) {
    setBackgroundColor(UIColor::whiteColor());
}
UITextView::~UITextView() = default;

void UITextView::setDelegate(WeakRef<UITextViewDelegate> delegate) {
    textDelegate_ = delegate;
    UIScrollView::setDelegate(delegate);
}

void UITextView::setText(const std::string& text) {
    text_ = text;
    if (editor_) editor_->setText(text);
    measure();
}
void UITextView::setFont(const UIFont& font) {
    font_ = font;
    if (editor_) editor_->updateLook();
    measure();
}
void UITextView::setTextColor(const UIColor& color) {
    textColor_ = color;
    if (editor_) editor_->updateLook();
    setNeedsDisplay();
}
void UITextView::setEditable(bool editable) {
    editable_ = editable;
    if (!editable) resignFirstResponder();
}

CGSize UITextView::sizeThatFits(CGSize available) const {
    const CGFloat width = available.width - 2 * margin;
    return {available.width, std::ceil(lines_.heightOf(text_, font_, width)) + 2 * margin};
}

void UITextView::measure() {
    setNeedsDisplay();
    if (editor_) return editor_->tellLength();
    setContentSize(sizeThatFits(bounds().size));
}

void UITextView::didScroll() {
    if (editor_) editor_->scrollTo(contentOffset().y);
}

void UITextView::layoutSubviews() {
    measure();
    UIScrollView::layoutSubviews();
}

CGRect UITextView::textRect() const {
    CGRect seen = bounds();
    // Beyond its first and last line the text goes along with the finger.
    seen.origin.y = std::clamp(seen.origin.y, 0.0, std::max(0.0, contentSize().height - seen.size.height));
    return seen.inset(margin, margin);
}

bool UITextView::becomeFirstResponder() {
    if (isFirstResponder()) return true;
    if (!window() || !canBecomeFirstResponder()) return false;
    const auto self = shared_from_this();
    if (textDelegate_ && !textDelegate_->textViewShouldBeginEditing(*this)) return false;
    if (!UIResponder::becomeFirstResponder()) return false;
    postKeyboardWillShow();
    if (!isFirstResponder() || !window()) return false;
    setContentOffset({});
    editor_ = std::make_unique<AreaEditor>(*this);
    measure();
    if (textDelegate_) textDelegate_->textViewDidBeginEditing(*this);
    return isFirstResponder();
}

bool UITextView::resignFirstResponder() {
    if (!isFirstResponder()) return true;
    const auto self = weak_from_this().lock();
    if (editor_ && self) EditorHost::acceptComposed();
    UIResponder::resignFirstResponder();
    if (!editor_) return true;
    editor_.reset();
    measure();
    if (textDelegate_) textDelegate_->textViewDidEndEditing(*this);
    return true;
}

void UITextView::didMoveToWindow() {
    if (!window()) resignFirstResponder();
}

void UITextView::userTyped(const std::string& text) {
    const auto self = shared_from_this();
    if (text == text_) return;
    text_ = text;
    if (textDelegate_) textDelegate_->textViewDidChange(*this);
}

/// Nothing behind hears of a touch whose end it wouldn't hear of either.
void UITextView::touchesBegan(const UITouchSet& touches, UIEvent& event) {
    if (!editable_) UIScrollView::touchesBegan(touches, event);
}

void UITextView::touchesEnded(const UITouchSet& touches, UIEvent& event) {
    if (!editable_) return UIScrollView::touchesEnded(touches, event);
    const CGPoint at = touches.front()->locationInView(this);
    if (isEditing()) return editor_->moveCaretTo(at, false);  // of a finger the editor hears nothing itself
    if (becomeFirstResponder()) moveCaretTo(at);
}

void UITextView::moveCaretTo(CGPoint point) {
    if (editor_) editor_->moveCaretTo(point, true);
}

void UITextView::drawRect(const CGRect&, CGContext& context) {
    if (editor_) return editor_->draw(context);
    const CGFloat height = std::max(contentSize().height - 2 * margin, 1.0);
    lines_.draw(context, text_, {margin, margin, bounds().size.width - 2 * margin, height}, font_,
                textColor_);
}
