#include "html/view/desktop/DesktopScrollView.h"

#include <cmath>

#include "html/view/desktop/DesktopAppCellView.h"
#include "html/view/desktop/DesktopAppTabView.h"
#include "html/view/desktop/DesktopView.h"
#include "os/global/ResMng.h"
#include "os/graphics/Palette.h"
#include "platform/controls/UILabel.h"
#include "platform/controls/UIPageControl.h"

namespace {
constexpr CGFloat CardSide = 20;
constexpr CGFloat CardTop = DesktopAppTabView::Height + 10;
constexpr CGFloat DotsHeight = 15;

std::shared_ptr<UIView> noAppsNotice() {
    const auto label = std::make_shared<UILabel>();
    label->setText(ResMng::getResVal("common.noinstalledapp")->str());
    label->setTextColor(UIColor::colorWithARGB(Palette::SecondaryText));
    label->setTextAlignment(UITextAlignmentCenter);
    return label;
}
}  // namespace

DesktopScrollView::DesktopScrollView(WeakRef<DesktopView> desktop)
    : desktopView_(desktop),
      carousel_(std::make_shared<UIView>()),
      pageControl_(std::make_shared<UIPageControl>()) {
    setShowsHorizontalScrollIndicator(false);
    setShowsVerticalScrollIndicator(false);
    setPagingEnabled(true);
    setDelegate(WeakRef<UIScrollViewDelegate>(this));
    pageControl_->setUserInteractionEnabled(false);
    pageControl_->setPageIndicatorTintColor(UIColor::colorWithARGB(Palette::Border));
    pageControl_->setCurrentPageIndicatorTintColor(UIColor::colorWithARGB(Palette::Accent));
}

void DesktopScrollView::setAppList(const std::vector<JRef<ServiceInfo*>>& apps) {
    removeAllSubviews();
    carousel_->removeAllSubviews();
    cards_.clear();
    tabViews_.clear();
    for (const JRef<ServiceInfo*>& app : apps) {
        const auto logo = std::make_shared<DesktopAppTabView>(app);
        logo->addTarget(
            this,
            [this, page = CGFloat(cards_.size())](UIControl&) {
                setContentOffset({page * bounds().size.width, 0}, true);
            },
            UIControlEventTouchUpInside);
        carousel_->addSubview(tabViews_.emplace_back(logo));
        cards_.push_back(std::make_shared<DesktopAppCellView>(app, desktopView_));
    }
    if (apps.empty()) cards_.push_back(noAppsNotice());
    for (const auto& card : cards_) addSubview(card);
    addSubview(carousel_);
    addSubview(pageControl_);
    const int page = pageControl_->currentPage();
    pageControl_->setNumberOfPages(static_cast<int>(apps.size()));
    pageControl_->setCurrentPage(page);
    placedFor_ = {};
    setNeedsLayout();
}

void DesktopScrollView::layoutSubviews() {
    if (std::exchange(placedFor_, bounds().size) != bounds().size) processSubview();
    UIScrollView::layoutSubviews();
}

void DesktopScrollView::processSubview() {
    const auto [width, height] = bounds().size;
    const CGFloat cardHeight = height - CardTop - DotsHeight, page = pageControl_->currentPage();
    for (size_t i = 0; i < cards_.size(); ++i)
        cards_[i]->setFrame({CardSide + CGFloat(i) * width, CardTop, width - 2 * CardSide, cardHeight});
    for (size_t i = 0; i < tabViews_.size(); ++i)
        tabViews_[i]->setFrame({CGFloat(i) * width / 3, 0, width / 3, DesktopAppTabView::Height});
    setContentSize({width * CGFloat(cards_.size()), cardHeight});
    setContentOffset({page * width, 0});
    followOffset();
    pageControl_->setCurrentPage(static_cast<int>(page));  // a swipe may have gone on meanwhile
    if (page > 0) setCurrentPage();                        // no logo is marked before the first scroll
}

void DesktopScrollView::followOffset() {
    const auto [width, height] = bounds().size;
    const CGFloat offset = contentOffset().x;
    carousel_->setFrame(
        {(width + 2 * offset) / 3, 0, CGFloat(tabViews_.size()) * width / 3, DesktopAppTabView::Height});
    pageControl_->setFrame({offset, height - DotsHeight, width, DotsHeight});
}

void DesktopScrollView::setCurrentPage() {
    if (bounds().size.width <= 0) return;
    pageControl_->setCurrentPage(static_cast<int>(std::lround(contentOffset().x / bounds().size.width)));
    for (size_t i = 0; i < tabViews_.size(); ++i)
        tabViews_[i]->setSelected(static_cast<int>(i) == pageControl_->currentPage());
}
