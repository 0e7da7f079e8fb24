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

ZXing::Results allWithZXing(const GreyPicture& picture, const ZXing::DecodeHints& hints) {
    return ZXing::ReadBarcodes(
        {picture.pixels.data(), picture.width, picture.height, ZXing::ImageFormat::Lum}, hints);
}

/// The code that is nearest to the aim; none is not valid.
ZXing::Result findWithZXing(const GreyPicture& picture, const ZXing::DecodeHints& hints) {
    const ZXing::Results found = allWithZXing(picture, hints);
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

/// A label often has several codes, which the library finds in an order of its own.
double distanceToAim(const zbar::zbar_symbol_t* code, const GreyPicture& picture) {
    const unsigned count = zbar::zbar_symbol_get_loc_size(code);
    double x = 0, y = 0;
    for (unsigned i = 0; i < count; ++i) {
        x += double(zbar::zbar_symbol_get_loc_x(code, i)) / count;
        y += double(zbar::zbar_symbol_get_loc_y(code, i)) / count;
    }
    return std::hypot(x - picture.aimX, y - picture.aimY);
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
    return std::ranges::any_of(allWithZXing(picture, hints), [&text](const ZXing::Result& found) {
        const std::string other = found.text();
        if (other == text || "0" + other == text) return true;
        // Of all kinds enabled zbar writes out the zeros that a UPC-E leaves away.
        return found.format() == BarcodeFormat::UPCE && text.substr(1, 3) == other.substr(0, 3) &&
               text.back() == other.back();
    });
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
