#include "html/view/table/FixedAreas.h"

#include "html/view/table/TableView.h"
#include "os/graphics/Graphics.h"
#include "os/utils/Colours.h"

namespace {
/// Shows the backgrounds of the rows behind the cells that lie in it.
class Area : public UIView {
  public:
    Area(TableView& table, bool isTop, bool isSide) : table_(&table), isTop_(isTop), isSide_(isSide) {
        setClipsToBounds(true);
    }
    bool standsStill(bool sideways) const override { return sideways ? isSide_ : isTop_; }

    void drawRect(const CGRect& dirty, CGContext& context) override {
        if (!table_) return;
        Graphics graphics(&context, table_->contentWidth, table_->contentHeight);
        table_->paintRows(graphics, {0, static_cast<int>(dirty.origin.y), table_->contentWidth,
                                     static_cast<int>(dirty.size.height) + 2});
    }

  private:
    WeakRef<TableView> table_;
    const bool isTop_, isSide_;
};
}  // namespace

FixedAreas::FixedAreas(TableView& table, UIView& scroll) : table_(table) {
    side_ = std::make_shared<Area>(table, false, true);
    top_ = std::make_shared<Area>(table, true, false);
    corner_ = std::make_shared<Area>(table, true, true);
    for (const auto& area : {side_, top_, corner_}) scroll.addSubview(area);
}

void FixedAreas::resize(SizeExt reach, unsigned color) {
    const int border = table_.look().border;
    const auto fit = [&](UIView& area, int width, int height) {
        area.setBounds(CGRect(border, border, std::max(0, width), std::max(0, height)));
        area.setBackgroundColor(toUIColor(color));
        area.setNeedsDisplay();
    };
    fit(*side_, reach.width, table_.contentHeight - 2 * border);
    fit(*top_, table_.contentWidth - 2 * border, reach.height);
    fit(*corner_, reach.width, reach.height);
}

void FixedAreas::follow(CGPoint offset) {
    // Border and spacing may scroll out of sight; the cells stop at the edge.
    const CGFloat border = table_.look().border, spacing = table_.look().cellSpacing;
    const CGFloat x = std::max(border, offset.x - spacing), y = std::max(border, offset.y - spacing);
    const auto move = [](const std::shared_ptr<UIView>& area, CGPoint to) {
        area->setFrame({to, area->bounds().size});
    };
    move(side_, {x, border});
    move(top_, {border, y});
    move(corner_, {x, y});
    // Cells with native views of their own are added after the areas, but have to pass below them.
    UIView* scroll = corner_->superview();
    if (!scroll || scroll->subviewAt(scroll->subviewCount() - 1) == corner_) return;
    for (const auto& area : {side_, top_, corner_}) scroll->bringSubviewToFront(area);
}

UIEdgeInsets FixedAreas::covering(const UIView* shown) const {
    const auto isIn = [shown](const std::shared_ptr<UIView>& area) {
        return shown && shown->isDescendantOfView(area.get());
    };
    UIEdgeInsets covered;
    if (isIn(corner_)) return covered;
    // Up to their border, also where it has scrolled out of sight.
    const CGRect corner = corner_->bounds();
    if (!isIn(top_) && corner.size.height > 0) covered.top = corner.bottom();
    if (!isIn(side_) && corner.size.width > 0) covered.left = corner.right();
    return covered;
}

std::shared_ptr<UIView> FixedAreas::areaFor(bool isInFixedRow, bool isInFixedColumn) const {
    if (!isInFixedRow) return side_;
    return isInFixedColumn ? corner_ : top_;
}
