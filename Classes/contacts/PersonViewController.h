// One contact. A tap on a number calls it, one on a mail address writes to it.
#pragma once

#include "Classes/common/DeviceViewController.h"

class Form;

class PersonViewController : public DeviceViewController {
  public:
    explicit PersonViewController(int personId) : personId_(personId) {}

    unsigned supportedInterfaceOrientations() override { return UIInterfaceOrientationMaskBothPortraits; }
    void viewDidLoad() override;
    void viewWillAppear(bool animated) override;
    void rightBarButtonItemDown() override;

  private:
    int personId_;
    std::shared_ptr<Form> form_;
};
