#include "platform/sound/Microphone.h"

#include <QAudioDevice>
#include <QAudioSource>
#include <QMediaDevices>
#include <numbers>

#include "platform/media/QtMedia.h"
#include "platform/sound/Stopwatch.h"

namespace {

std::optional<double> fedFrequency;

class FedTone : public Microphone {
  public:
    FedTone(double frequency, int sampleRate, int channels)
        : step_(2 * std::numbers::pi * frequency / sampleRate), sampleRate_(sampleRate), channels_(channels) {
        open_.run();
    }
    std::optional<std::vector<int16_t>> read() override {
        std::vector<int16_t> samples;
        for (const int64_t due = std::llround(open_.seconds() * sampleRate_); made_ < due; ++made_)
            samples.insert(samples.end(), channels_, int16_t(Loudness * std::sin(step_ * double(made_))));
        return samples;
    }

  private:
    static constexpr double Loudness = 12000;
    double step_;
    int sampleRate_, channels_;
    Stopwatch open_;
    int64_t made_ = 0;
};

class MachineMicrophone : public Microphone {
  public:
    MachineMicrophone(const QAudioDevice& device, const QAudioFormat& format) : source_(device, format) {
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

}  // namespace

void Microphone::feedTone(std::optional<double> frequency) {
    fedFrequency = frequency;
}

std::unique_ptr<Microphone> Microphone::open(int sampleRate, int channels) {
    if (fedFrequency) return std::make_unique<FedTone>(*fedFrequency, sampleRate, channels);
    if (isHeadless()) return nullptr;
    prepareQtMedia();
    const QAudioDevice device = QMediaDevices::defaultAudioInput();
    if (device.isNull()) return nullptr;
    QAudioFormat format;
    format.setSampleRate(sampleRate);
    format.setChannelCount(channels);
    format.setSampleFormat(QAudioFormat::Int16);
    auto microphone = std::make_unique<MachineMicrophone>(device, format);
    return microphone->works() ? std::move(microphone) : nullptr;
}
