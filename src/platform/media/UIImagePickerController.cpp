#include "platform/media/UIImagePickerController.h"

#include <QFileDialog>
#include <QMimeDatabase>
#include <QStandardPaths>
#include <algorithm>

#include "platform/device/NSBundle.h"
#include "platform/graphics/UIImage.h"
#include "platform/loop/QtLoopHost.h"
#include "platform/media/Camera.h"
#include "platform/media/CameraPanel.h"

namespace {

std::function<std::optional<std::string>()> chooser;

/// Where the machine keeps the user's pictures.
QString picturesFolder() {
    const QString folder = QStandardPaths::writableLocation(QStandardPaths::PicturesLocation);
    return folder.isEmpty() ? QStandardPaths::writableLocation(QStandardPaths::HomeLocation) : folder;
}

std::string typeOf(const std::string& path) {
    const QString name = QMimeDatabase().mimeTypeForFile(QString::fromStdString(path)).name();
    return name.startsWith("image/") ? kUTTypeImage : name.startsWith("video/") ? kUTTypeMovie : "";
}

}  // namespace

bool UIImagePickerController::isSourceTypeAvailable(UIImagePickerControllerSourceType source) {
    return source != UIImagePickerControllerSourceTypeCamera || Camera::isAvailable();
}

std::vector<std::string> UIImagePickerController::availableMediaTypesForSourceType(
    UIImagePickerControllerSourceType source) {
    return isSourceTypeAvailable(source) ? std::vector<std::string>{kUTTypeImage, kUTTypeMovie}
                                         : std::vector<std::string>();
}

UIImagePickerController::UIImagePickerController() = default;
UIImagePickerController::~UIImagePickerController() = default;

void UIImagePickerController::setChooser(std::function<std::optional<std::string>()> choose) {
    chooser = std::move(choose);
}

void UIImagePickerController::viewDidLoad() {
    UIViewController::viewDidLoad();
    view()->setBackgroundColor(UIColor::blackColor());
    const auto camera = source_ == UIImagePickerControllerSourceTypeCamera ? Camera::open() : nullptr;
    if (!camera) return;
    const bool films = std::find(mediaTypes_.begin(), mediaTypes_.end(), kUTTypeImage) == mediaTypes_.end();
    camera_ = std::make_shared<CameraPanel>(view()->bounds(), camera, films, quality_);
    camera_->setAutoresizingMask(UIViewAutoresizingFlexibleWidth | UIViewAutoresizingFlexibleHeight);
    camera_->setOnEnd([this](const NSData& jpeg, const std::string& movie) {
        if (!movie.empty()) return end(PickedMedia{kUTTypeMovie, nullptr, movie});
        const auto image = jpeg ? UIImage::imageWithData(jpeg) : nullptr;
        end(image ? std::optional(PickedMedia{kUTTypeImage, image, {}}) : std::nullopt);
    });
    view()->addSubview(camera_);
}

void UIImagePickerController::viewDidAppear(bool animated) {
    UIViewController::viewDidAppear(animated);
    if (camera_) return camera_->start();
    if (source_ == UIImagePickerControllerSourceTypeCamera) return end(std::nullopt);
    // On the next turn: the dialog runs its own loop, and the screen's appearance is to be over by then.
    RunLoop::main().callAfter(0, this, [this] { choose(); });
}

void UIImagePickerController::viewWillDisappear(bool animated) {
    UIViewController::viewWillDisappear(animated);
    if (camera_) camera_->stop();
}

void UIImagePickerController::choose() {
    const auto self = shared_from_this();
    const bool images = std::count(mediaTypes_.begin(), mediaTypes_.end(), kUTTypeImage);
    const bool movies = std::count(mediaTypes_.begin(), mediaTypes_.end(), kUTTypeMovie);
    std::string path;
    if (chooser) {
        path = chooser().value_or("");
    } else {
        QtLoopHost::install();
        QFileDialog dialog(nullptr, QString::fromStdString(NSLocalizedString("media.choose")),
                           picturesFolder());
        QStringList types;
        if (images)
            types << "image/jpeg"
                  << "image/png"
                  << "image/gif";
        if (movies)
            types << "video/mp4"
                  << "video/quicktime"
                  << "video/x-matroska";
        dialog.setMimeTypeFilters(types);
        dialog.setFileMode(QFileDialog::ExistingFile);
        if (dialog.exec()) path = dialog.selectedFiles().value(0).toStdString();
    }
    const std::string type = path.empty() ? "" : typeOf(path);
    if (type == kUTTypeMovie && movies) return end(PickedMedia{type, nullptr, path});
    const auto image = type == kUTTypeImage && images ? UIImage::imageWithContentsOfFile(path) : nullptr;
    end(image ? std::optional(PickedMedia{type, image, path}) : std::nullopt);
}

void UIImagePickerController::end(const std::optional<PickedMedia>& media) {
    const auto self = shared_from_this();
    if (const auto finished = std::exchange(finished_, nullptr)) finished(media);
}
