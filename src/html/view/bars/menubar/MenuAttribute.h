// The entries of a menu bar: its menus, and the sub-menus in their panels.
#pragma once

#include <vector>

#include "html/view/bars/cells/BarEntry.h"

class SubMenuAttribute : public BarEntry {
  public:
    using BarEntry::BarEntry;

    bool showIcon = true;

    /// The entry's attributes as markup; a style is left out when it is empty.
    std::string getSubMenuAttr(const JRef<String*>& style = nullptr) const;
};

class MenuAttribute : public SubMenuAttribute {
  public:
    using SubMenuAttribute::SubMenuAttribute;

    JRef<String*> style;  // as the markup has it
    CellLooks ownLooks;   // the backgrounds that this style names; they beat the bar's
    std::vector<JRef<SubMenuAttribute*>> subMenus;

    /// With its sub-menus, a line for each.
    std::string toMarkup() const;
};
