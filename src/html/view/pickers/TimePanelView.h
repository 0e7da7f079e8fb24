// The panel at the bottom of the screen in which the user picks a date or a time: two buttons over wheels. It
// fills a pop-up page of its own (Utils::showTimePanelView) and tells the view that opened it the outcome.
#pragma once

#include "html/view/core/View.h"

class kestDatePiker;

class TimePanelView : public View {
  public:
    using View::View;

    SizeExt setSize(int availableWidth, int availableHeight, int styleWidth, int styleHeight) override;
    void createSysView() override;
    void paint(Graphics* graphics, const RectExt& area) override;
    int partAt(PointExt point) override;
    void onTap(int button) override;
    bool knowsLongTouch() const override { return false; }
    int handleOtherEvent(EventObj& event) override;

  private:
    enum Button { CancelButton = 1, OkButton };
    RectExt buttonRect(Button button) const;

    std::shared_ptr<kestDatePiker> datePicker_;
    std::string firstValue_;
    bool isAnswered_ = false;
};
