#include "platform/media/CameraImageHelper.h"

#include "platform/controls/UIImageView.h"
#include "platform/graphics/QtGraphics.h"
#include "platform/loop/RunLoop.h"

namespace {
/// Clockwise, for each UIImageOrientation.
constexpr int Degrees[] = {0, 180, 270, 90};
}  // namespace

CameraImageHelper::CameraImageHelper() : preview_(std::make_shared<UIImageView>()) {
    preview_->setContentMode(UIViewContentMode::ScaleAspectFill);
    preview_->setClipsToBounds(true);
    preview_->setAutoresizingMask(UIViewAutoresizingFlexibleWidth | UIViewAutoresizingFlexibleHeight);
    use(Camera::open());
}

CameraImageHelper::~CameraImageHelper() {
    use(nullptr);
    preview_->removeFromSuperview();
}

void CameraImageHelper::use(const std::shared_ptr<Camera>& camera) {
    if (camera_) {
        camera_->setOnFrame(nullptr);
        camera_->stop();
    }
    camera_ = camera;
    if (!camera_) return;
    camera_->setOnFrame([this](const std::shared_ptr<UIImage>& frame) { preview_->setImage(frame); });
    if (isRunning_) camera_->start();
}

void CameraImageHelper::embedPreviewInView(UIView& view) {
    preview_->setFrame(view.bounds());
    view.insertSubview(preview_, 0);
}

void CameraImageHelper::changePreviewOrientation(UIInterfaceOrientation orientation) {
    // The live pictures need no turn: a Camera delivers them upright.
    constexpr UIImageOrientation upright[] = {UIImageOrientationRight, UIImageOrientationLeft,
                                              UIImageOrientationUp, UIImageOrientationDown};
    const int index = orientation - UIInterfaceOrientationPortrait;
    if (preview_->superview() && index >= 0 && index < 4) orientation_ = upright[index];
}

void CameraImageHelper::useFrontCamera() {
    if (!isUseFront_) switchCamera();
}

void CameraImageHelper::switchCamera() {
    if (!camera_) return;
    std::shared_ptr<Camera> other = Camera::open(isUseFront_ ? CameraPosition::Back : CameraPosition::Front);
    if (!other && isUseFront_) other = Camera::open();  // one that doesn't say where it looks
    if (!other) return;
    isUseFront_ = !isUseFront_;
    use(other);
}

void CameraImageHelper::startRunning() {
    if (!std::exchange(isRunning_, true) && camera_) camera_->start();
}

void CameraImageHelper::stopRunning() {
    if (std::exchange(isRunning_, false) && camera_) camera_->stop();
}

void CameraImageHelper::CaptureStillImageWithUIImageOrientation(UIImageOrientation orientation) {
    if (!camera_ || !isRunning_) {
        RunLoop::main().callAfter(0, this, [this] { giveImg2Delegate(nullptr); });
        return;
    }
    const int degrees = Degrees[orientation & 3] - Degrees[orientation_];
    camera_->takePicture([self = WeakRef<CameraImageHelper>(this), degrees](const NSData& jpeg) {
        if (!self) return;
        std::shared_ptr<UIImage> image = UIImage::imageWithData(jpeg);
        if (image && degrees) image = fromQt(toQt(*image).transformed(QTransform().rotate(degrees)));
        self->giveImg2Delegate(image);
    });
}

void CameraImageHelper::giveImg2Delegate(const std::shared_ptr<UIImage>& image) {
    if (image) image_ = image;
    if (delegate_) delegate_->didFinishedCapture(image);
}
