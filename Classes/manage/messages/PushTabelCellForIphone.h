// The row of one push message: its title and its time. One that wasn't read yet stands out.
#pragma once

#include "Classes/bridge/BridgeDelegates.h"
#include "Classes/common/RowListView.h"

class PushTabelCellForIphone : public ListCell {
  public:
    static constexpr const char* Identifier = "message";
    static constexpr CGFloat Height = 80;
    static constexpr CGFloat TextLeft = 72;

    explicit PushTabelCellForIphone(const char* identifier = Identifier);
    void show(const PushInfo& message);
    void layoutSubviews() override;

  protected:
    std::shared_ptr<IconView> icon_;
    std::shared_ptr<UILabel> title_, time_;
};
