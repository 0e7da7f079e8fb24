#include "html/view/form/text/TextViewDelegate.h"

#include "event/ViewEvents.h"
#include "html/view/core/native/EventSender.h"
#include "html/view/core/native/KeyboardWatch.h"
#include "html/view/form/text/TabStop.h"
#include "os/global/Global.h"

TextViewDelegate::~TextViewDelegate() {
    KeyboardWatch::stop(*this);
}

bool TextViewDelegate::textViewShouldBeginEditing(UITextView&) {
    KeyboardWatch::start(*this, moduleview_);
    return true;
}

void TextViewDelegate::textViewDidBeginEditing(UITextView& editor) {
    UIView* const home = editor.superview();
    if (!home || holder_) return;
    holder_ = std::make_shared<UIScrollView>(editor.frame());
    holder_->setContentSize(editor.frame().size);
    home->addSubview(holder_);
    editor.setFrame(holder_->bounds());
    holder_->addSubview(editor.shared_from_this());
}

void TextViewDelegate::textViewDidChange(UITextView& editor) {
    TextChangeEvent event(newString(editor.text()));
    sendEvent(moduleview_, event);
}

bool TextViewDelegate::textViewHandlesTab(UITextView&, bool forward) {
    return TabStop::leave(moduleview_, forward);
}

void TextViewDelegate::textViewDidEndEditing(UITextView& editor) {
    Global::getGlobal()->setTextViewHeight(-1);
    KeyboardWatch::stop(*this);
    if (const auto holder = std::exchange(holder_, nullptr)) {
        UIView* const home = holder->superview();
        editor.setFrame(holder->frame());
        if (home && editor.superview() == holder.get()) home->addSubview(editor.shared_from_this());
        holder->removeFromSuperview();
    }
    EditorFinishEvent event(editor.text());
    sendEvent(moduleview_, event);
}
