#include "platform/controls/UITextField.h"

#include <algorithm>
#include <cmath>

#include "platform/controls/FieldEditor.h"
#include "platform/controls/TextInputNotice.h"
#include "platform/device/NSString.h"
#include "platform/graphics/CGContext.h"
#include "platform/views/UIGestureRecognizer.h"

namespace {
constexpr CGFloat clearButton = 19;
constexpr CGFloat clearMargin = 4;  // to the field's end
constexpr CGFloat clearGap = 8;     // to the text. Touches on its first half are meant for the text
constexpr CGFloat clearRoom = clearGap + clearButton + clearMargin;
const char* const mask = "•";
}  // namespace

/// A finger that goes sideways takes the caret along, and so gets at what the field is too short for.
class UITextField::CaretDrag : public UIPanGestureRecognizer {
  public:
    explicit CaretDrag(UITextField& field)
        : UIPanGestureRecognizer(
              &field, [this, &field](UIGestureRecognizer&) { field.moveCaretTo(locationInView(&field)); }),
          field_(field) {}

  private:
    void follow(const UITouch& touch) override {
        const bool isUndecided =
            state() == UIGestureRecognizerState::Possible && touch.phase() == UITouchPhase::Moved;
        if (!isUndecided || mayBegin()) UIPanGestureRecognizer::follow(touch);
    }
    bool mayBegin() const {
        const CGPoint way = translationInView(nullptr);
        return std::abs(way.x) >= 2 * std::abs(way.y) && field_.isEditing() && field_.isTooShort();
    }

    UITextField& field_;
};

UITextField::UITextField(const CGRect& frame) : UIControl(frame) {
    addGestureRecognizer(std::make_shared<CaretDrag>(*this));
}
UITextField::~UITextField() = default;

void UITextField::setText(const std::string& text) {
    text_ = text;
    if (editor_) editor_->setText(text);
    setNeedsDisplay();
}
void UITextField::setPlaceholder(const std::string& placeholder) {
    placeholder_ = placeholder;
    setNeedsDisplay();
}
void UITextField::setFont(const UIFont& font) {
    font_ = font;
    stateChanged();
}
void UITextField::setTextColor(const UIColor& color) {
    textColor_ = color;
    stateChanged();
}
void UITextField::setClearButtonMode(UITextFieldViewMode mode) {
    clearButtonMode_ = mode;
    stateChanged();
}
void UITextField::setSecureTextEntry(bool secure) {
    secure_ = secure;
    stateChanged();
}

void UITextField::stateChanged() {
    if (!isEnabled()) resignFirstResponder();
    if (editor_) editor_->updateLook();
    setNeedsDisplay();
}

// ---- The keyboard

bool UITextField::becomeFirstResponder() {
    if (isFirstResponder()) return true;
    if (!window() || !canBecomeFirstResponder()) return false;
    const auto self = shared_from_this();
    if (delegate_ && !delegate_->textFieldShouldBeginEditing(*this)) return false;
    if (!UIResponder::becomeFirstResponder()) return false;
    postKeyboardWillShow();
    if (!isFirstResponder() || !window()) return false;  // the page has moved on
    editor_ = std::make_unique<FieldEditor>(*this);
    setNeedsDisplay();
    if (delegate_) delegate_->textFieldDidBeginEditing(*this);
    return isFirstResponder();
}

bool UITextField::resignFirstResponder() {
    if (!isFirstResponder()) return true;
    const auto self = weak_from_this().lock();
    if (editor_ && self) EditorHost::acceptComposed();
    UIResponder::resignFirstResponder();
    if (!editor_) return true;
    editor_.reset();
    setNeedsDisplay();
    if (delegate_) delegate_->textFieldDidEndEditing(*this);
    return true;
}

void UITextField::didMoveToWindow() {
    if (!window()) resignFirstResponder();
}

bool UITextField::isTooShort() const {
    return sizeWithFont(text_, font_).width > textRectForBounds(bounds()).size.width;
}

void UITextField::moveCaretTo(CGPoint point) {
    if (editor_) editor_->moveCaretTo(point, true);
}

