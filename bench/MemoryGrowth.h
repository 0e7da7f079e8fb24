// How far the memory of this process rises, at its highest, above what it holds now.
#pragma once

#include <malloc.h>

#include <fstream>
#include <stdexcept>
#include <string>

class MemoryGrowth {
  public:
    /// What the preparation has freed, and the peak that it has set, would both hide the growth.
    MemoryGrowth() {
        malloc_trim(0);
        if (!(std::ofstream("/proc/self/clear_refs") << "5" << std::flush))
            throw std::runtime_error("The peak of the memory can't be reset.");
        before_ = peak();
    }

    double megabytes() const { return peak() - before_; }

  private:
    static double peak() {
        std::ifstream status("/proc/self/status");
        for (std::string word; status >> word && word != "VmHWM:";) {
        }
        double kilobytes = 0;
        status >> kilobytes;
        return kilobytes / 1024;
    }

    double before_ = 0;
};
