#include "platform/media/CodeReader.h"

#include "platform/device/Modules.h"
#include "platform/device/NSString.h"
#include "platform/graphics/QtGraphics.h"
#include "platform/media/codes/ReadCode.h"

std::optional<std::string> CodeReader::read(const UIImage& picture, Kinds kinds, const CGPoint& aim) {
    static auto* const readCode = reinterpret_cast<ReadCode*>(functionOfModule("kestcodes", readCodeName));
    if (!readCode) return std::nullopt;

    const QImage grey = toQt(picture).convertToFormat(QImage::Format_Grayscale8);
    GreyPicture rows{grey.width(), grey.height(), aim.x * grey.width(), aim.y * grey.height(), {}};
    rows.pixels.reserve(size_t(rows.width) * rows.height);
    for (int y = 0; y < rows.height; ++y)
        rows.pixels.insert(rows.pixels.end(), grey.scanLine(y), grey.scanLine(y) + rows.width);
    std::string text;
    return readCode(rows, kinds, text) ? std::optional(NSString::decode(text)) : std::nullopt;
}
