#include "platform/controls/TextInput.h"

#include "platform/controls/EditorHost.h"
#include "platform/controls/TextInputNotice.h"
#include "platform/loop/NSNotificationCenter.h"

namespace {
double height = 0;
}  // namespace

bool UITextInputMode::isComposing() {
    return EditorHost::isComposing();
}
UITextInputMode::Caret UITextInputMode::caret() {
    return EditorHost::caretNow();
}
void UITextInputMode::goOnAt(const Caret& caret) {
    EditorHost::goOnAt(caret);
}
void UITextInputMode::setKeyboardHeight(double newHeight) {
    height = newHeight;
}

void postKeyboardWillShow() {
    PropertyList info;
    info.set("height", height);
    NSNotificationCenter::defaultCenter().postNotificationName(UIKeyboardWillShowNotification, info);
}
