// Picture files side by side, one at a time, turned by a swipe. Only those in sight are read.
#pragma once

#include <map>

#include "platform/scroll/UIScrollView.h"

class PictureFileView;

class PhotoPager : public UIScrollView, public UIScrollViewDelegate {
  public:
    /// The call comes when the pages rest after the user has moved them.
    explicit PhotoPager(std::function<void()> cameToRest);

    /// The index is held to the photos that there are.
    void show(std::vector<std::string> paths, int index);
    /// 0 without photos.
    int index() const { return index_; }
    /// The photo at the index is the one that is seen: none is sliding in.
    bool isAtRest() const { return !isDragging() && !isDecelerating(); }

    void layoutSubviews() override;

  private:
    void didScroll() override { placePages(); }
    void scrollViewDidEndDragging(UIScrollView&, bool willDecelerate) override;
    void scrollViewDidEndDecelerating(UIScrollView&) override;
    int nearestPage() const;
    void turnToIndex();
    void placePages();

    const std::function<void()> cameToRest_;
    std::vector<std::string> paths_;
    std::map<int, std::shared_ptr<PictureFileView>> pages_;
    int index_ = 0;
    CGSize pageSize_;
};
