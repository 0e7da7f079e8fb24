#include "platform/media/Camera.h"

#include <QBuffer>

#include "platform/device/NSBundle.h"
#include "platform/device/NSFileManager.h"
#include "platform/dialogs/UIAlertView.h"
#include "platform/graphics/QtGraphics.h"
#include "platform/loop/RunLoop.h"
#include "platform/media/Torch.h"
#include "platform/media/machine/MachineMedia.h"

namespace {

std::shared_ptr<UIImage> testPicture;
bool missing = false;

constexpr double LongestStart = 5;  // seconds until a camera sees something

/// Answers on the loop's next turn: who hears may let the camera go, which is in the middle of telling us.
/// One that another program uses opens, but sees nothing.
class MachineCamera : public Camera {
  public:
    bool open(MachineMedia& media, CameraPosition position) {
        device_ = media.openCamera(position, [this](const QImage& frame) {
            sees_ = true;
            if (const auto image = onFrame_ ? fromQt(frame) : nullptr) onFrame_(image);
        });
        return device_ != nullptr;
    }
    void start() override {
        device_->start();
        RunLoop::main().cancel(check_);
        check_ = RunLoop::main().callAfter(LongestStart, this, [this] {
            if (sees_) return;
            std::make_shared<UIAlertView>(NSLocalizedString("common.tip"), NSLocalizedString("config.camera"),
                                          nullptr, NSLocalizedString("common.ok"))
                ->show();
        });
    }
    void stop() override {
        RunLoop::main().cancel(check_);
        device_->stop();
    }
    bool switchTorch(bool on) override { return device_->switchTorch(on); }
    void takePicture(Picture done) override {
        if (!sees_) return void(RunLoop::main().callAfter(0, this, [done] { done({}); }));
        device_->takePicture([this, done = std::move(done)](const QImage& picture) {
            QByteArray bytes;
            QBuffer buffer(&bytes);
            const NSData jpeg = picture.save(&buffer, "JPEG", 95) ? NSData(bytes.toStdString()) : NSData();
            RunLoop::main().callAfter(0, this, [done, jpeg] { done(jpeg); });
        });
    }
    bool startRecording(const std::string& path, int quality) override {
        return sees_ && device_->startRecording(path, quality);
    }
    void stopRecording(std::function<void(bool)> done) override {
        device_->stopRecording([this, done = std::move(done)](bool written) {
            RunLoop::main().callAfter(0, this, [done, written] { done(written); });
        });
    }

  private:
    std::unique_ptr<CameraDevice> device_;
    RunLoop::CallId check_ = 0;
    bool sees_ = false;
};

/// Sees the picture that the test holds before it. Its movies are files that hold that picture.
class TestCamera : public Camera {
  public:
    void start() override {
        stop();
        RunLoop::main().callAfter(0, this, [this] { look(nullptr); });
    }
    void stop() override { RunLoop::main().cancelCallsFor(this); }
    bool switchTorch(bool on) override {
        Torch::setOn(on);
        return Torch::isOn();
    }
    void takePicture(Picture done) override {
        RunLoop::main().post([self = WeakRef<TestCamera>(this), done = std::move(done)] {
            if (self) done(testPicture ? testPicture->jpegData(1) : NSData());
        });
    }
    bool startRecording(const std::string& path, int) override {
        // A movie of one frame. The player garbles the three bytes a pixel of an opaque PNG.
        return testPicture && NSFileManager::writeFile(path, testPicture->jpegData(1).view());
    }
    void stopRecording(std::function<void(bool)> done) override {
        RunLoop::main().post([done = std::move(done)] { done(true); });
    }

  private:
    void look(const std::shared_ptr<UIImage>& before) {
        RunLoop::main().callAfter(0.1, this, [this, seen = testPicture] { look(seen); });
        if (onFrame_ && testPicture && testPicture != before) onFrame_(testPicture);
    }
};

}  // namespace

bool Camera::isAvailable(CameraPosition position) {
    if (missing || testPicture) return !missing;
    MachineMedia* const media = MachineMedia::shared();
    return media && media->hasCamera(position);
}

std::shared_ptr<Camera> Camera::open(CameraPosition position) {
    if (missing) return nullptr;
    if (testPicture) return std::make_shared<TestCamera>();
    MachineMedia* const media = MachineMedia::shared();
    const auto camera = std::make_shared<MachineCamera>();
    return media && camera->open(*media, position) ? camera : nullptr;
}

void Camera::setTestPicture(const std::shared_ptr<UIImage>& picture) {
    testPicture = picture;
}
void Camera::setMissing(bool isMissing) {
    missing = isMissing;
}
