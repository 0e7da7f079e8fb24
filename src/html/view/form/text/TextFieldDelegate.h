// Between a text field and the page view that it edits for: filters what is typed, keeps to the longest
// length, and reports text, keyboard and end of editing as events straight to the view.
#pragma once

#include "event/Module.h"
#include "platform/controls/UITextField.h"

/// What may be typed.
enum InputLimit { InputLimitNone = 0, InputLimitDigit = 1, InputLimitNum = 2 };

class TextFieldDelegate : public Weakable, public UITextFieldDelegate {
  public:
    static constexpr int DefaultMaxLength = 10000;
    ~TextFieldDelegate();

    /// Lengths count whole characters, whatever their bytes.
    static int characterCount(const std::string& text);
    static std::string cutTo(const std::string& text, int characters);

    /// The view that gets the events; none: nothing is reported. Not kept alive.
    void setModuleview(WeakRef<Module> view) { moduleview_ = view; }
    /// Digits and dots; with InputLimitNum also a lone "-".
    void setTextType(int limit) { textType_ = limit; }
    /// In characters; 0 or less: no limit, as nobody could leave the field without emptying it.
    void setMaxLength(int characters) { maxLength_ = characters; }
    /// The text that the field starts with.
    void setEditText(const std::string& text) { editText_ = text; }

    bool textFieldShouldBeginEditing(UITextField& field) override;
    void textFieldDidBeginEditing(UITextField& field) override;
    bool textFieldShouldChangeCharactersInRange(UITextField& field, NSRange range,
                                                const std::string& replacement) override;
    bool textFieldShouldReturn(UITextField& field) override;
    bool textFieldHandlesTab(UITextField& field, bool forward) override;
    void textFieldDidEndEditing(UITextField& field) override;

  private:
    void reportText(const std::string& text);
    bool allows(const std::string& replacement) const;

    WeakRef<Module> moduleview_;
    std::string editText_;
    int textType_ = InputLimitNone;
    int maxLength_ = DefaultMaxLength;
};
