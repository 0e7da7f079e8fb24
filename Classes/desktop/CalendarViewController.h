// Today on the desktop: day, month and weekday, in Chinese also the lunar date. It follows the clock.
#pragma once

#include "platform/loop/NSDate.h"
#include "platform/screens/UIViewController.h"

class UILabel;

class CalendarViewController : public UIViewController {
  public:
    static constexpr CGSize Size{468, 132};

    void viewDidLoad() override;
    void setData();

  private:
    void changeCalendarContentIfNeed();

    std::shared_ptr<UILabel> dayLabel_, dateLabel_, weekDayLabel_, lunarLabel_;
    NSDateComponents shown_;
};
