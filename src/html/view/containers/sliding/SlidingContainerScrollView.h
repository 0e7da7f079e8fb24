// The native view of a sliding container. The items scroll sideways in it, while its picture and the row of
// marks at its bottom stay where they are.
#pragma once

#include <functional>

#include "platform/scroll/UIScrollView.h"

class UIImageView;

class SlidingContainerScrollView : public UIScrollView, public UIScrollViewDelegate {
  public:
    struct Marks {
        int count = 0;
        int selected = 0;
        bool areRound = true;
        UIColor color;
        UIColor selectedColor;
    };

    /// The call comes when the content rests after the user has moved it.
    explicit SlidingContainerScrollView(std::function<void()> cameToRest);

    bool followsSelection() const override { return true; }
    void setPicture(const std::shared_ptr<UIImage>& picture);
    void setMarks(const Marks& marks);
    void bringMarksToFront() { addSubview(marksView_); }
    const UIView& marksView() const { return *marksView_; }
    /// A run that this ends doesn't count as having come to rest.
    void jumpTo(CGFloat x);
    /// A fling rests as soon as it has passed one of these offsets.
    void limitFling(CGFloat least, CGFloat most);

    void layoutSubviews() override;

  private:
    void didScroll() override { pinToFrame(); }
    void scrollViewDidScroll(UIScrollView&) override;
    void scrollViewDidEndDragging(UIScrollView&, bool willDecelerate) override;
    void scrollViewDidEndDecelerating(UIScrollView&) override;
    void pinToFrame();

    std::function<void()> cameToRest_;
    std::shared_ptr<UIImageView> bgimageview_;
    std::shared_ptr<UIView> marksView_;
    CGFloat leastFling_ = 0;
    CGFloat mostFling_ = 0;
};
