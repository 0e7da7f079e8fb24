// One option in the small form of a context menu. It looks pressed under a finger and current once it was
// chosen; lifting the finger follows its link and closes the menu.
#pragma once

#include "html/view/bars/cells/StateCell.h"

class ContextMenuView;

class menuThreeStateView : public StateCell {
  public:
    /// What all options of a menu have in common.
    struct Form {
        bool isCell = false;  // the icon stands above the caption, not before it
        bool isTextOnly = false;
        UIFont font;
    };
    menuThreeStateView(const CGRect& frame, ContextMenuView& menu, int index, const Form& form,
                       const CellLooks& looks);

    void setDefaultStates();
    /// Looks current, and is the menu's selected option from now on.
    void setCurretnTouchEndStatus();

    void touchesBegan(const UITouchSet& touches, UIEvent& event) override;
    void touchesMoved(const UITouchSet& touches, UIEvent& event) override;
    void touchesEnded(const UITouchSet& touches, UIEvent& event) override;
    void touchesCancelled(const UITouchSet& touches, UIEvent& event) override;

  private:
    void createMixMenuBar(const std::string& caption, const Form& form);
    void createVerticalSubMenuBar(const std::string& caption, const Form& form);
    bool takes(const UITouchSet& touches) const;

    WeakRef<ContextMenuView> menu_;
    CellLooks looks_;
    int index_;
    bool disabled_;
};
