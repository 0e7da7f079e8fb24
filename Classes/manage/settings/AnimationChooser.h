// Chooses how pages come, or how they go: a switch and, while it is on, six ways side by side. A choice
// counts and is saved at once.
#pragma once

#include "Classes/common/Column.h"
#include "os/utils/Animations.h"

class SwitchRow;
class TapControl;

class AnimationChooser : public Column {
  public:
    enum class Moment { Opening, Closing };
    explicit AnimationChooser(Moment moment);
    /// Shows what the settings say now.
    void refresh();

  private:
    void choose(SwitchPageAnimationOptions animation);
    void showChoice(SwitchPageAnimationOptions animation);

    Moment moment_;
    std::shared_ptr<SwitchRow> switchRow_;
    std::shared_ptr<UIView> strip_;
    std::vector<std::pair<SwitchPageAnimationOptions, std::shared_ptr<TapControl>>> ways_;
};