bool UITextField::userReplaces(NSRange range, const std::string& replacement) {
    const auto self = shared_from_this();
    if (delegate_ && !delegate_->textFieldShouldChangeCharactersInRange(*this, range, replacement))
        return false;
    text_ = NSString::substring(text_, 0, range.location) + replacement +
            NSString::substring(text_, range.location + range.length);
    sendActionsForControlEvents(UIControlEventValueChanged);
    return true;
}

void UITextField::userPressedReturn() {
    const auto self = shared_from_this();
    if (!delegate_ || delegate_->textFieldShouldReturn(*this)) resignFirstResponder();
}

// ---- Look and touches

CGRect UITextField::textRectForBounds(const CGRect& bounds) const {
    CGRect text = bounds;
    if (showsClearButton()) text.size.width -= clearRoom;
    return text;
}

bool UITextField::showsClearButton() const {
    const bool hasRoom = bounds().size.width >= 2 * clearRoom;
    return clearButtonMode_ == UITextFieldViewMode::WhileEditing && editor_ && hasRoom;
}

CGRect UITextField::clearButtonRect() const {
    const CGRect all = bounds();
    const CGFloat side = std::min(clearButton, all.size.height);
    return {all.right() - side - clearMargin, all.center().y - side / 2, side, side};
}

/// Also while an input method shows the first letters: the click ends that word, and would empty the field by
/// a button that nobody saw.
bool UITextField::canBeCleared() const {
    return showsClearButton() && (!text_.empty() || (editor_ && EditorHost::isComposing()));
}

bool UITextField::isOnClearButton(CGPoint point) const {
    return canBeCleared() && clearButtonRect().inset(-clearGap / 2, -clearGap / 2).contains(point);
}

void UITextField::touchesEnded(const UITouchSet& touches, UIEvent& event) {
    const auto self = shared_from_this();
    const CGPoint at = touches.front()->locationInView(this);
    UIControl::touchesEnded(touches, event);
    if (!isEnabled() || !bounds().contains(at)) return;
    if (isOnClearButton(at)) {  // as by keys, so that it can be undone
        EditorHost::pressKey("SelectAll");
        EditorHost::pressKey("Delete");
        return;
    }
    becomeFirstResponder();
    moveCaretTo(at);
}

void UITextField::drawRect(const CGRect&, CGContext& context) {
    const CGRect all = bounds();
    const CGRect text = textRectForBounds(all);
    const CGFloat line = font_.lineHeight();
    const CGRect place(text.origin.x, text.origin.y + std::floor((text.size.height - line) / 2),
                       text.size.width, line);
    const bool isComposing = editor_ && EditorHost::isComposing();
    if (text_.empty() && !placeholder_.empty() && !isComposing) {
        context.setFillColor(UIColor::colorWithWhite(0.7, 1));
        context.drawText(placeholder_, place, font_, UILineBreakModeTailTruncation, UITextAlignmentLeft, 1);
    }
    if (editor_) {
        editor_->draw(context);
    } else if (!text_.empty()) {
        std::string shown = text_;
        if (secure_) {
            shown.clear();
            for (const char byte : text_)
                if ((byte & 0xC0) != 0x80) shown += mask;
        }
        context.setFillColor(isEnabled() ? textColor_ : UIColor::grayColor());
        context.drawText(shown, place, font_, UILineBreakModeTailTruncation, UITextAlignmentLeft, 1);
    }
    if (!canBeCleared()) return;
    const CGRect button = clearButtonRect();
    context.setFillColor(UIColor::colorWithWhite(0.72, 1));
    context.fillPath(CGPath::withEllipse(button));
    CGPath cross;
    const CGRect inner = button.inset(button.size.width * 0.32, button.size.height * 0.32);
    cross.moveTo(inner.origin);
    cross.lineTo({inner.right(), inner.bottom()});
    cross.moveTo({inner.right(), inner.origin.y});
    cross.lineTo({inner.origin.x, inner.bottom()});
    context.setStrokeColor(UIColor::whiteColor());
    context.setLineWidth(2);
    context.strokePath(cross);
}
