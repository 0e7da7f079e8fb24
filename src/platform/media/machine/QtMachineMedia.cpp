#include <QAudioDevice>
#include <QAudioOutput>
#include <QAudioSource>
#include <QCameraDevice>
#include <QCoreApplication>
#include <QFile>
#include <QMediaDevices>
#include <QMediaPlayer>
#include <QPointer>

#include "platform/media/Camera.h"
#include "platform/media/machine/QtCamera.h"
#include "platform/media/machine/QtPlayback.h"
#include "platform/sound/Microphone.h"

namespace {

class QtMicrophone : public Microphone {
  public:
    QtMicrophone(const QAudioDevice& device, const QAudioFormat& format) : source_(device, format) {
        stream_ = source_.start();
        if (stream_)
            QObject::connect(stream_, &QIODevice::readyRead, &source_,
                             [this] { heard_ += stream_->readAll(); });
    }
    bool works() const { return stream_ && source_.state() != QAudio::StoppedState; }
    std::optional<std::vector<int16_t>> read() override {
        if (!works()) return std::nullopt;
        const auto* first = reinterpret_cast<const int16_t*>(heard_.constData());
        std::vector<int16_t> samples(first, first + heard_.size() / sizeof(int16_t));
        heard_.remove(0, qsizetype(samples.size() * sizeof(int16_t)));
        return samples;
    }

  private:
    QByteArray heard_;
    QAudioSource source_;
    QIODevice* stream_ = nullptr;
};

QCameraDevice findCamera(CameraPosition position) {
    if (position == CameraPosition::Default) return QMediaDevices::defaultVideoInput();
    const auto wanted =
        position == CameraPosition::Front ? QCameraDevice::FrontFace : QCameraDevice::BackFace;
    for (const QCameraDevice& device : QMediaDevices::videoInputs())
        if (device.position() == wanted) return device;
    return {};
}

class QtMachineMedia : public MachineMedia {
  public:
    bool hasSpeaker() override { return canBeHeard(); }

    std::unique_ptr<Playback> openPlayback(const QUrl& source, Playback::Options options) override {
        return std::make_unique<QtPlayback>(source, std::move(options));
    }

    void playOnce(const QUrl& source) override {
        if (!hasSpeaker()) return;
        auto* player = new QMediaPlayer(QCoreApplication::instance());
        player->setAudioOutput(new QAudioOutput(player));
        QObject::connect(player, &QMediaPlayer::errorOccurred, player, &QObject::deleteLater);
        QObject::connect(player, &QMediaPlayer::mediaStatusChanged, player,
                         [player](QMediaPlayer::MediaStatus status) {
                             if (status == QMediaPlayer::EndOfMedia) player->deleteLater();
                         });
        openSource(*player, source, *new QFile(player));
        player->play();
    }

    std::unique_ptr<Microphone> openMicrophone(int sampleRate, int channels) override {
        const QAudioDevice device = QMediaDevices::defaultAudioInput();
        if (device.isNull()) return nullptr;
        QAudioFormat format;
        format.setSampleRate(sampleRate);
        format.setChannelCount(channels);
        format.setSampleFormat(QAudioFormat::Int16);
        auto microphone = std::make_unique<QtMicrophone>(device, format);
        return microphone->works() ? std::move(microphone) : nullptr;
    }

    bool hasCamera(CameraPosition position) override { return !findCamera(position).isNull(); }

    std::unique_ptr<CameraDevice> openCamera(CameraPosition position, PictureReceiver onFrame) override {
        const QCameraDevice device = findCamera(position);
        return device.isNull() ? nullptr : std::make_unique<QtCamera>(device, std::move(onFrame));
    }

    bool switchTorch(bool on) override {
        delete lit_.data();
        if (!on) return false;
        auto camera = std::make_unique<QCamera>(QCoreApplication::instance());
        if (!camera->isTorchModeSupported(QCamera::TorchOn)) return false;
        camera->setTorchMode(QCamera::TorchOn);
        camera->start();
        lit_ = camera.release();
        return true;
    }

  private:
    QPointer<QCamera> lit_;  // the light burns as long as its camera runs
};

}  // namespace

MachineMedia* kestMachineMedia() {
    // This backend brings its own decoders; the other one needs plug-ins that may be missing.
    if (!qEnvironmentVariableIsSet("QT_MEDIA_BACKEND")) qputenv("QT_MEDIA_BACKEND", QByteArray("ffmpeg"));
    static QtMachineMedia media;
    return &media;
}
