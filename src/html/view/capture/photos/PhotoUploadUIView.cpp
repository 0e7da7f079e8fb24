#include "html/view/capture/photos/PhotoUploadUIView.h"

#include "html/HtmlPage.h"
#include "html/view/capture/photos/PhotoPager.h"
#include "html/view/capture/photos/PhotoUploadView.h"
#include "os/utils/PopupGeometry.h"
#include "platform/controls/UIButton.h"
#include "platform/controls/UIImageView.h"
#include "platform/graphics/CGContext.h"
#include "platform/graphics/UIImage.h"
#include "platform/views/UIGestureRecognizer.h"

namespace {
constexpr CGFloat MarkSide = 5;
constexpr CGFloat MarkGap = 8;
constexpr CGFloat MarksAboveBottom = 7;
}  // namespace

PhotoUploadUIView::PhotoUploadUIView(PhotoUploadView& owner)
    : tip_(std::make_shared<UIImageView>(UIImage::imageNamed("tip.png"))),
      deleteButton_(std::make_shared<UIButton>()) {
    const WeakRef<PhotoUploadView> view(&owner);
    // What is still being typed is about the photo that was there: its "onchange" asks which one that is.
    pager_ = std::make_shared<PhotoPager>([this, view] {
        const auto kept = shared_from_this();
        if (view) HtmlPage::tellChangeBefore(*view.get());
        index_ = pager_->index();
        setNeedsDisplay();
        if (view) view->onScroll();
    });
    pager_->addGestureRecognizer(std::make_shared<UITapGestureRecognizer>(
        &owner, [view](UIGestureRecognizer&) { view->showPhotoView(); }));
    deleteButton_->setImage(UIImage::imageNamed("btn_close_preview.png"));
    deleteButton_->addTarget(
        &owner,
        [this, view](UIControl&) {
            const auto kept = shared_from_this();
            const std::string folder = view->getFolerName();
            const int index = view->getCurrentIndex();
            HtmlPage::tellChangeBefore(*view.get());
            // That script may have loaded other photos, which the user hasn't seen yet.
            const bool isSame = view && view->getFolerName() == folder && view->getCurrentIndex() == index;
            if (isSame && pager_->isAtRest()) view->deletePhoto(index);
        },
        UIControlEventTouchUpInside);
    addSubview(tip_);
    addSubview(pager_);
    addSubview(deleteButton_);
    setDrawsOver(true);
}

void PhotoUploadUIView::setMarks(const Marks& marks) {
    marks_ = marks;
    setNeedsDisplay();
}

void PhotoUploadUIView::setShowsTipImage(bool shows) {
    showsTip_ = shows;
    tip_->setHidden(!showsTip_ || count_ > 0);
}

void PhotoUploadUIView::show(const std::vector<std::string>& paths, int index, bool canDelete) {
    count_ = static_cast<int>(paths.size());
    pager_->show(paths, index);
    index_ = pager_->index();
    deleteButton_->setHidden(count_ == 0 || !canDelete);
    setShowsTipImage(showsTip_);
    setNeedsDisplay();
}

void PhotoUploadUIView::layoutSubviews() {
    const CGSize size = bounds().size;
    pager_->setFrame(bounds());
    deleteButton_->setFrame({size.width - 32, -3, 35, 35});
    const CGSize tip = tip_->sizeThatFits(size);
    tip_->setFrame(
        Utils::getCenterImageRect({0, 0, int(size.width), int(size.height)}, int(tip.width), int(tip.height))
            .GetCGRect());
}

void PhotoUploadUIView::drawOver(const CGRect&, CGContext& context) {
    if (marks_.type == Marks::None) return;
    const CGFloat left = std::floor((bounds().size.width - count_ * (MarkSide + MarkGap) + MarkGap) / 2);
    const CGFloat top = std::floor(bounds().size.height - MarksAboveBottom - MarkSide / 2);
    for (int i = 0; i < count_; ++i) {
        const CGRect mark(left + i * (MarkSide + MarkGap), top, MarkSide, MarkSide);
        context.setFillColor(i == getCurrentImageIndex() ? marks_.selectColor : marks_.normalColor);
        context.fillPath(marks_.type == Marks::Square ? CGPath::withRect(mark) : CGPath::withEllipse(mark));
    }
}
