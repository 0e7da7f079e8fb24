// Tiles without any map data: streets lie on the borders of deeper tiles, and what a block is follows from
// its number. So neighbours and levels fit together.
#include <zlib.h>

#include <algorithm>
#include <cstdint>

#include "Maps.h"

namespace standin {
namespace {

constexpr int Side = 256;
constexpr int BlockLevel = 16;  // a block is a tile of this level

enum Color : char { Ground, Houses, Park, Water, Kerb, Street, AvenueKerb, Avenue, ColorCount };
constexpr uint32_t Plain[ColorCount] = {0xf2efe9, 0xe9e4db, 0xcfe8c3, 0xb5d7f0,
                                        0xdcd6cb, 0xffffff, 0xe9cf8f, 0xfdebb4};
constexpr uint32_t FromAbove[ColorCount] = {0x59604f, 0x6b6a5e, 0x35532f, 0x1f3d52,
                                            0x4a4f45, 0x8b8c84, 0x55574e, 0xa8a595};

std::string bigEndian(uint32_t number) {
    return {char(number >> 24), char(number >> 16), char(number >> 8), char(number)};
}

std::string chunk(const std::string& name, const std::string& bytes) {
    const std::string named = name + bytes;
    return bigEndian(bytes.size()) + named +
           bigEndian(crc32(0, reinterpret_cast<const Bytef*>(named.data()), named.size()));
}

/// Each row is a zero and the numbers of its colours.
std::string png(const std::string& rows, const uint32_t (&colors)[ColorCount]) {
    std::string palette;
    for (const uint32_t color : colors) palette += bigEndian(color).substr(1);
    uLongf size = compressBound(rows.size());
    std::string packed(size, '\0');
    compress(reinterpret_cast<Bytef*>(packed.data()), &size, reinterpret_cast<const Bytef*>(rows.data()),
             rows.size());
    return "\x89PNG\r\n\x1a\n" +
           chunk("IHDR", bigEndian(Side) + bigEndian(Side) + std::string("\x08\x03\0\0\0", 5)) +
           chunk("PLTE", palette) + chunk("IDAT", packed.substr(0, size)) + chunk("IEND", "");
}

unsigned dice(uint64_t x, uint64_t y) {
    uint64_t mixed = x * 0x9e3779b97f4a7c15 + y * 0xc2b2ae3d27d4eb4f;
    mixed = (mixed ^ mixed >> 31) * 0xbf58476d1ce4e5b9;
    return (mixed >> 40) % 100;
}

/// Of a pixel of the whole world, where blocks are so many pixels wide.
Color colorAt(long x, long y, long block) {
    const auto offLine = [](long at, long spacing) {
        return std::min(at % spacing, spacing - 1 - at % spacing);
    };
    const long width = std::clamp(block / 40, 1L, 7L);
    const long offAvenue = std::min(offLine(x, 4 * block), offLine(y, 4 * block));
    if (offAvenue <= width + 1) return offAvenue <= width ? Avenue : AvenueKerb;

    // Lakes and parks take up to four blocks, and no street leads through them.
    const unsigned quarter = dice(x / block / 2, y / block / 2);
    const bool isOpenLand = quarter < 16;
    const long spacing = isOpenLand ? 2 * block : block;
    const long offStreet = std::min(offLine(x, spacing), offLine(y, spacing));
    if (offStreet <= width) return offStreet < width ? Street : Kerb;
    if (isOpenLand) return quarter < 5 && offStreet > block / 4 ? Water : Park;

    const long plot = block / 4;
    const bool isBuiltOn = plot >= 16 && std::min(offLine(x, plot), offLine(y, plot)) > plot / 8;
    return isBuiltOn && offStreet > width + 2 && dice(x / plot, y / plot) < 70 ? Houses : Ground;
}

}  // namespace

std::string drawTile(int zoom, long x, long y, bool satellite) {
    const long block = std::max(16L, (long(Side) << zoom) >> BlockLevel);
    std::string rows;
    for (int row = 0; row < Side; ++row) {
        rows += '\0';
        for (int column = 0; column < Side; ++column)
            rows += colorAt(x * Side + column, y * Side + row, block);
    }
    return png(rows, satellite ? FromAbove : Plain);
}

}  // namespace standin
