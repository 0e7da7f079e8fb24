// One of several choices. The radio buttons of a page that have the same name are a group, in which at most
// one is checked; one that is removed from the page has left its group.
#pragma once

#include <vector>

#include "html/view/form/TickControl.h"

class RadioButtonView : public TickControl {
  public:
    explicit RadioButtonView(Element* element);

    /// Not as the finger goes down: it may go on to scroll the page, and links that have run can't be taken
    /// back.
    void onTap(int part) override;
    bool isSetByTouch(PointExt /*at*/) const override { return true; }
    void setDefaultValue() override { checked(getDefaultChecked()); }
    void getParagraphPostParams(const JRef<LinkerHashMap*>& params) override;
    /// Runs no link.
    void setCacheValue(const KeptValue& kept) override;

    /// The rule of the group: the button checked before is cleared and runs its "onchange", then this one
    /// runs its own, and only then is it checked.
    void checked(bool isOn);
    /// The same, unless the button can't be used.
    void setChecked(bool isOn);
    /// Its "onchange" finds it checked already.
    void isChecked() override;
    void execOnClick();
    void execOnChange();

  protected:
    void initCssProperties() override;

  private:
    std::vector<JRef<RadioButtonView*>> othersChecked() const;
    /// Every way of being checked goes through here, so that the group finds the button.
    void tick();
    void checkQuietly();
    /// Clears the others and runs the "onchange" links.
    void takeOverGroup();
    bool isBeingChecked_ = false;  // while the "onchange" links run, which may ask for the same again
};
