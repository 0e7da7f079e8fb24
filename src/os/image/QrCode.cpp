#include "os/image/QrCode.h"

#include <qrencode.h>

#include <vector>

#include "platform/graphics/UIImage.h"

namespace {
constexpr int Margin = 3;          // modules
constexpr int LongestSide = 4096;  // pixels
constexpr uint32_t Black = 0xFF000000, White = 0xFFFFFFFF;
}  // namespace

std::shared_ptr<UIImage> makeQrImage(const std::string& text, int side) {
    if (text.empty() || side < 1 || side > LongestSide) return nullptr;
    const auto* bytes = reinterpret_cast<const unsigned char*>(text.data());
    const std::unique_ptr<QRcode, decltype(&QRcode_free)> code(
        QRcode_encodeData(static_cast<int>(text.size()), bytes, 0, QR_ECLEVEL_L), QRcode_free);
    if (!code) return nullptr;

    const int modules = code->width;
    // Of a pixel's middle; -1 in the margin.
    const auto moduleAt = [&](int pixel) {
        const int module = (2 * pixel + 1) * (modules + 2 * Margin) / (2 * side) - Margin;
        return module >= 0 && module < modules ? module : -1;
    };
    std::vector<uint32_t> pixels(size_t(side) * side, White);
    for (int y = 0; y < side; ++y) {
        const int row = moduleAt(y);
        for (int x = 0; row >= 0 && x < side; ++x) {
            const int column = moduleAt(x);
            if (column >= 0 && code->data[row * modules + column] & 1) pixels[size_t(y) * side + x] = Black;
        }
    }
    return UIImage::imageWithPixels(pixels.data(), side, side);
}
