// Between the editor of a text area and its page view: while editing the editor lies in a scroll view of its
// own, and text, keyboard and end of editing are reported as events straight to the view.
#pragma once

#include "event/Module.h"
#include "platform/controls/UITextView.h"

class TextViewDelegate : public Weakable, public UITextViewDelegate {
  public:
    ~TextViewDelegate();
    /// Not kept alive.
    void setModuleview(WeakRef<Module> view) { moduleview_ = view; }

    bool textViewShouldBeginEditing(UITextView& editor) override;
    void textViewDidBeginEditing(UITextView& editor) override;
    void textViewDidChange(UITextView& editor) override;
    bool textViewHandlesTab(UITextView& editor, bool forward) override;
    void textViewDidEndEditing(UITextView& editor) override;

  private:
    WeakRef<Module> moduleview_;
    std::shared_ptr<UIScrollView> holder_;
};
