// The user's phone number, name and enterprise code, which the client sends along with its requests.
#pragma once

#include "Classes/bridge/BridgeDelegates.h"
#include "Classes/common/FormScreen.h"

/// Saves through the bridge, which tells how it went, and stays.
class RegisterViewController : public FormScreen, public RegisterManagementBridgeDelegate {
  public:
    void viewDidLoad() override;
    void rightBarButtonItemDown() override;
    void processRegisterInfoDictionary(const UserDetails& registration) override;

  protected:
    void makeFields();
    UserDetails typed() const;

  private:
    std::shared_ptr<UITextField> phoneField_, userField_, ecField_;
};

/// Hands the values to the logic module and closes; what is wrong with them is told afterwards.
class RegisterViewControllerForIphone : public RegisterViewController {
  public:
    void viewDidLoad() override;
    void rightBarButtonItemDown() override;
};
