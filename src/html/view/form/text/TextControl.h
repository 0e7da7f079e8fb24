// What a text line and a text area share: prompt, checks of the value, and the course of an edit. The control
// paints its value itself; while the user edits, a real editor stands over it and the value follows each key.
#pragma once

#include "html/ViewRoles.h"
#include "html/view/form/FormControl.h"
#include "html/view/form/text/LineEditor.h"
#include "html/view/form/text/TabStop.h"
#include "html/view/form/text/Validation.h"

class EditorFinishEvent;

class TextControl : public FormControl, public StartFocusRole, public TabStop {
  public:
    explicit TextControl(Element* element);

    int handleDrawEvent(DrawEvent& event) override;
    int handleOtherEvent(EventObj& event) override;
    /// Opens an edit where the finger lifts from the text, not where it comes down: it may go on to scroll.
    int handlePenUpEvent(PenUpEvent& event) override;
    void removeFromSuperView() override;
    /// Losing the focus ends an edit; getting it opens none.
    void setFocus(bool hasFocus) override;
    void setValue(const JRef<String*>& text) override;

    void setDefaultValue() override { setValue(defaultValue); }
    bool isValidateViewSuccess() override { return validation.passes(value); }
    void onValueRefused() override;
    void getParagraphPostParams(const JRef<LinkerHashMap*>& params) override {
        View::getParagraphPostParams(params);
    }
    std::optional<KeptValue> getCacheValue() override { return KeptValue{value->str()}; }
    void setCacheValue(const KeptValue& kept) override {
        setValue(newString(kept.text));
        valueBeforeEdit_ = value;
    }

    /// With focus="true" the page opens the control for editing when it is there.
    bool isNeedShowFocus() override;
    /// Opens an edit, as a tap does.
    void setShowFocus() override;
    void tellChange() override;
    bool takesKeys() const override { return isUsable(); }
    void startTyping() override { setShowFocus(); }

    // For the page's scripts.
    /// Becomes the value too.
    void setDefaultValue(const JRef<String*>& text);
    JRef<String*> getPrompt() const;
    void setPrompt(const JRef<String*>& prompt);
    JRef<String*> getPromptColor() const;
    /// A text that gives no colour to see is ignored.
    void setPromptColor(const JRef<String*>& color);
    bool isHideborder() const;
    void setHideborder(bool isHidden);

  protected:
    void loadImages() override;
    /// Colour and picture; finishBackground adds the border.
    void beginBackground(Graphics& graphics, const RectExt& area);
    void finishBackground(Graphics& graphics, const RectExt& area);
    /// Inside paddings and border.
    RectExt innerArea(const RectExt& area) const;
    bool showsPrompt() const { return isEmpty(value); }
    bool paintsText() const { return !isEditing() || !isShownByEditor(value); }
    /// Of the prompt or the value, whichever is shown.
    unsigned shownTextColor() const;
    /// How much room "sipup" asks for between control and keyboard, in pixels.
    int keyboardOffset() const;

    // The editor.
    virtual bool isEditing() const = 0;
    /// False when it couldn't take the keyboard.
    virtual bool openEditor() = 0;
    /// Makes the editor give up the keyboard, which it reports as the end of the edit.
    virtual void finishEditor() = 0;
    /// Takes the editor away; it reports nothing more.
    virtual void closeEditor() = 0;
    virtual void showInEditor(const JRef<String*>& text) = 0;
    virtual void moveCaretTo(CGPoint point) = 0;
    /// The caret goes to where the user has touched the text. Nothing opens beside it, as on an icon.
    void openAt(const PenEvent& touch);
    virtual void onTyped() {}
    virtual void makeRoomForKeyboard(int height) = 0;

    const Validation validation;

  private:
    void handleEditorFinishEvent(EditorFinishEvent& event);
    void leaveEditing();
    bool isLeavingWindow() const;

    unsigned promptColor_;           // a script's word for none is black, the markup's grey
    JRef<String*> valueBeforeEdit_;  // "onchange" runs when an edit ends with another one
    bool opensWhenShown_ = false;    // an edit was asked for before the control was on the screen
};
