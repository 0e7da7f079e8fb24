// A text that belongs to a control: a tap on it ticks the box or checks the radio button that its "for"
// names.
#pragma once

#include <vector>

#include "html/view/text/LabelView.h"

class LabelForView : public LabelView {
  public:
    explicit LabelForView(Element* element);
    int partAt(PointExt point) override;
    void onTap(int part) override;
    bool knowsLongTouch() const override { return !isPressed(Controls); }

  private:
    static constexpr int Controls = WholeView + 1;  // a part that doesn't look like a pressed link
    /// All controls with the id; none for a label that is just a text.
    std::vector<JRef<View*>> controls() const;
};
