#include "html/view/form/text/TextFieldDelegate.h"

#include <algorithm>

#include "event/ViewEvents.h"
#include "html/view/core/native/EventSender.h"
#include "html/view/core/native/KeyboardWatch.h"
#include "html/view/form/text/TabStop.h"
#include "os/global/Global.h"
#include "platform/device/NSString.h"

std::string TextFieldDelegate::cutTo(const std::string& text, int characters) {
    size_t end = 0;
    for (int count = 0; end < text.size(); ++end)
        if ((text[end] & 0xC0) != 0x80 && count++ == characters) break;
    return text.substr(0, end);
}

int TextFieldDelegate::characterCount(const std::string& text) {
    return static_cast<int>(
        std::count_if(text.begin(), text.end(), [](char byte) { return (byte & 0xC0) != 0x80; }));
}

TextFieldDelegate::~TextFieldDelegate() {
    KeyboardWatch::stop(*this);
}

void TextFieldDelegate::reportText(const std::string& text) {
    TextChangeEvent event(newString(text));
    sendEvent(moduleview_, event);
}

bool TextFieldDelegate::allows(const std::string& replacement) const {
    if (textType_ == InputLimitNone || replacement.empty()) return true;
    if (textType_ == InputLimitNum && replacement == "-") return true;
    return replacement.find_first_not_of("0123456789.") == std::string::npos;
}

bool TextFieldDelegate::textFieldShouldBeginEditing(UITextField&) {
    KeyboardWatch::start(*this, moduleview_);
    return true;
}

void TextFieldDelegate::textFieldDidBeginEditing(UITextField& field) {
    Global::getGlobal()->setUITextFieldView(std::static_pointer_cast<UITextField>(field.shared_from_this()));
    if (!editText_.empty()) field.setText(std::exchange(editText_, {}));
}

bool TextFieldDelegate::textFieldShouldChangeCharactersInRange(UITextField& field, NSRange range,
                                                               const std::string& replacement) {
    if (!allows(replacement)) return false;
    const std::string before = NSString::substring(field.text(), 0, range.location);
    const std::string behind = NSString::substring(field.text(), range.location + range.length);
    // What has no room is what is put in, not what stands behind it.
    const int room = std::max(0, maxLength_ - characterCount(before + behind));
    const std::string text = before + (maxLength_ > 0 ? cutTo(replacement, room) : replacement) + behind;
    if (text == field.text()) return false;  // a key that a full field refuses
    // Not a moment later: a script may send the caret on, and the next key may be there already.
    field.setText(text);
    reportText(text);
    return false;
}

bool TextFieldDelegate::textFieldShouldReturn(UITextField& field) {
    const WeakRef<Module> view = moduleview_;
    field.resignFirstResponder();  // after it this delegate may be gone
    KeyBoardReturnEvent event;
    sendEvent(view, event);
    return false;
}

bool TextFieldDelegate::textFieldHandlesTab(UITextField&, bool forward) {
    return TabStop::leave(moduleview_, forward);
}

void TextFieldDelegate::textFieldDidEndEditing(UITextField& field) {
    Global::getGlobal()->setTextViewHeight(-1);
    KeyboardWatch::stop(*this);
    if (maxLength_ > 0 && characterCount(field.text()) > maxLength_)
        field.setText(cutTo(field.text(), maxLength_));
    EditorFinishEvent event(field.text());
    sendEvent(moduleview_, event);
}
