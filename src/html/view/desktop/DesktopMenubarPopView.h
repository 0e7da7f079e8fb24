// The panel above the launcher's bar with up to two rows of four entries. The view covers the screen: a touch
// beside the panel closes it.
#pragma once

#include "html/view/desktop/DesktopEntriesView.h"

class DesktopMenubarPopView : public DesktopEntriesView {
  public:
    /// Its arrow points at the entry that opened it, whose middle is at parentX.
    DesktopMenubarPopView(const DesktopMenu& entries, WeakRef<DesktopView> desktop, CGFloat parentX);

    void drawRect(const CGRect& dirty, CGContext& context) override;
    void touchesBegan(const UITouchSet& touches, UIEvent& event) override;

  private:
    bool hasTwoRows() const;
    CGRect panelRect() const;
    CGRect entryRect(int index) const override;
    void choose(int index) override;

    CGFloat parentX_;
};
