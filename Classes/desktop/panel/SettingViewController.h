// The settings on the tablet's desktop: server, cache and the animations of pages. The bridge checks and
// saves the values, and the screen stays while one is wrong; animations count at once.
#pragma once

#include "Classes/bridge/BridgeDelegates.h"
#include "Classes/manage/settings/ServerSettingsScreen.h"

class AnimationChooser;

class SettingViewController : public ServerSettingsScreen, public SettingManagementBridgeDelegate {
  public:
    /// Absolute: it floats over the desktop, and isn't a tab of the control panel.
    explicit SettingViewController(bool isAbsolute = true) : isAbsolute_(isAbsolute) {}

    void viewDidLoad() override;
    void viewWillAppear(bool animated) override;
    void rightBarButtonItemDown() override { saveSetting(); }
    bool shouldAutorotate() override { return true; }
    unsigned supportedInterfaceOrientations() override { return UIInterfaceOrientationMaskAll; }

  private:
    void processSettingInfoDictionary(const ServerSettings::Values& settings) override;
    void saveSetting();

    bool isAbsolute_;
    ServerSettings::Values stored_, shown_;
    std::shared_ptr<AnimationChooser> opening_, closing_;
};
