#pragma once

#include <QAudioInput>
#include <QCamera>
#include <QImageCapture>
#include <QMediaCaptureSession>
#include <QMediaRecorder>
#include <QTimer>
#include <QVideoSink>

#include "platform/media/machine/MachineMedia.h"

class QtCamera : public CameraDevice {
  public:
    QtCamera(const QCameraDevice& device, PictureReceiver onFrame);

    void start() override { camera_.start(); }
    void stop() override { camera_.stop(); }
    bool switchTorch(bool on) override;
    void takePicture(PictureReceiver done) override;
    bool startRecording(const std::string& path, int quality) override;
    void stopRecording(std::function<void(bool)> done) override;

  private:
    void answer(const QImage& picture);

    PictureReceiver picture_;
    QTimer late_;  // a camera that was unplugged neither takes the picture nor says so
    std::function<void(bool)> recorded_;
    QCamera camera_;
    QVideoSink frames_;
    QImageCapture stills_;
    QMediaRecorder recorder_;
    QAudioInput microphone_;
    QMediaCaptureSession session_;
};
