// What the launcher's bar and its panel share: square entries that are drawn, pressed and released.
#pragma once

#include <optional>

#include "html/view/desktop/DesktopMenubarMenuInfo.h"
#include "platform/views/UIView.h"

class DesktopView;

class DesktopEntriesView : public UIView {
  public:
    static constexpr int EntrySide = 60;
    DesktopEntriesView(const DesktopMenu& entries, WeakRef<DesktopView> desktop);

    void drawRect(const CGRect& dirty, CGContext& context) override;
    void touchesBegan(const UITouchSet& touches, UIEvent& event) override;
    /// The entry on which the press began is chosen, wherever the finger lifts.
    void touchesEnded(const UITouchSet& touches, UIEvent& event) override;
    void touchesCancelled(const UITouchSet& touches, UIEvent& event) override;

  protected:
    virtual CGRect entryRect(int index) const = 0;
    virtual void choose(int index) = 0;
    bool isEntryPressed() const { return pressed_.has_value(); }
    const DesktopMenubarMenuInfo& entry(int index) const { return menuArray_[static_cast<size_t>(index)]; }
    int entryCount() const { return static_cast<int>(menuArray_.size()); }

    WeakRef<DesktopView> desktopView_;

  private:
    DesktopMenu menuArray_;
    std::optional<int> pressed_;
};
