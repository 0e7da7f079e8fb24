// An installed app as a card: its picture, and under that its logo, name and version.
#pragma once

#include "Classes/common/TapControl.h"

class AppDataInfo;
class UIImageView;
class UILabel;

class AppCard : public TapControl {
  public:
    struct Shape {
        CGFloat stageHeight;  // of the picture's area
        CGFloat logoSize;
        CGFloat hintHeight;  // of the line that says "Open"; a small card has none, and tells the app's date
    };
    explicit AppCard(Shape shape);

    void show(const AppDataInfo& app);
    void layoutSubviews() override;
    /// The second tap of a double tap doesn't open the app again.
    void touchesEnded(const UITouchSet& touches, UIEvent& event) override;

  private:
    void stateChanged() override;
    bool isSmall() const { return shape_.hintHeight == 0; }

    Shape shape_;
    CGFloat marginOfPicture_ = 0;
    std::shared_ptr<UIView> stage_, line_, arrow_;
    std::shared_ptr<UIImageView> picture_, logo_;
    std::shared_ptr<UILabel> name_, version_, hint_;
};
