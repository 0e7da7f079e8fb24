// What the inputs for a date and for a time share: a tap slides up the panel with the wheels, a small button
// may clear the value, and a text that is no date or time becomes the present one.
#pragma once

#include "html/view/form/DropDownControl.h"

class PickerControl : public DropDownControl {
  public:
    ~PickerControl() override;

    int getPreferredSpan(int axis) override;
    SizeExt setSize(int availableWidth, int availableHeight, int styleWidth, int styleHeight) override;
    int partAt(PointExt point) override;
    void onTap(int part) override;
    int handleOtherEvent(EventObj& event) override;

    /// Brings the text into the control's format. Runs no link.
    void setValue(const JRef<String*>& text) override;
    void clearInput() { beginWith(nullptr); }
    void setDefaultValue() override { beginWith(defaultValue); }
    bool isValidateViewSuccess() override;
    JRef<String*> getCtrlName() override { return newString(kind_); }
    void getParagraphPostParams(const JRef<LinkerHashMap*>& params) override {
        View::getParagraphPostParams(params);
    }
    std::optional<KeptValue> getCacheValue() override { return KeptValue{value->str()}; }
    void setCacheValue(const KeptValue& kept) override { beginWith(newString(kept.text)); }

  protected:
    /// The kind is "date" or "time".
    PickerControl(Element* element, const char* kind, const char* icon, const JRef<String*>& format);
    void loadImages() override;
    void paintContent(Graphics& graphics, const RectExt& textArea) override;

    virtual bool isValid(const JRef<String*>& text) const = 0;
    /// What takes the place of a text that isn't valid, before it is brought into the format.
    virtual JRef<String*> present() const = 0;
    /// The value as the panel takes it.
    virtual JRef<String*> valueForPanel() const = 0;
    /// The field is made wide enough for this text.
    virtual const char* sampleText() const = 0;
    /// The present in a date pattern.
    static JRef<String*> now(const std::string& pattern);
    /// For the log: "date becomes the present one ...".
    std::string becomesPresent() const;

    const JRef<String*> format;
    JRef<String*> keptValue;  // picking another one runs "onchange", as does one that isn't shown

  private:
    static constexpr int ClearPart = WholeView + 1;
    /// What is picked next is compared with this value, not with what was picked before.
    void beginWith(const JRef<String*>& text) {
        const JRef<String*> before = value;
        setValue(text);
        keptValue = value;
        if (!isEmpty(before) && !value->equals(before)) hasOtherRecord_ = true;
    }
    bool hasClearButton() const;
    RectExt clearButtonArea() const;

    const char* kind_;
    bool hasOtherRecord_ = false;  // since the wheels have opened
    JRef<ImageExt*> clearImage_;
    JRef<ImageExt*> pressedClearImage_;
};
