// A value that a form submits and nobody sees. Scripts read and change it.
#pragma once

#include "html/view/core/View.h"

class HiddenView : public View {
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
    JRef<String*> getCacheValue() override { return value; }
    void setCacheValue(const JRef<String*>& cached) override { setValue(cached); }
};
