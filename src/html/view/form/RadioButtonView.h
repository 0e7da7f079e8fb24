// One of several choices. The radio buttons of a page that have the same name are a group, in which at most
// one is checked; one that is removed from the page has left its group.
#pragma once

#include <vector>

#include "html/view/form/TickControl.h"

class RadioButtonView : public TickControl {
  public:
    explicit RadioButtonView(Element* element);

    /// How many buttons of a page have been ticked so far: a moment in the life of its groups.
    static int ticksOf(const HtmlPage* page);
    /// A list is making and filling a row, whose buttons stay out of their groups until "joinLate".
    static inline bool isRowUnfinished = false;
    /// As if it had been there since an earlier moment: what has been ticked after that one stays ticked.
    void joinLate(int ticksBefore);

    /// Not as the finger goes down: it may go on to scroll the page, and links that have run can't be taken
    /// back.
    void onTap(int part) override;
    bool isSetByTouch(PointExt /*at*/) const override { return true; }
    void setDefaultValue() override { checked(getDefaultChecked()); }
    void getParagraphPostParams(const JRef<LinkerHashMap*>& params) override;
    /// Its "onchange" runs before it is checked, and may store what the user has chosen.
    std::optional<KeptValue> getCacheValue() override { return keptTick(getChecked() || isBeingChecked_); }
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
    /// With what the markup or a draft says.
    void joinGroup();
    /// Clears the others and runs the "onchange" links.
    void takeOverGroup();
    int tickedAt_ = 0;             // the moment
    bool isBeingChecked_ = false;  // while the "onchange" links run, which may ask for the same again
};
