// One voice memo in the list: whether it is marked, when it was made, how long it is, and its play button.
#pragma once

#include "Classes/common/RowListView.h"

class TapControl;
class UILabel;
struct Recording;

class recordCell : public ListCell {
  public:
    static constexpr char Identifier[] = "recordCell";
    static constexpr CGFloat Height = 64;
    recordCell();

    void processData(const Recording& recording, bool isPlaying);
    TapControl& actionButton() const { return *actionButton_; }
    void layoutSubviews() override;

  private:
    std::shared_ptr<IconView> radioView_, actionIcon_;
    std::shared_ptr<UILabel> timeLabel_, dateLabel_, totalTimeLabel_;
    std::shared_ptr<TapControl> actionButton_;
};
