// One tab of a tab bar.
#pragma once

#include "html/view/bars/cells/BarEntry.h"

class TabAttribute : public BarEntry {
  public:
    TabAttribute(View& bar, const AttributeSet& attributes);

    /// One line of markup. Whether it is marked as selected is for the bar to say.
    std::string toMarkup(bool isSelected) const;
};
