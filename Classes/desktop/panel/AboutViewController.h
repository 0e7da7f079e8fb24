// The control panel's tab about the client: its maker, its version and what the server knows of the device.
#pragma once

#include "Classes/desktop/BaseViewControllerForPad.h"

class Row;

class AboutViewController : public BaseViewControllerForPad {
  public:
    void viewDidLoad() override;
    void viewWillAppear(bool) override { loadInfo(); }

  private:
    void loadInfo();

    std::shared_ptr<Row> resolution_, version_, esn_, imsi_;
};
