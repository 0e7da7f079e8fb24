#include "html/view/desktop/DesktopMenubarPopView.h"

#include <algorithm>
#include <cmath>

#include "html/view/desktop/DesktopMenubarView.h"
#include "html/view/desktop/DesktopPictures.h"
#include "html/view/desktop/DesktopView.h"
#include "platform/views/UITouch.h"

namespace {
constexpr int PerRow = 4;
constexpr CGFloat Width = 290;
constexpr CGFloat Gap = 10;
constexpr CGSize Arrow{30, 20};
}  // namespace

DesktopMenubarPopView::DesktopMenubarPopView(const DesktopMenu& entries, WeakRef<DesktopView> desktop,
                                             CGFloat parentX)
    : DesktopEntriesView(entries, desktop), parentX_(parentX) {
    setBackgroundColor(UIColor(0, 0, 0, 0.3));
}

bool DesktopMenubarPopView::hasTwoRows() const {
    return entryCount() > PerRow;
}

/// In the middle of the screen, as long as the arrow can reach its entry from there.
CGRect DesktopMenubarPopView::panelRect() const {
    const CGSize screen = bounds().size;
    const CGFloat height = hasTwoRows() ? 150 : 90, middle = std::floor((screen.width - Width) / 2);
    const CGFloat x = std::clamp(middle, parentX_ + Arrow.width - Width, parentX_ - Arrow.width);
    return {x, screen.height - DesktopMenubarView::Height - height, Width, height};
}

CGRect DesktopMenubarPopView::entryRect(int index) const {
    const CGRect panel = panelRect();
    const int row = index < PerRow ? 0 : 1, column = index - row * PerRow;
    const CGFloat top = hasTwoRows() ? Gap + row * (EntrySide + Gap) : (panel.size.height - EntrySide) / 2;
    return {panel.origin.x + Gap + column * (EntrySide + Gap), panel.origin.y + top, EntrySide, EntrySide};
}

void DesktopMenubarPopView::drawRect(const CGRect& dirty, CGContext& context) {
    const CGRect panel = panelRect();
    DesktopPictures::draw(
        context,
        hasTwoRows() ? "desktop_menubar_pop_background_2.png" : "desktop_menubar_pop_background_1.png",
        panel);
    DesktopPictures::draw(context, "desktop_menubar_pop_ah.png",
                          {{parentX_ - Arrow.width / 2, panel.bottom() - 6}, Arrow});
    DesktopEntriesView::drawRect(dirty, context);
}

void DesktopMenubarPopView::touchesBegan(const UITouchSet& touches, UIEvent& event) {
    const auto self = shared_from_this();
    DesktopEntriesView::touchesBegan(touches, event);
    const UITouch& touch = *touches.front();
    if (touch.tapCount() == 1 && !isEntryPressed() && !panelRect().contains(touch.locationInView(this)))
        removeFromSuperview();
}

void DesktopMenubarPopView::choose(int index) {
    desktopView_->runCommand(entry(index).scriptStr);
    removeFromSuperview();
}
