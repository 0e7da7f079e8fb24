#include "Classes/desktop/DesktopTiles.h"

#include "Classes/common/Icon.h"
#include "Classes/common/Look.h"
#include "Classes/common/TapControl.h"
#include "Classes/desktop/DesktopTile.h"
#include "Classes/desktop/panel/ControlPanelViewController.h"
#include "platform/views/CALayer.h"

namespace {

constexpr CGSize Tile = DesktopTile::Size;
constexpr int InRow = 3;
constexpr CGFloat Gap = 20;  // in the one row, also at its ends
constexpr CGFloat ColumnStep = Tile.width + Gap, RowStep = Tile.height + 14;

class AddTile : public TapControl {
  public:
    AddTile() {
        layer()->setCornerRadius(Palette::CardRadius);
        layer()->setBorderWidth(1);
        layer()->setBorderColor(UIColor::colorWithWhite(1, 0.35));
        const auto sign = std::make_shared<IconView>(Icon::Add, Look::color(Palette::OnAccent), 44);
        sign->setFrame({0, 56, Tile.width, 44});
        const auto word = Look::centredLabel(Look::Text::Strong, NSLocalizedString("pad.addapps"), 1);
        word->setTextColor(Look::color(Palette::OnAccent));
        word->setFrame({0, 110, Tile.width, 24});
        addSubview(sign);
        addSubview(word);
    }

  private:
    void stateChanged() override {
        setBackgroundColor(UIColor::colorWithWhite(1, isHighlighted() ? 0.28 : 0.12));
    }
};

}  // namespace

DesktopTiles::DesktopTiles(DesktopTilesDelegate& delegate) : owner_(delegate) {
    const auto add = std::make_shared<AddTile>();
    add->onTap(this, [this] { owner_.addApps(); });
    addSubview(addTile_ = add);
}

void DesktopTiles::show(const AppRecords& apps) {
    for (const auto& tile : std::exchange(tiles_, {})) tile->removeFromSuperview();
    for (const auto& app : apps) addSubview(tiles_.emplace_back(std::make_shared<DesktopTile>(*app, owner_)));
    setNeedsLayout();
}

void DesktopTiles::setAppCellOffLineState(const AppRecords& apps) {
    for (const auto& tile : tiles_)
        tile->setOfflineImageShow(
            std::ranges::any_of(apps, [&](const auto& app) { return app->appId->str() == tile->appId(); }));
}

void DesktopTiles::setEditing(bool editing) {
    for (const auto& tile : tiles_) tile->setEditing(editing);
}

void DesktopTiles::setLandscape(bool isLandscape) {
    if (isLandscape == isLandscape_) return;
    const CGPoint now = contentOffset();
    const int passed = std::max(0, static_cast<int>(isLandscape_ ? now.x / ColumnStep : now.y / RowStep));
    Turn turn = beginTurn();
    isLandscape_ = isLandscape;
    setNeedsLayout();
    // The first tile that is seen stays so.
    if (!turn.to)
        turn.to =
            isLandscape ? CGPoint{passed * InRow * ColumnStep, 0} : CGPoint{0, passed / InRow * RowStep};
    endTurn(turn);
}

CGRect DesktopTiles::placeOf(int index) const {
    if (isLandscape_) return {{Gap + index * ColumnStep, 8}, Tile};
    const int column = index % InRow, row = index / InRow;
    return {{24 + column * (Tile.width + 24), 14 + row * RowStep}, Tile};
}

void DesktopTiles::layoutSubviews() {
    int count = 0;
    for (const auto& tile : tiles_) tile->setFrame(placeOf(count++));
    addTile_->setFrame(placeOf(count));

    CGSize content{bounds().size.width, RowHeight};
    // The end of the row comes out from under the control panel's menu.
    if (isLandscape_) content.width = addTile_->frame().right() + Gap + ControlPanelViewController::WideMenu;
    const int rows = (count + 1) / InRow + 1;
    if (!isLandscape_ && count >= 2 * InRow) content.height = rows * RowStep + 14;
    setContentSize(content);
    UIScrollView::layoutSubviews();
}
