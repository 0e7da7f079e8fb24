// The desktop's management console: a menu, and beside it the screen of the chosen tab. Each screen is made
// when it is first needed, and kept. A swipe over the menu pulls the panel out or pushes it back.
#pragma once

#include <array>

#include "Classes/desktop/BaseViewControllerForPad.h"

class ApplicationListSwitchViewController;
class MenuColumn;

class ControlPanelViewController : public BaseViewControllerForPad {
  public:
    enum Tab { Apps, Downloads, Registration, Messages, Upgrade, Help, About, Settings, TabCount };
    /// Of the menu while the device lies on its side.
    static constexpr CGFloat WideMenu = 260;
    /// What the panel asks of the desktop, which owns it.
    struct Desktop {
        std::function<void()> showPanel, hidePanel;
    };
    explicit ControlPanelViewController(Desktop desktop) : desktop_(std::move(desktop)) {}

    void viewDidLoad() override;
    void viewWillAppear(bool animated) override;
    void setLandscape(bool isLandscape);
    CGFloat width() const;
    /// Of the chosen tab's screen, in the panel.
    CGRect pageArea() const { return pageContainerView_->frame(); }
    /// The desktop has pushed the panel back, or pulled it out.
    void setIsContraction(bool isContraction);

    /// Pulls the panel out with that tab, unless it shows already.
    void processClickControlItem(Tab tab, bool isForMessage = false);
    /// The same with the tab that showed last.
    void reopen() { processClickControlItem(currentTag_); }
    void showAppsToInstall();
    bool shows(Tab tab) const { return tab == currentTag_ && !isContraction_; }
    const std::shared_ptr<ClientViewController>& getViewControllerByIndex(Tab tab);

  private:
    std::shared_ptr<ClientViewController> makeScreen(Tab tab);
    void switchPageByIndex(Tab tab);
    void swiped(CGFloat way);

    Desktop desktop_;
    std::shared_ptr<UIView> menuArea_, pageContainerView_;
    std::shared_ptr<UILabel> heading_;
    std::shared_ptr<MenuColumn> menu_;
    std::array<std::shared_ptr<ClientViewController>, TabCount> screens_;
    std::shared_ptr<ApplicationListSwitchViewController> appListSwitchController_;
    Tab currentTag_ = Apps;
    bool isContraction_ = true;
    bool isForMessage_ = false;  // a message has brought the tab, not the user
    bool isLandscape_ = true;
};
