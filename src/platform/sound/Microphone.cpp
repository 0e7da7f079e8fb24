#include "platform/sound/Microphone.h"

#include <cmath>
#include <numbers>

#include "platform/device/Headless.h"
#include "platform/media/machine/MachineMedia.h"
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

}  // namespace

void Microphone::feedTone(std::optional<double> frequency) {
    fedFrequency = frequency;
}

std::unique_ptr<Microphone> Microphone::open(int sampleRate, int channels) {
    if (fedFrequency) return std::make_unique<FedTone>(*fedFrequency, sampleRate, channels);
    MachineMedia* const media = isHeadless() ? nullptr : MachineMedia::shared();
    return media ? media->openMicrophone(sampleRate, channels) : nullptr;
}
