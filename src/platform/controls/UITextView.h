// Lines of text that scroll, to read or to edit.
#pragma once

#include "platform/controls/AreaText.h"
#include "platform/controls/TextInput.h"
#include "platform/graphics/UIFont.h"
#include "platform/scroll/UIScrollView.h"

class AreaEditor;
class UITextView;

class UITextViewDelegate : public UIScrollViewDelegate {
  public:
    virtual bool textViewShouldBeginEditing(UITextView&) { return true; }
    virtual void textViewDidBeginEditing(UITextView&) {}
    virtual void textViewDidChange(UITextView&) {}
    /// Yes: the delegate has moved the keyboard on. No: the key is a character like any other.
    virtual bool textViewHandlesTab(UITextView&, bool /*forward*/) { return false; }
    virtual void textViewDidEndEditing(UITextView&) {}

  protected:
    ~UITextViewDelegate() = default;
};

class UITextView : public UIScrollView {
  public:
    explicit UITextView(const CGRect& frame = {});
    ~UITextView() override;

    void setDelegate(WeakRef<UITextViewDelegate> delegate);
    const std::string& text() const { return text_; }
    void setText(const std::string& text);
    const UIFont& font() const { return font_; }
    void setFont(const UIFont& font);
    const UIColor& textColor() const { return textColor_; }
    void setTextColor(const UIColor& color);
    bool isEditable() const { return editable_; }
    void setEditable(bool editable);
    void setKeyboardType(UIKeyboardType) {}

    bool isEditing() const { return editor_ != nullptr; }
    /// For a tap that has begun the edit.
    void moveCaretTo(CGPoint point);
    bool canBecomeFirstResponder() const override { return editable_; }
    bool becomeFirstResponder() override;
    bool resignFirstResponder() override;

    void layoutSubviews() override;
    CGSize sizeThatFits(CGSize available) const override;
    void drawRect(const CGRect& dirty, CGContext& context) override;
    void touchesBegan(const UITouchSet& touches, UIEvent& event) override;
    void touchesEnded(const UITouchSet& touches, UIEvent& event) override;

  protected:
    void didMoveToWindow() override;
    void didScroll() override;

  private:
    friend class AreaEditor;
    void measure();
    /// Where the editor lies: on the screen it stays in its place, and scrolls its own lines.
    CGRect textRect() const;
    void userTyped(const std::string& text);

    WeakRef<UITextViewDelegate> textDelegate_;
    std::unique_ptr<AreaEditor> editor_;  // while editing
    std::string text_;
    mutable AreaText lines_;
    UIFont font_;
    UIColor textColor_ = UIColor::blackColor();
    bool editable_ = true;
};
