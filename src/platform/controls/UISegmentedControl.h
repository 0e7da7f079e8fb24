// A few words side by side of which one is chosen. Choosing another reports "value changed".
#pragma once

#include <string>
#include <vector>

#include "platform/controls/UIControl.h"
#include "platform/graphics/UIFont.h"

class UILabel;

inline constexpr int UISegmentedControlNoSegment = -1;

class UISegmentedControl : public UIControl {
  public:
    explicit UISegmentedControl(const std::vector<std::string>& items);

    int numberOfSegments() const { return static_cast<int>(labels_.size()); }
    int selectedSegmentIndex() const { return selected_; }
    /// Reports nothing.
    void setSelectedSegmentIndex(int segment);
    /// Of the chosen segment's title.
    void setTintColor(const UIColor& color);

    CGSize sizeThatFits(CGSize available) const override;
    void layoutSubviews() override;
    void drawRect(const CGRect& dirty, CGContext& context) override;
    void touchesEnded(const UITouchSet& touches, UIEvent& event) override;

  private:
    CGRect segmentRect(int segment) const;

    std::vector<std::shared_ptr<UILabel>> labels_;
    UIColor tint_;
    int selected_ = UISegmentedControlNoSegment;
};
