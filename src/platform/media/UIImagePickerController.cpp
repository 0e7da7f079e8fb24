#include "platform/media/UIImagePickerController.h"

#include <algorithm>

#include "platform/controls/ControlColors.h"
#include "platform/controls/UILabel.h"
#include "platform/device/NSBundle.h"
#include "platform/dialogs/Toast.h"
#include "platform/graphics/UIImage.h"
#include "platform/media/Camera.h"
#include "platform/media/CameraPanel.h"
#include "platform/media/PhotoAlbum.h"
#include "platform/media/PhotoGrid.h"
#include "platform/screens/UINavigationBar.h"

namespace {

/// A title bar, the photos, and perhaps a strip below them.
class AlbumPanel : public UIView {
  public:
    using UIView::UIView;
    std::shared_ptr<UIView> bar, photos, footer;

    void layoutSubviews() override {
        // From system version 7 on a screen reaches under the status bar.
        const CGFloat statusBar = UIApplication::sharedApplication().isStatusBarHidden() ? 0 : 20;
        const CGFloat top = std::max(0.0, statusBar - convertPointToView({}, nullptr).y);
        const CGSize size = bounds().size;
        const CGFloat foot = footer ? footer->frame().size.height : 0;
        bar->setFrame({0, top, size.width, UINavigationBar::Height});
        photos->setFrame({0, bar->frame().bottom(), size.width, size.height - bar->frame().bottom() - foot});
        if (footer) footer->setFrame({0, size.height - foot, size.width, foot});
    }
};

std::shared_ptr<UIView> emptyAlbumNote() {
    const auto note = std::make_shared<UILabel>();
    note->setText(NSLocalizedString("media.nophotos"));
    note->setTextColor(ControlColors::caption());
    note->setTextAlignment(UITextAlignmentCenter);
    note->setNumberOfLines(0);
    return note;
}

}  // namespace

bool UIImagePickerController::isSourceTypeAvailable(UIImagePickerControllerSourceType source) {
    return source != UIImagePickerControllerSourceTypeCamera || Camera::isAvailable();
}

UIImagePickerController::UIImagePickerController() = default;
UIImagePickerController::~UIImagePickerController() = default;

void UIImagePickerController::viewDidLoad() {
    const std::shared_ptr<UIView> panel =
        source_ == UIImagePickerControllerSourceTypeCamera ? makeCameraPanel() : makeAlbumPanel();
    view()->setBackgroundColor(UIColor::blackColor());
    if (!panel) return;
    panel->setAutoresizingMask(UIViewAutoresizingFlexibleWidth | UIViewAutoresizingFlexibleHeight);
    view()->addSubview(panel);
}

std::shared_ptr<UIView> UIImagePickerController::makeCameraPanel() {
    const auto camera = Camera::open();
    if (!camera) return nullptr;
    const bool films = std::ranges::find(mediaTypes_, kUTTypeImage) == mediaTypes_.end();
    camera_ = std::make_shared<CameraPanel>(view()->bounds(), camera, films, quality_);
    if (!moviesFolder_.empty()) camera_->moviesFolder = moviesFolder_;
    camera_->setOnEnd([this](const NSData& jpeg, const std::string& movie) {
        if (!movie.empty()) return end(PickedMedia{nullptr, movie});
        const auto image = jpeg ? UIImage::imageWithData(jpeg) : nullptr;
        end(image ? std::optional(PickedMedia{image, {}}) : std::nullopt);
    });
    return camera_;
}

std::shared_ptr<UIView> UIImagePickerController::makeAlbumPanel() {
    const auto bar = std::make_shared<UINavigationBar>();
    bar->setTag(UINavigationBar::PictureTag);
    bar->topItem()->setTitle(NSLocalizedString("media.album"));
    bar->topItem()->setLeftBarButtonItem(std::make_shared<UIBarButtonItem>(
        NSLocalizedString("media.cancel"), this, [this] { end(std::nullopt); }));

    const auto panel = std::make_shared<AlbumPanel>(view()->bounds());
    panel->setBackgroundColor(UIColor::whiteColor());
    if (std::vector<std::string> paths = PhotoAlbum::photos(); paths.empty()) {
        panel->addSubview(panel->photos = emptyAlbumNote());
    } else {
        const auto tapped = [this](const std::string& path) {
            if (!isBeingDismissed()) photoTapped(path);
        };
        photos_ = std::make_shared<PhotoGrid>(std::move(paths), tapped,
                                              [this](const std::string& path) { return isChosen(path); });
        panel->addSubview(panel->photos = photos_);
    }
    panel->addSubview(panel->bar = bar);
    if ((panel->footer = makeAlbumFooter())) panel->addSubview(panel->footer);
    panel->setNeedsLayout();
    return panel;
}

void UIImagePickerController::photoTapped(const std::string& path) {
    const auto image = UIImage::imageWithContentsOfFile(path);
    if (!image) return tellUnreadable();
    end(PickedMedia{image, path});
}

void UIImagePickerController::updateMarks() {
    if (photos_) photos_->updateMarks();
}

void UIImagePickerController::tellUnreadable() {
    Toast::showInView(NSLocalizedString("media.unreadable"), view());
}

void UIImagePickerController::viewDidAppear(bool animated) {
    UIViewController::viewDidAppear(animated);
    if (camera_) return camera_->start();
    if (source_ == UIImagePickerControllerSourceTypeCamera) return end(std::nullopt);
    view()->subviewAt(0)->setNeedsLayout();  // only now it knows where it stands
}

void UIImagePickerController::viewWillDisappear(bool animated) {
    UIViewController::viewWillDisappear(animated);
    if (camera_) camera_->stop();
}

void UIImagePickerController::end(const std::optional<PickedMedia>& media) {
    const auto self = shared_from_this();
    if (const auto finished = std::exchange(finished_, nullptr)) finished(media);
}
