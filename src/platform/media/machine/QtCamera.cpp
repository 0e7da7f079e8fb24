#include "platform/media/machine/QtCamera.h"

#include <QAudioDevice>
#include <QImage>
#include <QMediaDevices>
#include <QMediaFormat>
#include <QUrl>
#include <QVideoFrame>
#include <chrono>
#include <utility>

QtCamera::QtCamera(const QCameraDevice& device, PictureReceiver onFrame) : camera_(device) {
    session_.setCamera(&camera_);
    session_.setVideoSink(&frames_);
    session_.setImageCapture(&stills_);
    // A device reports on a thread of its own; naming a receiver brings the call to ours.
    QObject::connect(&frames_, &QVideoSink::videoFrameChanged, &frames_,
                     [onFrame = std::move(onFrame)](const QVideoFrame& frame) { onFrame(frame.toImage()); });
    QObject::connect(&stills_, &QImageCapture::imageCaptured, &stills_,
                     [this](int, const QImage& picture) { answer(picture); });
    QObject::connect(&stills_, &QImageCapture::errorOccurred, &stills_, [this] { answer({}); });
    late_.setSingleShot(true);
    late_.callOnTimeout([this] { answer({}); });
    QObject::connect(&recorder_, &QMediaRecorder::recorderStateChanged, &recorder_,
                     [this](QMediaRecorder::RecorderState state) {
                         if (state != QMediaRecorder::StoppedState) return;
                         if (const auto done = std::exchange(recorded_, nullptr))
                             done(recorder_.error() == QMediaRecorder::NoError);
                     });
}

bool QtCamera::switchTorch(bool on) {
    if (!camera_.isTorchModeSupported(QCamera::TorchOn)) return false;
    camera_.setTorchMode(on ? QCamera::TorchOn : QCamera::TorchOff);
    return on;
}

void QtCamera::takePicture(PictureReceiver done) {
    picture_ = std::move(done);
    late_.start(std::chrono::seconds(5));
    if (stills_.capture() < 0) answer({});
}

bool QtCamera::startRecording(const std::string& path, int quality) {
    if (!QMediaDevices::audioInputs().isEmpty()) session_.setAudioInput(&microphone_);
    session_.setRecorder(&recorder_);
    QMediaFormat format(QMediaFormat::MPEG4);
    format.setVideoCodec(QMediaFormat::VideoCodec::H264);  // which others can play
    format.resolveForEncoding(QMediaFormat::RequiresVideo);
    recorder_.setMediaFormat(format);
    recorder_.setQuality(quality == 0   ? QMediaRecorder::HighQuality
                         : quality == 1 ? QMediaRecorder::NormalQuality
                                        : QMediaRecorder::LowQuality);
    recorder_.setOutputLocation(QUrl::fromLocalFile(QString::fromStdString(path)));
    recorder_.record();
    return recorder_.error() == QMediaRecorder::NoError;
}

void QtCamera::stopRecording(std::function<void(bool)> done) {
    // A full disk or a camera that was unplugged has ended it, and nothing more will be told.
    if (recorder_.recorderState() == QMediaRecorder::StoppedState)
        return done(recorder_.error() == QMediaRecorder::NoError);
    recorded_ = std::move(done);
    recorder_.stop();
}

void QtCamera::answer(const QImage& picture) {
    if (const auto done = std::exchange(picture_, nullptr)) done(picture);
}
