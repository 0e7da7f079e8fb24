// What the module "kestsound" offers: its libraries would slow the client's start.
#pragma once

#include <cstdint>
#include <memory>
#include <span>
#include <string>

/// Writes AAC into an MP4 file.
class SoundEncoder {
  public:
    virtual ~SoundEncoder() = default;
    /// With the channels interleaved. False when they couldn't be written.
    virtual bool write(std::span<const int16_t> samples) = 0;
    /// The file can be played only after this.
    virtual bool finish() = 0;
};

class SoundCodec {
  public:
    /// None when the file can't be made.
    virtual std::unique_ptr<SoundEncoder> makeEncoder(const std::string& path, int sampleRate,
                                                      int channels) = 0;
    /// Seconds; negative for a file that holds no sound.
    virtual double durationOf(const std::string& path) = 0;

    /// Loads the module; null when it isn't installed.
    static SoundCodec* shared();

  protected:
    ~SoundCodec() = default;
};

extern "C" SoundCodec* kestSoundCodec();
