#include "Classes/photo/ChosenPhotosPanel.h"

#include "Classes/common/ActionButton.h"
#include "Classes/common/Look.h"
#include "html/view/capture/photos/PhotoCollection.h"
#include "platform/controls/UIButton.h"
#include "platform/graphics/UIImage.h"
#include "platform/media/PictureFile.h"
#include "platform/scroll/UIScrollView.h"
#include "platform/views/CALayer.h"

namespace {
constexpr CGFloat Height = 131;
constexpr CGFloat Pitch = 90;
constexpr CGFloat DoneWidth = 72;
}  // namespace

ChosenPhotosPanel::ChosenPhotosPanel(std::shared_ptr<PhotoCollection> photos, std::function<void()> changed)
    : UIView({0, 0, 0, Height}),
      photos_(std::move(photos)),
      changed_(std::move(changed)),
      counter_(Look::label(Look::Text::Detail)),
      done_(
          std::make_shared<ActionButton>(ActionButton::Kind::Primary, NSLocalizedString("common.photoDone"))),
      row_(std::make_shared<UIScrollView>()) {
    setBackgroundColor(Look::color(Palette::Text));
    counter_->setTextColor(UIColor::whiteColor());
    done_->setCompact();
    row_->setShowsHorizontalScrollIndicator(false);
    addSubview(counter_);
    addSubview(done_);
    addSubview(row_);
    updateTableView();
}

void ChosenPhotosPanel::layoutSubviews() {
    const CGFloat width = bounds().size.width;
    counter_->setFrame({10, 5, width - DoneWidth - 30, 31});
    done_->setFrame({width - DoneWidth - 9, 5, DoneWidth, 31});
    row_->setFrame({0, Height - Pitch, width, Pitch});
}

std::shared_ptr<UIView> ChosenPhotosPanel::makeThumbnail(const std::string& path) {
    const auto picture = std::make_shared<PictureFileView>(PictureFile::Fit::Cover);
    picture->setFrame({7, 6, 80, 80});
    picture->setPath(path);
    picture->layer()->setBorderColor(UIColor::whiteColor());
    picture->layer()->setBorderWidth(2);

    const auto button = std::make_shared<UIButton>(CGRect(-4, -4, 35, 35));
    button->setImage(UIImage::imageNamed("btn_close_preview.png"));
    button->addTarget(
        this, [this, path](UIControl&) { remove(path); }, UIControlEventTouchUpInside);

    const auto cell = std::make_shared<UIView>();
    cell->addSubview(picture);
    cell->addSubview(button);
    return cell;
}

void ChosenPhotosPanel::remove(const std::string& path) {
    const std::vector<std::string> all = photos_->paths();
    photos_->remove(int(std::ranges::find(all, path) - all.begin()));
    updateTableView();
}

void ChosenPhotosPanel::updateTableView() {
    counter_->setText(photos_->counterText());
    auto before = std::exchange(thumbnails_, {});
    row_->removeAllSubviews();
    CGFloat left = 0;
    for (const std::string& path : photos_->paths()) {
        const auto cell = thumbnails_[path] = before.contains(path) ? before[path] : makeThumbnail(path);
        cell->setFrame({left, 0, Pitch, Pitch});
        row_->addSubview(cell);
        left += Pitch;
    }
    changed_();
    row_->setContentSize({left + 4, Pitch});
    if (window()) row_->setContentOffset({std::max(0.0, left + 4 - row_->bounds().size.width), 0}, true);
}
