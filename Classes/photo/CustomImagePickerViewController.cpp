#include "Classes/photo/CustomImagePickerViewController.h"

#include <numbers>

#include "Classes/common/ActionButton.h"
#include "Classes/photo/CameraControls.h"
#include "Classes/photo/PhotoNotice.h"
#include "html/view/capture/CapturedFiles.h"
#include "html/view/capture/photos/PhotoCollection.h"
#include "platform/controls/UIButton.h"
#include "platform/loop/RunLoop.h"

namespace {
constexpr double LongestCapture = 5;  // seconds; a camera that doesn't answer holds nobody
}

void CustomImagePickerViewController::viewDidLoad() {
    hiddenNavigationBar();
    controls_ = makeBody<CameraControls>();
    const auto onTap = [this](UIControl& control, std::function<void()> action) {
        control.addTarget(
            this, [action](UIControl&) { action(); }, UIControlEventTouchUpInside);
    };
    onTap(*controls_->shutter, [this] { takeCamera(); });
    onTap(*controls_->lastPhoto, [this] { previewImage(); });
    onTap(*controls_->switchButton, [this] {
        if (!isCapturing_) camera_->switchCamera();  // the picture would go with its camera
    });
    controls_->done->onTap(this, [this] { doConfirm(); });
    controls_->switchButton->setHidden(!::Camera::isAvailable(CameraPosition::Front));

    camera_ = std::make_unique<CameraImageHelper>();
    camera_->setDelegate(this);
    if (request.prefersFrontCamera) camera_->useFrontCamera();
    camera_->embedPreviewInView(*controls_->preview);
}

void CustomImagePickerViewController::viewWillAppear(bool) {
    camera_->changePreviewOrientation(UIApplication::sharedApplication().statusBarOrientation());
    camera_->startRunning();
    showPhotos();
}

void CustomImagePickerViewController::viewWillDisappear(bool) {
    camera_->stopRunning();
}

void CustomImagePickerViewController::willRotateToInterfaceOrientation(UIInterfaceOrientation to, double) {
    camera_->changePreviewOrientation(to);
}

void CustomImagePickerViewController::rotateCameraView() {
    constexpr double halfTurns[] = {0, 1, 0.5, -0.5};  // in the order of UIInterfaceOrientation
    const int held =
        UIApplication::sharedApplication().statusBarOrientation() - UIInterfaceOrientationPortrait;
    const auto turn = CGAffineTransform::rotation(halfTurns[held] * std::numbers::pi);
    controls_->shutter->setTransform(turn);
    controls_->lastPhoto->setTransform(turn);
    controls_->done->setTransform(turn);
}

void CustomImagePickerViewController::showPhotos() {
    controls_->show(photos().counterText(), photos().pics.empty() ? "" : photos().pics.back().fullPath);
    controls_->shutter->setEnabled(!isCapturing_ && !photos().isFull());
    controls_->shutter->setAlpha(photos().isFull() ? 0.4 : 1);
}

void CustomImagePickerViewController::takeCamera() {
    if (isCapturing_ || photos().isFull()) return;
    isCapturing_ = true;
    showPhotos();
    camera_->CaptureStillImage();
}

void CustomImagePickerViewController::didFinishedCapture(const std::shared_ptr<UIImage>& image) {
    isCapturing_ = false;
    if (!request.closed) return;
    if (image) {
        photos().add(image);
    } else {
        CapturedFiles::tellNotSaved();
    }
    showPhotos();
    if (isDone_) doConfirm();
}

void CustomImagePickerViewController::previewImage() {
    if (photos().getCurrentImageCount() == 0) return showPhotoNotice("common.nophoto", view());
    PhotoScreen::open(Kind::Viewer, {.photos = request.photos}, nullptr);  // it goes with this screen
}

void CustomImagePickerViewController::doConfirm() {
    if (isCapturing_) {  // that photo comes along
        if (!std::exchange(isDone_, true))
            RunLoop::main().callAfter(LongestCapture, this, [this] { didFinishedCapture(nullptr); });
        return;
    }
    const auto kept = shared_from_this();
    close();
    tellClosed(true);
}
