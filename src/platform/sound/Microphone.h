// The machine's microphone, or a tone that a test feeds. It listens as long as the object lives.
#pragma once

#include <cstdint>
#include <memory>
#include <optional>
#include <vector>

class Microphone {
  public:
    /// None when the device has none, or it can't be used.
    static std::unique_ptr<Microphone> open(int sampleRate, int channels);
    /// What microphones hear from now on, in hertz. None: the machine's own.
    static void feedTone(std::optional<double> frequency);

    virtual ~Microphone() = default;
    /// What it has heard since the last call, with the channels interleaved; nothing once it has failed.
    virtual std::optional<std::vector<int16_t>> read() = 0;
};
