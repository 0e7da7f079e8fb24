// One line of text that the user edits.
#pragma once

#include "platform/controls/TextInput.h"
#include "platform/controls/UIControl.h"
#include "platform/graphics/UIFont.h"

class EditorHost;
class UITextField;

class UITextFieldDelegate {
  public:
    virtual bool textFieldShouldBeginEditing(UITextField&) { return true; }
    virtual void textFieldDidBeginEditing(UITextField&) {}
    /// No: the change is dropped. The field still holds the old text; the delegate may set another one.
    virtual bool textFieldShouldChangeCharactersInRange(UITextField&, NSRange,
                                                        const std::string& /*replacement*/) {
        return true;
    }
    virtual bool textFieldShouldReturn(UITextField&) { return true; }
    /// Yes: the delegate has moved the keyboard on. No: it goes to the next field with the same delegate.
    virtual bool textFieldHandlesTab(UITextField&, bool /*forward*/) { return false; }
    virtual void textFieldDidEndEditing(UITextField&) {}

  protected:
    ~UITextFieldDelegate() = default;
};

enum class UITextFieldViewMode { Never = 0, WhileEditing = 1 };

class UITextField : public UIControl {
  public:
    explicit UITextField(const CGRect& frame = {});
    ~UITextField() override;

    void setDelegate(WeakRef<UITextFieldDelegate> delegate) { delegate_ = delegate; }
    const std::string& text() const { return text_; }
    void setText(const std::string& text);
    const std::string& placeholder() const { return placeholder_; }
    void setPlaceholder(const std::string& placeholder);
    const UIFont& font() const { return font_; }
    void setFont(const UIFont& font);
    const UIColor& textColor() const { return textColor_; }
    void setTextColor(const UIColor& color);
    void setClearButtonMode(UITextFieldViewMode mode);
    bool isSecureTextEntry() const { return secure_; }
    void setSecureTextEntry(bool secure);
    UIKeyboardType keyboardType() const { return keyboardType_; }
    void setKeyboardType(UIKeyboardType type) { keyboardType_ = type; }
    void setReturnKeyType(UIReturnKeyType) {}

    bool isEditing() const { return editor_ != nullptr; }
    /// Whether a tap there empties the field.
    bool isOnClearButton(CGPoint point) const;
    void moveCaretTo(CGPoint point);
    bool canBecomeFirstResponder() const override { return isEnabled(); }
    bool becomeFirstResponder() override;
    bool resignFirstResponder() override;

    /// Where text and caret stand, in the field's coordinates.
    virtual CGRect textRectForBounds(const CGRect& bounds) const;
    void drawRect(const CGRect& dirty, CGContext& context) override;
    void touchesEnded(const UITouchSet& touches, UIEvent& event) override;

  protected:
    void stateChanged() override;
    void didMoveToWindow() override;

  private:
    friend class FieldEditor;
    class CaretDrag;
    bool isTooShort() const;
    bool showsClearButton() const;
    bool canBeCleared() const;
    CGRect clearButtonRect() const;
    /// The user puts a text in place of the range: whether the delegate lets it happen.
    bool userReplaces(NSRange range, const std::string& replacement);
    void userPressedReturn();

    WeakRef<UITextFieldDelegate> delegate_;
    std::unique_ptr<EditorHost> editor_;  // while editing
    std::string text_, placeholder_;
    UIFont font_;
    UIColor textColor_ = UIColor::blackColor();
    UITextFieldViewMode clearButtonMode_ = UITextFieldViewMode::Never;
    UIKeyboardType keyboardType_ = UIKeyboardType::Default;
    bool secure_ = false;
};
