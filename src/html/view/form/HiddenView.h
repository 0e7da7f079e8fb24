// A value that a form submits and nobody sees. Scripts read and change it.
#pragma once

#include "html/view/core/View.h"
#include "html/view/form/Field.h"

class HiddenView : public View, public Field {
  public:
    explicit HiddenView(Element* element);

    SizeExt setSize(int, int, int, int) override { return {0, 0}; }
    void createSysView() override {}
    void moveToNewPosition(RectExt) override {}
    /// The value may name a file of the app for upload.
    void getParagraphPostParams(const JRef<LinkerHashMap*>& params) override;
    JRef<String*> getName() override;
    void setValue(const JRef<String*>& text);
    JRef<String*> getCtrlName() override { return newString("hidden"); }
    void setDefaultValue() override { setValue(defaultValue); }
    std::optional<KeptValue> getCacheValue() override;
    void setCacheValue(const KeptValue& kept) override;
};
