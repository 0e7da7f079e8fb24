#include "platform/media/Camera.h"

#include <QAudioDevice>
#include <QAudioInput>
#include <QBuffer>
#include <QCamera>
#include <QCameraDevice>
#include <QImageCapture>
#include <QMediaCaptureSession>
#include <QMediaDevices>
#include <QMediaFormat>
#include <QMediaRecorder>
#include <QUrl>
#include <QVideoFrame>
#include <QVideoSink>

#include "platform/device/NSFileManager.h"
#include "platform/graphics/QtGraphics.h"
#include "platform/loop/RunLoop.h"
#include "platform/media/QtMedia.h"
#include "platform/media/Torch.h"

namespace {

std::shared_ptr<UIImage> testPicture;
bool missing = false;

std::optional<QCameraDevice> findCamera(CameraPosition position) {
    prepareQtMedia();
    if (position == CameraPosition::Default) {
        const QCameraDevice device = QMediaDevices::defaultVideoInput();
        return device.isNull() ? std::nullopt : std::optional(device);
    }
    const auto wanted =
        position == CameraPosition::Front ? QCameraDevice::FrontFace : QCameraDevice::BackFace;
    for (const QCameraDevice& device : QMediaDevices::videoInputs())
        if (device.position() == wanted) return device;
    return std::nullopt;
}

class MachineCamera : public Camera {
  public:
    explicit MachineCamera(const QCameraDevice& device) : camera_(device) {
        session_.setCamera(&camera_);
        session_.setVideoSink(&frames_);
        session_.setImageCapture(&stills_);
        // A device reports on a thread of its own; naming a receiver brings the call to ours.
        QObject::connect(&frames_, &QVideoSink::videoFrameChanged, &frames_,
                         [this](const QVideoFrame& frame) {
                             if (const auto image = onFrame_ ? fromQt(frame.toImage()) : nullptr)
                                 onFrame_(image);
                         });
        QObject::connect(&stills_, &QImageCapture::imageCaptured, &stills_,
                         [this](int, const QImage& picture) {
                             QByteArray bytes;
                             QBuffer buffer(&bytes);
                             picture.save(&buffer, "JPEG", 95);
                             answer(NSData(bytes.toStdString()));
                         });
        QObject::connect(&stills_, &QImageCapture::errorOccurred, &stills_, [this] { answer({}); });
        QObject::connect(&recorder_, &QMediaRecorder::recorderStateChanged, &recorder_,
                         [this](QMediaRecorder::RecorderState state) {
                             if (state != QMediaRecorder::StoppedState) return;
                             if (const auto done = std::exchange(recorded_, nullptr))
                                 done(recorder_.error() == QMediaRecorder::NoError);
                         });
    }
    void start() override { camera_.start(); }
    void stop() override { camera_.stop(); }
    bool switchTorch(bool on) override {
        if (!camera_.isTorchModeSupported(QCamera::TorchOn)) return false;
        camera_.setTorchMode(on ? QCamera::TorchOn : QCamera::TorchOff);
        return on;
    }
    void takePicture(Picture done) override {
        picture_ = std::move(done);
        if (stills_.capture() < 0) answer({});
    }
    bool startRecording(const std::string& path, int quality) override {
        if (!QMediaDevices::audioInputs().isEmpty()) session_.setAudioInput(&microphone_);
        session_.setRecorder(&recorder_);
        QMediaFormat format(QMediaFormat::MPEG4);
        format.resolveForEncoding(QMediaFormat::RequiresVideo);
        recorder_.setMediaFormat(format);
        recorder_.setQuality(quality == 0   ? QMediaRecorder::HighQuality
                             : quality == 1 ? QMediaRecorder::NormalQuality
                                            : QMediaRecorder::LowQuality);
        recorder_.setOutputLocation(QUrl::fromLocalFile(QString::fromStdString(path)));
        recorder_.record();
        return recorder_.error() == QMediaRecorder::NoError;
    }
    void stopRecording(std::function<void(bool)> done) override {
        recorded_ = std::move(done);
        recorder_.stop();
    }

  private:
    void answer(const NSData& jpeg) {
        if (const auto done = std::exchange(picture_, nullptr)) done(jpeg);
    }
    QCamera camera_;
    QVideoSink frames_;
    QImageCapture stills_;
    QMediaRecorder recorder_;
    QAudioInput microphone_;
    QMediaCaptureSession session_;
    Picture picture_;
    std::function<void(bool)> recorded_;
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
        RunLoop::main().post(
            [done = std::move(done)] { done(testPicture ? testPicture->jpegData(1) : NSData()); });
    }
    bool startRecording(const std::string& path, int) override {
        return testPicture && NSFileManager::writeFile(path, testPicture->pngData().view());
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
    return !missing && (testPicture || findCamera(position));
}

std::shared_ptr<Camera> Camera::open(CameraPosition position) {
    if (missing) return nullptr;
    if (testPicture) return std::make_shared<TestCamera>();
    const auto device = findCamera(position);
    return device ? std::make_shared<MachineCamera>(*device) : nullptr;
}

void Camera::setTestPicture(const std::shared_ptr<UIImage>& picture) {
    testPicture = picture;
}
void Camera::setMissing(bool isMissing) {
    missing = isMissing;
}
