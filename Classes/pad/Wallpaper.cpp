#include "Classes/pad/Wallpaper.h"

#include "Classes/common/Look.h"
#include "platform/graphics/CGContext.h"

namespace {

constexpr unsigned White = 0xffffffff, Amber = 0xfff2b32c, Mint = 0xff5fd0a5, Coral = 0xffff8f66;
constexpr CGFloat TileSize = 132, TileStep = 158, TileRadius = 32;
constexpr double Tilt = -0.244;  // radians

struct Tile {
    int column, row;
    unsigned color;
    CGFloat opacity;
};
constexpr Tile Drift[] = {{1, 0, White, 0.1},  {2, 0, White, 0.16}, {0, 1, White, 0.08},  {1, 1, Amber, 0.95},
                          {2, 1, White, 0.9},  {3, 1, White, 0.1},  {-1, 2, White, 0.06}, {0, 2, Mint, 0.95},
                          {1, 2, White, 0.22}, {2, 2, Coral, 0.95}, {-1, 3, White, 0.12}, {0, 3, White, 0.16},
                          {1, 3, White, 0.08}, {2, 3, White, 0.14}};

}  // namespace

void Wallpaper::drawRect(const CGRect&, CGContext& context) {
    const CGSize size = bounds().size;
    context.saveGState();
    context.clipToRect(bounds());
    context.drawLinearGradient(Look::color(0xff3d8df0), Look::color(0xff1c56ab), {}, {0, size.height});
    context.translate(size.width - 480, size.height - 480);
    context.rotate(Tilt);
    for (const Tile& tile : Drift) {
        context.setFillColor(tiles_ == Tiles::Faint
                                 ? UIColor::colorWithWhite(1, 0.05)
                                 : Look::color(tile.color).colorWithAlphaComponent(tile.opacity));
        context.fillPath(CGPath::withRoundedRect(
            {tile.column * TileStep, tile.row * TileStep, TileSize, TileSize}, TileRadius));
    }
    context.restoreGState();
}

void Wallpaper::layoutSubviews() {
    if (onLayout) onLayout();
}
