// A box to tick. It changes when the finger goes down and runs its "onclick" when the finger lifts. A form
// takes its value while it is ticked.
#pragma once

#include "html/view/form/TickControl.h"

class CheckBoxView : public TickControl {
  public:
    explicit CheckBoxView(Element* element);

    int handlePenDownEvent(PenDownEvent& event) override;
    int handlePenUpEvent(PenUpEvent& event) override;
    /// A finger that goes on to scroll the page has ticked nothing.
    int handleEvent(EventObj& event) override;
    /// One that lifts beside the box comes here, too, and has ticked it.
    int handleTouchCancelEvent(EventObj& event) override {
        touched.end();
        return TickControl::handleTouchCancelEvent(event);
    }
    void onTap(int) override { doClick(); }
    /// A finger that lifts beside the box has ticked it, but clicked nothing. As for all buttons, near the
    /// box is on it.
    bool isSetByTouch(PointExt at) const override;
    JRef<String*> getName() override;
    void setDefaultValue() override { bringBack(getDefaultChecked()); }
    std::optional<KeptValue> getCacheValue() override {
        return keptTick(touched.toKeep(getChecked(), getPage()));
    }
    /// The names "ispush" and "push_channel" of the push settings also tell of boxes that aren't ticked.
    void getParagraphPostParams(const JRef<LinkerHashMap*>& params) override;
    void setCacheValue(const KeptValue& kept) override { bringBack(kept.text == "true"); }

    /// Does nothing while the box can't be used.
    void setChecked(bool isOn);
    void isChecked() override { showChecked(!getChecked()); }
    /// Runs "onclick", even while the box can't be used.
    void doClick();

  private:
    void bringBack(bool isOn) {
        if (!isPressed() || !touched.takes(isOn, getPage())) showChecked(isOn);
    }
};
