// What the benchmarks of photos share: a folder of them.
#pragma once

#include <random>

#include "PageBench.h"
#include "platform/device/NSFileManager.h"
#include "platform/graphics/UIImage.h"

/// One photo with some grain, under many names.
inline void fillWithPhotos(const std::string& folder, int count) {
    std::vector<uint32_t> pixels(500 * 375);
    std::ranges::generate(pixels, [random = std::mt19937()]() mutable { return 0xFF000000 | random(); });
    const auto photo = UIImage::imageWithPixels(pixels.data(), 500, 375)->imageByScalingToSize({4000, 3000});
    NSFileManager::writeFile(folder + "/0.jpg", photo->jpegData(0.8).view());
    for (int i = 1; i < count; ++i)
        NSFileManager::linkItem(folder + "/0.jpg", folder + "/" + std::to_string(i) + ".jpg");
}
