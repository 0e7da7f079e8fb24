#include "html/view/form/text/LineEditor.h"

#include "html/view/core/View.h"
#include "os/global/Global.h"
#include "os/graphics/Font.h"
#include "os/graphics/Graphics.h"
#include "os/utils/Colours.h"
#include "platform/scroll/UITableView.h"
#include "platform/views/UIWindow.h"

namespace {

CGFloat keyboardHeight() {
    return std::max(0, Global::getGlobal()->getTextViewHeight());
}

UITableView* listAround(UIView* view) {
    for (; view; view = view->superview())
        if (auto* const list = dynamic_cast<UITableView*>(view)) return list;
    return nullptr;
}

/// To the list's top, above any keyboard. What is seen there already stays: a second tap on it would reach
/// the field of another row.
void bringIntoSight(const UIView& line, UITableView& list, bool animated) {
    const auto onScreen = [](const UIView& view) { return view.convertRectToView(view.bounds(), nullptr); };
    UIWindow* const window = list.window();
    if (!window) return;
    const CGRect seen = onScreen(list), place = onScreen(line);
    // A bar may float over it: whoever comes by the tab key would type below that.
    const auto front = window->hitTest(window->convertPointFromView(place.center(), nullptr), nullptr);
    const bool isInFront = front && front->isDescendantOfView(&line);
    const CGFloat end = std::min(seen.bottom(), window->bounds().size.height - keyboardHeight());
    if (isInFront && place.origin.y >= seen.origin.y && place.bottom() <= end) return;
    const CGFloat top = line.convertRectToView(line.bounds(), &list).origin.y;
    list.scrollRectToVisible({{list.contentOffset().x, top}, list.bounds().size}, animated);
}

}  // namespace

CGRect LineEditor::frameAround(const RectExt& text, int lineHeight) {
    const int height = std::max(text.height, lineHeight);
    return RectExt(text.x, text.y + (text.height - height) / 2, text.width, height).GetCGRect();
}

void LineEditor::draw(Graphics& graphics, const JRef<Font*>& font, const JRef<String*>& text,
                      const CGRect& frame, unsigned color, int vertical) {
    const UIFont& face = font->getSysFont();
    // Editors tear emoji apart at the mark "as a picture", and show a black sun or a "1" beside a grey key.
    const auto isTorn = [&text] { return text->str().find("\uFE0F") != std::string::npos; };
    if (vertical != AlignMiddle || isEmpty(text) || isTorn() ||
        atRest_.heightOf(text->str(), face, frame.size.width) > face.lineHeight())
        return graphics.drawSingleLineString(font, text, RectExt(frame), color, AlignLeft, vertical);
    atRest_.draw(*graphics.getContext(), text->str(), frame, face, toUIColor(color), true);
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
    if (!field || !field->becomeFirstResponder()) {
        close();
        return false;
    }
    if (UITableView* const list = listAround(field.get())) bringIntoSight(*field->superview(), *list, true);
    return true;
}

void LineEditor::makeRoom(View& control, int height) {
    if (UITableView* const list = listAround(control.sysView.get())) {
        height = static_cast<int>(keyboardHeight());
        if (height > 0) bringIntoSight(*control.sysView, *list, false);
    }
    control.ensureShow(height);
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
