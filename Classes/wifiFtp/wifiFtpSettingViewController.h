// Edits login and port of the FTP server.
#pragma once

#include "Classes/common/DeviceViewController.h"
#include "platform/controls/UITextField.h"

class SwitchRow;

class wifiFtpSettingViewController : public DeviceViewController, public UITextFieldDelegate {
  public:
    void viewDidLoad() override;
    /// Saves and closes, or tells what is wrong.
    void rightBarButtonItemDown() override;

  private:
    bool textFieldShouldReturn(UITextField& field) override;
    /// Name and password count only where not anyone can log in.
    void showWhatCounts();
    std::shared_ptr<SwitchRow> anonymousCheckBox_;
    std::shared_ptr<UITextField> ftpUserNameTextField_, ftpPWDTextField_, ftpPortTextField_;
};
