#include "html/view/form/text/LineEditor.h"

#include "html/view/core/View.h"
#include "os/graphics/Font.h"
#include "os/utils/Colours.h"

CGRect LineEditor::frameAround(const RectExt& text, int lineHeight) {
    const int height = std::max(text.height, lineHeight);
    return RectExt(text.x, text.y + (text.height - height) / 2, text.width, height).GetCGRect();
}

UITextField& LineEditor::prepare(View& control, const CGRect& frame, const JRef<String*>& text) {
    close();
    field_ = std::make_shared<UITextField>();
    follow(control, frame);
    field_->setReturnKeyType(UIReturnKeyType::Done);
    field_->setText(cText(text));
    field_->setDelegate(WeakRef<UITextFieldDelegate>(&delegate_));
    delegate_.setModuleview(WeakRef<Module>(&control));
    if (control.sysView) control.sysView->addSubview(field_);
    return *field_;
}

bool LineEditor::begin() {
    const std::shared_ptr<UITextField> field = field_;  // the edit that ends now may run a script
    if (field && field->becomeFirstResponder()) return true;
    close();
    return false;
}

void LineEditor::finish() {
    if (const std::shared_ptr<UITextField> field = field_) field->resignFirstResponder();
}

void LineEditor::close() {
    delegate_.setModuleview(nullptr);
    if (const auto field = std::exchange(field_, nullptr)) field->removeFromSuperview();
}

void LineEditor::show(const JRef<String*>& text) {
    if (field_ && field_->text() != cText(text)) field_->setText(cText(text));
}

void LineEditor::moveCaretTo(CGPoint point) {
    if (!field_) return;
    const CGPoint corner = field_->frame().origin;
    field_->moveCaretTo({point.x - corner.x, point.y - corner.y});
}

void LineEditor::follow(const View& control, const CGRect& frame) {
    if (!field_) return;
    const UIFont font = control.font->getSysFont();
    const UIColor color = toUIColor(control.fontColor);
    if (field_->frame() != frame) field_->setFrame(frame);
    if (field_->font() != font) field_->setFont(font);
    if (field_->textColor() != color) field_->setTextColor(color);
}
