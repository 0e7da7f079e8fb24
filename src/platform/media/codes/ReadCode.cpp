#include "platform/media/codes/ReadCode.h"

#include <zbar.h>

#include <algorithm>
#include <cmath>

// After zbar: ZXing has macros with the names of its classes.
#define ZX_USE_UTF8
#include <ZXing/ReadBarcode.h>

namespace {

void enableKinds(zbar::ImageScanner& scanner, CodeReader::Kinds kinds) {
    using namespace zbar;
    if (kinds == CodeReader::Kinds::Library) {
        scanner.set_config(ZBAR_I25, ZBAR_CFG_ENABLE, 0);
        return;
    }
    scanner.set_config(ZBAR_NONE, ZBAR_CFG_ENABLE, 0);
    for (const zbar_symbol_type_t kind :
         {ZBAR_UPCE, ZBAR_CODE39, ZBAR_EAN13, ZBAR_EAN8, ZBAR_CODE93, ZBAR_QRCODE, ZBAR_CODE128})
        scanner.set_config(kind, ZBAR_CFG_ENABLE, 1);
}

bool isAscii(const auto& bytes) {
    return std::ranges::none_of(bytes, [](unsigned char byte) { return byte & 0x80; });
}

ZXing::ImageView viewOf(const GreyPicture& picture) {
    return {picture.pixels.data(), picture.width, picture.height, ZXing::ImageFormat::Lum};
}

/// The code that is nearest to the aim; none is not valid.
ZXing::Result findWithZXing(const GreyPicture& picture, const ZXing::DecodeHints& hints) {
    const ZXing::Results found = ZXing::ReadBarcodes(viewOf(picture), hints);
    const ZXing::PointF aim(picture.aimX, picture.aimY);
    const auto nearest = std::ranges::min_element(found, {}, [&aim](const ZXing::Result& code) {
        return ZXing::distance(ZXing::PointF(ZXing::Center(code.position())), aim);
    });
    return nearest != found.end() ? *nearest : ZXing::Result();
}

bool readWithZXing(const GreyPicture& picture, ZXing::BarcodeFormats formats, std::string& text) {
    ZXing::DecodeHints hints;
    hints.setFormats(formats);
    const ZXing::Result code = findWithZXing(picture, hints);
    if (!code.isValid()) return false;
    text = code.text();
    if (code.hasECI() || isAscii(code.bytes())) return true;
    // Where the library only guesses the character set, which a hint shows, the client knows better.
    hints.setCharacterSet("GB18030");
    if (findWithZXing(picture, hints).text() != text) text = code.bytes().asString();
    return true;
}

ZXing::PointF placeOf(const zbar::zbar_symbol_t* code) {
    const unsigned count = zbar::zbar_symbol_get_loc_size(code);
    ZXing::PointF place;
    for (unsigned i = 0; i < count; ++i) {
        place.x += double(zbar::zbar_symbol_get_loc_x(code, i)) / count;
        place.y += double(zbar::zbar_symbol_get_loc_y(code, i)) / count;
    }
    return place;
}

/// How far the code goes to either side, with its margins.
double reachOf(const zbar::zbar_symbol_t* code) {
    double reach = 0;
    for (unsigned i = 0; i < zbar::zbar_symbol_get_loc_size(code); ++i) {
        const ZXing::PointF end(zbar::zbar_symbol_get_loc_x(code, i), zbar::zbar_symbol_get_loc_y(code, i));
        reach = std::max(reach, ZXing::distance(end, placeOf(code)));
    }
    return reach * 1.2;
}

/// A label often has several codes, which the library finds in an order of its own.
double distanceToAim(const zbar::zbar_symbol_t* code, const GreyPicture& picture) {
    return ZXing::distance(placeOf(code), ZXing::PointF(picture.aimX, picture.aimY));
}

/// A strip of the picture along a line through the point, so far to both sides, in steps of so many pixels.
GreyPicture stripAt(const GreyPicture& picture, ZXing::PointF point, double degrees, double reach,
                    double step) {
    constexpr int Half = 12;
    const double turn = degrees * M_PI / 180, dx = std::cos(turn), dy = std::sin(turn);
    const double right = picture.width - 1.001, bottom = picture.height - 1.001;
    const auto isInside = [&](int at) {
        const double x = point.x + at * step * dx, y = point.y + at * step * dy;
        return std::abs(at) * step <= reach && x >= 0 && y >= 0 && x <= right && y <= bottom;
    };
    int from = 0, to = 0;
    while (isInside(from - 1)) --from;
    while (isInside(to + 1)) ++to;
    GreyPicture strip{to - from, 2 * Half, 0, 0, {}};
    strip.pixels.reserve(size_t(strip.width) * strip.height);
    for (int line = -Half; line < Half; ++line) {
        for (int at = from; at < to; ++at) {
            const double x = std::clamp(point.x + at * step * dx - line * dy, 0.0, right),
                         y = std::clamp(point.y + at * step * dy + line * dx, 0.0, bottom);
            const double toRight = x - int(x), down = y - int(y);
            const uint8_t* above = &picture.pixels[size_t(y) * picture.width + size_t(x)];
            const uint8_t* below = above + picture.width;
            strip.pixels.push_back(uint8_t(std::lerp(std::lerp(above[0], above[1], toRight),
                                                     std::lerp(below[0], below[1], toRight), down) +
                                           0.5));
        }
    }
    return strip;
}

/// Without noise and fine edges.
GreyPicture halved(const GreyPicture& picture) {
    GreyPicture other{picture.width / 2, picture.height / 2, 0, 0, {}};
    other.pixels.reserve(size_t(other.width) * other.height);
    for (int y = 0; y < other.height; ++y) {
        const uint8_t* row = &picture.pixels[size_t(2 * y) * picture.width];
        for (int x = 0; x < other.width; ++x, row += 2)
            other.pixels.push_back((row[0] + row[1] + row[picture.width] + row[picture.width + 1]) / 4);
    }
    return other;
}

/// A label that isn't quite in focus yet often passes for another number whose check digit fits, but not for
/// the same one to both libraries.
bool isReadAlike(const GreyPicture& picture, const zbar::zbar_symbol_t* code, const std::string& text) {
    using ZXing::BarcodeFormat;
    ZXing::DecodeHints hints;
    switch (zbar::zbar_symbol_get_type(code)) {
        case zbar::ZBAR_EAN8:
        case zbar::ZBAR_EAN13:
        case zbar::ZBAR_UPCE:
            hints.setFormats(BarcodeFormat::EAN8 | BarcodeFormat::EAN13 | BarcodeFormat::UPCA |
                             BarcodeFormat::UPCE);
            break;
        case zbar::ZBAR_CODE128:
            hints.setFormats(BarcodeFormat::Code128);
            break;
        default:
            return true;
    }
    // ZXing ends the program when it compares two bar codes: it gets one at a time.
    hints.setTryDownscale(false).setTryRotate(false).setMaxNumberOfSymbols(1);
    const auto isReadIn = [&](const GreyPicture& strip) {
        const ZXing::Result found = ZXing::ReadBarcode(viewOf(strip), hints);
        const std::string other = found.text();
        if (!found.isValid() || other == text || "0" + other == text) return found.isValid();
        // Of all kinds enabled zbar writes out the zeros that a UPC-E leaves away.
        return found.format() == BarcodeFormat::UPCE && text.substr(1, 3) == other.substr(0, 3) &&
               text.back() == other.back();
    };
    constexpr int LeastWidth = 150;  // pixels; large pictures are read at several sizes
    const ZXing::PointF place = placeOf(code);
    const double own = reachOf(code), all = picture.width + picture.height;
    // First without its neighbours. A line aslant through straight bars has more pixels for each, and so have
    // smaller steps: they read what is a little blurred.
    for (const auto& [reach, step] : {std::pair(own, 1.0), {all, 1.0}, {own, 0.5}})
        for (const int degrees : {0, 90, 20, -20, 40, -40, 70, -70})
            for (GreyPicture strip = stripAt(picture, place, degrees, reach, step);
                 strip.width > LeastWidth && strip.height > 2; strip = halved(strip))
                if (isReadIn(strip)) return true;
    return false;
}

bool readWithZbar(const GreyPicture& picture, CodeReader::Kinds kinds, std::string& text) {
    zbar::ImageScanner scanner;
    enableKinds(scanner, kinds);
    zbar::Image image(picture.width, picture.height, "Y800", picture.pixels.data(), picture.pixels.size());
    if (scanner.scan(image) <= 0) return false;
    const zbar::zbar_symbol_t* read = zbar::zbar_image_first_symbol(image);
    for (const auto* other = read; other; other = zbar::zbar_symbol_next(other))
        if (distanceToAim(other, picture) < distanceToAim(read, picture)) read = other;
    text.assign(zbar::zbar_symbol_get_data(read), zbar::zbar_symbol_get_data_length(read));
    if (text.empty() || !isReadAlike(picture, read, text)) return false;  // noise passes for an empty code
    // Most QR codes don't name their character set, and zbar takes some UTF-8 for Japanese or Chinese.
    if (zbar::zbar_symbol_get_type(read) == zbar::ZBAR_QRCODE && !isAscii(text))
        readWithZXing(picture, ZXing::BarcodeFormat::QRCode, text);
    return true;
}

}  // namespace

extern "C" bool readKestCode(const GreyPicture& picture, CodeReader::Kinds kinds, std::string& text) {
    try {
        return readWithZbar(picture, kinds, text) ||
               readWithZXing(picture, ZXing::BarcodeFormat::PDF417 | ZXing::BarcodeFormat::Aztec, text);
    } catch (const std::exception&) {
        return false;  // both libraries throw at pictures that they can't work with
    }
}
