// The menu under the right side of the home screen. Its rows only post a notice; the home screen opens what
// they stand for.
#pragma once

#include "Classes/common/ClientViewController.h"

namespace MenuNotice {
inline constexpr const char* Downloads = "showdownloadviewcontroller";
inline constexpr const char* Messages = "showpushviewcontroller";
inline constexpr const char* Settings = "showsettingviewcontroller";
inline constexpr const char* Registration = "showuserregisterviewcontroller";
inline constexpr const char* About = "showaboutviewcontroller";
inline constexpr const char* Start = "showhomeviewcontroller";
}  // namespace MenuNotice

class MoreOptionViewController : public ClientViewController {
  public:
    void viewDidLoad() override;
    void rightBarButtonItemDown() override { close(); }
};
