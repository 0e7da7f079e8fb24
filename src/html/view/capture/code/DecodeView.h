// <input type="decode">: a text line whose button fills it from a bar code. With "isneededit" the user may
// also type into it.
#pragma once

#include "html/view/capture/CaptureField.h"
#include "html/view/form/text/TypedDropDown.h"

class DecodeWindow;

class DecodeView : public TypedDropDown<CaptureField> {
  public:
    explicit DecodeView(Element* element);
    ~DecodeView() override;

    JRef<String*> getCtrlName() override { return newString("decode"); }
    SizeExt setSize(int availableWidth, int availableHeight, int styleWidth, int styleHeight) override;
    bool takesKeys() const override { return isEditable_ && isUsable(); }

    void clearInput() override { setValue(nullptr); }
    std::optional<KeptValue> getCacheValue() override { return KeptValue{value->str()}; }
    void setCacheValue(const KeptValue& kept) override { setValue(newString(kept.text)); }

    bool isNeededit() const { return isEditable_; }
    void setNeededit(bool isEditable) { isEditable_ = isEditable; }
    void startDecode();

  private:
    bool hasContent() const override { return !isEmpty(value); }
    void paintValue(Graphics& graphics, const RectExt& area) override;
    void paintPrompt(Graphics& graphics, const RectExt& area) override;
    RectExt clearButtonArea() const override;
    void fetch() override { startDecode(); }
    void onContentTap() override { startTyping(); }
    void putValue(LinkerHashMap& values, const JRef<String*>& key) override;

    bool isEditable_;
    JRef<DecodeWindow*> scanWindow_;  // made for the first scan
};
