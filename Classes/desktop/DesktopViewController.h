// The tablet's desktop: the calendar and the tiles of the installed apps, with the control panel that slides
// in from the right and a sheet that rises for the settings or the open apps. On its side the device has room
// for the panel's menu all the time.
#pragma once

#include "Classes/bridge/BridgeDelegates.h"
#include "Classes/desktop/BaseViewControllerForPad.h"
#include "Classes/desktop/DesktopTiles.h"
#include "platform/notices/UIAccelerometer.h"
#include "view/progress/ScreenWithPanels.h"

class CalendarViewController;
class ControlPanelViewController;
class Wallpaper;

class DesktopViewController : public BaseViewControllerForPad,
                              public ApplicationManagementBridgeDelegate,
                              public DesktopManagementBridgeDelegate,
                              public DesktopTilesDelegate,
                              public PushListHolder,
                              public ScreenWithPanels,
                              public UIAccelerometerDelegate {
  public:
    /// The one desktop; it lives as long as somebody shows it.
    static std::shared_ptr<DesktopViewController> getInstance();

    void viewDidLoad() override;
    void viewWillAppear(bool animated) override;
    void viewDidDisappear(bool animated) override;

    /// Reads the installed apps again.
    void loadAppContainer();
    void showControlPanelView();
    void showSettingPanelView();
    /// Over the whole desktop, not in the control panel.
    void showApplicationListView() { basePageManagement().showApplicationListView(); }
    /// Whichever panel is out goes, but the control panel not from under a progress box.
    void hideFrontView();

    std::shared_ptr<UIViewController> getPushView() const override;
    void showPushView() override;
    bool isPushViewShown() const override;
    CGRect panelInUse() const override;

  private:
    enum class FrontView { None, Sheet, ControlPanel };

    void addHeading();
    void addPanels();
    void resetSize();
    void showSheet(const std::shared_ptr<ClientViewController>& screen);
    void setFrontViewType(FrontView front, double seconds);
    void placePanels();

    void processLocalApplicationArray(const AppRecords& apps) override;
    void processShowConnectingDialog() override { showConnectingDialog(); }
    void openApp(const std::string& appId) override;
    void processUninstallApp(const std::string& appId) override;
    void processLongPress() override;
    void addApps() override;
    void setEditing(bool editing);
    void accelerometerDidAccelerate(const UIAcceleration& sample) override;

    std::shared_ptr<Wallpaper> desktopView_;
    std::shared_ptr<CalendarViewController> calendar_;
    std::shared_ptr<DesktopTiles> appContainer_;
    std::shared_ptr<UILabel> appsHeading_;
    std::shared_ptr<ActionButton> switcherButton_, settingButton_, optionBtn_, doneButton_;
    std::shared_ptr<UIView> grayView_, sheet_;
    std::shared_ptr<UIView> cover_;  // over all, until the start app shows
    std::shared_ptr<ControlPanelViewController> controlPanelController_;
    std::shared_ptr<ClientViewController> settings_;  // keeps what isn't saved yet
    std::shared_ptr<UIViewController> sheetScreen_;
    FrontView frontviewType_ = FrontView::None;
    bool isDeleteShake_ = false;    // the tiles are being edited
    bool hasAcceleration_ = false;  // a first reading has come since then
    CGPoint filteredAcceleration_;
};
