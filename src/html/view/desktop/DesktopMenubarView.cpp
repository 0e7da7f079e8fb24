#include "html/view/desktop/DesktopMenubarView.h"

#include "html/view/desktop/DesktopMenubarPopView.h"
#include "html/view/desktop/DesktopPictures.h"
#include "html/view/desktop/DesktopView.h"
#include "platform/loop/RunLoop.h"
#include "platform/views/UIWindow.h"

CGRect DesktopMenubarView::entryRect(int index) const {
    const int gap = (static_cast<int>(bounds().size.width) - 5 * EntrySide) / 6;
    return CGRect(gap + index * (gap + EntrySide), 0, EntrySide, EntrySide);
}

void DesktopMenubarView::drawRect(const CGRect& dirty, CGContext& context) {
    DesktopPictures::draw(context, "desktop_menubar_background.png", bounds());
    DesktopEntriesView::drawRect(dirty, context);
}

void DesktopMenubarView::choose(int index) {
    if (entry(index).menuArray.empty()) return desktopView_->runCommand(entry(index).scriptStr);
    if (!window()) return;
    const auto panel = std::make_shared<DesktopMenubarPopView>(
        entry(index).menuArray, desktopView_, convertPointToView(entryRect(index).center(), window()).x);
    panel->setFrame(window()->bounds());
    window()->addSubview(panel);
    panel_ = panel;
}

void DesktopMenubarView::closePanel() {
    const auto panel = std::exchange(panel_, {}).lock();
    if (!panel) return;
    // Not now: the window may be going through its views.
    RunLoop::main().callAfter(0, panel.get(), [view = panel.get()] { view->removeFromSuperview(); });
}
