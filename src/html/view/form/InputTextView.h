// A line for text or a password. It paints its value itself; while the user edits, a native field stands over
// the text. Icons, checks of the value and links on changes are still to come.
#pragma once

#include <memory>

#include "html/ViewRoles.h"
#include "html/view/core/View.h"

class TextFieldDelegate;
class UITextField;

class InputTextView : public View, public StartFocusRole {
  public:
    explicit InputTextView(Element* element);
    ~InputTextView() override;

    int handlePenDownEvent(PenDownEvent& event) override;
    int handleOtherEvent(EventObj& event) override;
    SizeExt setSize(int availableWidth, int availableHeight, int styleWidth, int styleHeight) override;
    void setParent(View* newParent) override;
    void loadSkinStyle() override;
    void onCssChangedNoRedraw() override;
    void setDefaultValue() override;
    void createSysView() override;
    void removeFromSuperView() override;
    JRef<String*> getValue() override { return value; }
    void setValue(const JRef<String*>& text);
    void setFocus(bool hasFocus) override;
    JRef<String*> getCtrlName() override { return type_; }
    JRef<String*> getCacheValue() override { return value; }
    void setCacheValue(const JRef<String*>& cached) override { setValue(cached); }

    /// With focus="true" the page opens the line for editing when it is there.
    bool isNeedShowFocus() override;
    void setShowFocus() override { startEditing(); }

  private:
    void paint(Graphics* graphics, const RectExt& area) override;
    void startEditing();
    void endEditing();
    bool isPassword() const { return type_->equalsIgnoreCase("password"); }
    RectExt textArea(const RectExt& area) const;

    JRef<String*> type_;
    JRef<String*> prompt_;                // shown while there is no value
    int inputLimit_;                      // an InputLimit
    int maxLength_;                       // characters
    std::shared_ptr<UITextField> field_;  // while the user edits
    std::shared_ptr<TextFieldDelegate> delegate_;
};
