// The phone's home screen: up to five installed apps as cards, more as a list. It slides aside, by its title
// bar or a swipe, for the app manager on the left and the menu on the right, and back at a touch.
#pragma once

#include "Classes/phone/InstalledAppsScreen.h"
#include "view/progress/ScreenWithPanels.h"

class UIControl;
class UISwipeGestureRecognizer;
class VerticalPageController;

class EnterClientViewController : public InstalledAppsScreen, public ScreenWithPanels {
  public:
    void viewDidLoad() override;
    void loaLocalService() override;
    void leftBarButtonItemDown() override;
    void rightBarButtonItemDown() override;
    void restoreEnterViewLocation();
    CGRect panelInUse() const override;

  private:
    void handelPan(UISwipeGestureRecognizer& swipe);
    void addPanel(ClientViewController& panel, CGFloat x);
    /// Slides the screen aside to that frame, which uncovers the panel.
    void setAnnimationWithFrame(const CGRect& frame, ClientViewController& panel);
    void observeMenu();
    void showAppManager() override { leftBarButtonItemDown(); }
    bool showsCards() const;

    CGFloat heightForRowAtIndexPath(UITableView&, const NSIndexPath&) override;
    CGFloat heightForHeaderInSection(UITableView&, int) override;
    std::shared_ptr<UITableViewCell> cellForRowAtIndexPath(UITableView& table,
                                                           const NSIndexPath& path) override;
    void scrollViewDidScroll(UIScrollView& table) override;

    std::shared_ptr<UIControl> overView_;  // takes all touches on the column while that stands aside
    std::shared_ptr<VerticalPageController> verticalView_;
    std::shared_ptr<ClientViewController> applicationVC_, moreOptonVC_;
};
