// The native views that keep the first rows and columns of a table in sight: a strip along the top, one down
// the left side, and the corner where they meet. Inside them the coordinates are those of the table's
// content.
#pragma once

#include <memory>

#include "os/graphics/Geometry.h"
#include "platform/views/UIView.h"

class TableView;

class FixedAreas {
  public:
    FixedAreas(TableView& table, UIView& scroll);

    /// The width of the fixed columns and the height of the fixed rows, from the border on.
    void resize(SizeExt reach, unsigned color);
    /// Keeps the areas at the edges of what is seen.
    void follow(CGPoint offset);
    /// What they cover at the upper and the left edge of a view that is to be seen; null: of any other.
    UIEdgeInsets covering(const UIView* shown) const;
    std::shared_ptr<UIView> areaFor(bool isInFixedRow, bool isInFixedColumn) const;

  private:
    TableView& table_;
    std::shared_ptr<UIView> side_, top_, corner_;
};
