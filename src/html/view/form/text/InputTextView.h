// A line for text or a password, with an icon at either end that may open a link.
#pragma once

#include "html/view/form/text/LineEditor.h"
#include "html/view/form/text/TextControl.h"

class InputTextView : public TextControl {
  public:
    explicit InputTextView(Element* element);
    ~InputTextView() override;

    SizeExt setSize(int availableWidth, int availableHeight, int styleWidth, int styleHeight) override;
    void paint(Graphics* graphics, const RectExt& area) override;
    int partAt(PointExt point) override;
    void onTap(int part) override;
    int handleOtherEvent(EventObj& event) override;
    JRef<String*> getCtrlName() override;
    /// None for a password, which would be stored in clear.
    std::optional<KeptValue> getCacheValue() override {
        return isPassword() ? std::nullopt : TextControl::getCacheValue();
    }

    // For the page's scripts.
    /// A width in characters that scripts can read back; the layout doesn't ask for it.
    int getSize() const;
    void setSize(const JRef<String*>& characters);
    int getMaxLength() const { return maxLength_; }
    void setMaxLength(const JRef<String*>& characters);
    bool isPassword() const;
    /// A label for the keyboard that is asked for.
    JRef<String*> getSiptype() const;
    /// "digit", "num" or nothing.
    JRef<String*> getInputlimit() const;
    /// What was typed last.
    JRef<String*> getRealvalue() const { return realValue_; }

  protected:
    bool isEditing() const override { return editor_.isOpen(); }
    bool openEditor() override;
    void finishEditor() override { editor_.finish(); }
    void closeEditor() override { editor_.close(); }
    void showInEditor(const JRef<String*>& text) override;
    void moveCaretTo(CGPoint point) override { editor_.moveCaretTo(point); }
    void onTyped() override;
    void makeRoomForKeyboard(int height) override;

  private:
    enum Part { Text = WholeView, LeftIcon, RightIcon };
    /// An icon that isn't there has no width.
    struct Places {
        RectExt leftIcon, text, rightIcon;
    };
    Places places() const;
    CGRect editorFrame() const;
    bool asksForNumberKeys() const;
    InputLimit inputLimit() const;
    UIKeyboardType keyboardType() const;
    JRef<String*> shownText() const;
    void cutToMaxLength();
    void limitEditor();

    int maxLength_;  // characters; 0 or less: a value that the page sets isn't cut
    JRef<String*> realValue_ = String::nullString();
    JRef<ImageExt*> leftIcon_;
    JRef<ImageExt*> rightIcon_;
    LineEditor editor_;
};
