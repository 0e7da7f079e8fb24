// The user's phone number, name and enterprise code, which the client sends along with its requests.
#pragma once

#include "Classes/bridge/BridgeDelegates.h"
#include "Classes/common/FormScreen.h"

/// Saves through the bridge, which tells how it went, and stays.
class RegisterViewController : public FormScreen, public RegisterManagementBridgeDelegate {
  public:
    void viewDidLoad() override;
    /// Also again: an app that was in front may have changed them.
    void viewWillAppear(bool animated) override;
    void rightBarButtonItemDown() override;
    void processRegisterInfoDictionary(const UserDetails& registration) override;

  protected:
    UserDetails typed() const;

    UserDetails stored_;  // as the fields were filled or saved last

  private:
    std::shared_ptr<UITextField> phoneField_, userField_, ecField_;
};

/// Closes once the values are saved.
class RegisterViewControllerForIphone : public RegisterViewController {
  public:
    void rightBarButtonItemDown() override;
};
