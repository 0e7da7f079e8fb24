// Only for sources that open sounds and films.
#pragma once

extern "C" {
#include <libavutil/mem.h>
}

#include <algorithm>
#include <filesystem>
#include <string>

/// While it lasts, and a file is opened, the library may take no more memory at once than the frames of so
/// long a file need: a small one may claim to have millions in each of a hundred tracks.
class LibavMemory {
  public:
    explicit LibavMemory(const std::string& path) {
        constexpr uintmax_t Picture = 16 << 20, Frame = 24;  // bytes, the latter of the list of all frames
        std::error_code isElsewhere;
        const uintmax_t length = std::min(std::filesystem::file_size(path, isElsewhere), Most);
        av_max_alloc(std::min(Picture + length * Frame, Most));
    }
    ~LibavMemory() { av_max_alloc(Most); }

  private:
    static constexpr uintmax_t Most = 128 << 20;
};
