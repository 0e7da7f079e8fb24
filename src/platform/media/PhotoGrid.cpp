#include "platform/media/PhotoGrid.h"

#include "platform/controls/ControlColors.h"
#include "platform/graphics/CGContext.h"
#include "platform/media/PictureFile.h"
#include "platform/views/UIGestureRecognizer.h"

namespace {
constexpr CGFloat Gap = 2;
constexpr CGFloat WidestTile = 128;
constexpr int FewestColumns = 4;

/// Lies over the whole photo.
class ChosenMark : public UIView {
  public:
    explicit ChosenMark(const CGRect& frame) : UIView(frame) {
        setUserInteractionEnabled(false);
        setAutoresizingMask(UIViewAutoresizingFlexibleWidth | UIViewAutoresizingFlexibleHeight);
    }
    void drawRect(const CGRect&, CGContext& context) override {
        constexpr CGFloat Radius = 11, Inset = 5;
        const CGPoint middle{bounds().right() - Inset - Radius, bounds().bottom() - Inset - Radius};
        const auto disc = [&](CGFloat radius, const UIColor& color) {
            context.setFillColor(color);
            context.fillPath(
                CGPath::withEllipse({middle.x - radius, middle.y - radius, 2 * radius, 2 * radius}));
        };
        context.setFillColor(UIColor::colorWithWhite(1, 0.4));
        context.fillRect(bounds());
        disc(Radius, UIColor::whiteColor());
        disc(Radius - 1.5, ControlColors::tint());
        CGPath tick;
        tick.moveTo({middle.x - 4.5, middle.y + 0.5});
        tick.lineTo({middle.x - 1.5, middle.y + 3.5});
        tick.lineTo({middle.x + 4.5, middle.y - 3.5});
        context.setStrokeColor(UIColor::whiteColor());
        context.setLineWidth(2);
        context.setLineCap(CGLineCapRound);
        context.setLineJoin(CGLineJoinRound);
        context.strokePath(tick);
    }
};

}  // namespace

PhotoGrid::PhotoGrid(std::vector<std::string> paths, std::function<void(const std::string&)> tapped,
                     std::function<bool(const std::string&)> isChosen)
    : paths_(std::move(paths)), tapped_(std::move(tapped)), isChosen_(std::move(isChosen)) {
    setAlwaysBounceVertical(true);
}

void PhotoGrid::layoutSubviews() {
    const CGFloat width = bounds().size.width;
    columns_ = std::max(FewestColumns, int(std::ceil(width / (WidestTile + Gap))));
    pitch_ = (width + Gap) / columns_;
    const int rows = (int(paths_.size()) + columns_ - 1) / columns_;
    setContentSize({width, std::ceil(rows * pitch_) + Gap});
    UIScrollView::layoutSubviews();
    placeTiles();
}

void PhotoGrid::placeTiles() {
    if (pitch_ <= Gap) return;
    const int first = std::max(0, int(bounds().origin.y / pitch_)) * columns_;
    const int end = std::min(int(paths_.size()), int(bounds().bottom() / pitch_ + 1) * columns_);
    std::erase_if(tiles_, [&](const auto& tile) {
        const bool isGone = tile.first < first || tile.first >= end;
        if (isGone) tile.second->removeFromSuperview();
        return isGone;
    });
    const auto edge = [this](int tiles) { return std::round(tiles * pitch_); };
    for (int i = first; i < end; ++i) {
        std::shared_ptr<UIView>& tile = tiles_[i];
        if (!tile) addSubview(tile = makeTile(paths_[i]));
        const int column = i % columns_, row = i / columns_;
        tile->setFrame({edge(column), edge(row) + Gap, edge(column + 1) - edge(column) - Gap,
                        edge(row + 1) - edge(row) - Gap});
    }
    updateMarks();
}

void PhotoGrid::updateMarks() {
    for (const auto& [index, tile] : tiles_) {
        const bool isMarked = tile->subviewCount() > 0;
        if (isChosen_(paths_[index]) == isMarked) continue;
        isMarked ? tile->removeAllSubviews() : tile->addSubview(std::make_shared<ChosenMark>(tile->bounds()));
    }
}

std::shared_ptr<UIView> PhotoGrid::makeTile(const std::string& path) {
    const auto tile = std::make_shared<PictureFileView>(PictureFile::Fit::Cover);
    tile->setBackgroundColor(ControlColors::well());
    tile->setPath(path);
    tile->addGestureRecognizer(std::make_shared<UITapGestureRecognizer>(
        this, [this, path](UIGestureRecognizer&) { tapped_(path); }));
    return tile;
}
