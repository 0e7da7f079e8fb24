// A box to tick, with a caption beside it. A form takes its value while it is ticked.
#pragma once

#include "html/ViewRoles.h"

class CheckBoxView : public View, public LabelledRole {
  public:
    explicit CheckBoxView(Element* element);

    int handlePenDownEvent(PenDownEvent& event) override;
    int partAt(PointExt) override { return disabled || readonly ? DeadPart : WholeView; }
    void onTap(int part) override;
    SizeExt setSize(int availableWidth, int availableHeight, int styleWidth, int styleHeight) override;
    void setDefaultValue() override { setChecked(defaultChecked_); }
    void getParagraphPostParams(const JRef<LinkerHashMap*>& params) override;
    void createSysView() override { View::createSysView(); }
    JRef<String*> getCtrlName() override { return newString("checkbox"); }
    JRef<String*> getCacheValue() override { return newString(checked_ ? "true" : "false"); }
    void setCacheValue(const JRef<String*>& cached) override { setChecked(cached && cached->equals("true")); }

    bool getChecked() const { return checked_; }
    void setChecked(bool isChecked);
    void labelTapped() override { setChecked(!checked_); }

  private:
    void paint(Graphics* graphics, const RectExt& area) override;

    JRef<String*> caption_;
    bool checked_;
    bool defaultChecked_;
};
