// Edits login and port of the FTP server.
#pragma once

#include "Classes/common/DeviceViewController.h"

class SwitchRow;
class UITextField;

class wifiFtpSettingViewController : public DeviceViewController {
  public:
    void viewDidLoad() override;
    /// Saves and closes, or tells what is wrong.
    void rightBarButtonItemDown() override;

  private:
    std::shared_ptr<SwitchRow> anonymousCheckBox_;
    std::shared_ptr<UITextField> ftpUserNameTextField_, ftpPWDTextField_, ftpPortTextField_;
};
