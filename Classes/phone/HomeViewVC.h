// The phone's start screen: the client's name on a picture, and a band with the ways on from here. With a
// start app in the settings it only shows the start-up picture while that app opens; a client in demo mode
// passes on to the demo's own home.
#pragma once

#include "Classes/common/ClientViewController.h"

class HomeViewVC : public ClientViewController {
  public:
    void viewDidLoad() override;
    void viewWillAppear(bool animated) override;
    void viewDidAppear(bool animated) override;
    void viewDidDisappear(bool animated) override;

    void aboutUsBtnDown();
    void parameterSetting();
    void demoCenter();
    void enterClient();

  private:
    void addWay(const char* titleKey, Icon icon, void (HomeViewVC::*action)());
    void doAnimation();
    void coverWhileAppOpens();

    std::shared_ptr<UIView> movingbgView_;  // the band behind the buttons
    std::shared_ptr<Column> ways_;
    std::shared_ptr<UIView> cover_;  // over all, until the start app shows
};
