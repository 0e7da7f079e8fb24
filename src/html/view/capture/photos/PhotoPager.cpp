#include "html/view/capture/photos/PhotoPager.h"

#include "platform/media/PictureFile.h"

PhotoPager::PhotoPager(std::function<void()> cameToRest) : cameToRest_(std::move(cameToRest)) {
    setDelegate(this);
    setPagingEnabled(true);
    setShowsHorizontalScrollIndicator(false);
    setShowsVerticalScrollIndicator(false);
}

void PhotoPager::show(std::vector<std::string> paths, int index) {
    paths_ = std::move(paths);
    index_ = std::max(0, std::min(index, int(paths_.size()) - 1));
    turnToIndex();
}

void PhotoPager::layoutSubviews() {
    if (pageSize_ != bounds().size) turnToIndex();
    UIScrollView::layoutSubviews();
}

void PhotoPager::turnToIndex() {
    pageSize_ = bounds().size;
    setDelegate(nullptr);  // a run that this ends is not the user's doing
    setContentSize({pageSize_.width * paths_.size(), pageSize_.height});
    setContentOffset({pageSize_.width * index_, 0});
    setDelegate(this);
    placePages();
}

int PhotoPager::nearestPage() const {
    if (pageSize_.width <= 0) return index_;
    const int page = int(std::lround(contentOffset().x / pageSize_.width));
    return std::max(0, std::min(page, int(paths_.size()) - 1));
}

void PhotoPager::placePages() {
    const int first = std::max(0, nearestPage() - 1), end = std::min(int(paths_.size()), nearestPage() + 2);
    std::erase_if(pages_, [&](const auto& page) {
        const bool isFar = page.first < first || page.first >= end;
        if (isFar) page.second->removeFromSuperview();
        return isFar;
    });
    for (int i = first; i < end; ++i) {
        std::shared_ptr<PictureFileView>& page = pages_[i];
        if (!page) addSubview(page = std::make_shared<PictureFileView>(PictureFile::Fit::Inside));
        page->setFrame({{pageSize_.width * i, 0}, pageSize_});
        page->setPath(paths_[i]);
    }
}

void PhotoPager::scrollViewDidEndDragging(UIScrollView& scroller, bool willDecelerate) {
    if (!willDecelerate) scrollViewDidEndDecelerating(scroller);
}

void PhotoPager::scrollViewDidEndDecelerating(UIScrollView&) {
    if (paths_.empty()) return;
    const auto kept = shared_from_this();  // the call may take the pager away
    index_ = nearestPage();
    cameToRest_();
}
