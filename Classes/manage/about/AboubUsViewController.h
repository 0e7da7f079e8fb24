// About the client: its version, what the server knows of the device, and the ways to its maker. Their
// addresses and the telephone number stand in the bundle's info dictionary.
#pragma once

#include "Classes/common/ClientViewController.h"

class Form;

class AboubUsViewController : public ClientViewController {
  public:
    void viewDidLoad() override;
    /// The client's sign and name over a line of text.
    static void addHeading(Form& form, const std::string& line);

  private:
    void addActions(Form& form);
    void addDeviceFacts(Form& form);
};
