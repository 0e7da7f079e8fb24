// A table in the client's look, with what stands in its place while it has no rows.
#pragma once

#include "Classes/common/StateView.h"
#include "platform/scroll/UITableView.h"

class RowListView : public UIView {
  public:
    RowListView(WeakRef<UITableViewDataSource> source, WeakRef<UITableViewDelegate> delegate);

    UITableView& table() const { return *table_; }
    /// Covers the table until it is hidden.
    StateView& state() const { return *state_; }

    void layoutSubviews() override;

  private:
    std::shared_ptr<UITableView> table_;
    std::shared_ptr<StateView> state_;
};

/// A white row of such a table with a line under it.
class ListCell : public UITableViewCell {
  public:
    explicit ListCell(const std::string& reuseIdentifier = {});

    /// A spare cell of this class, or a new one. The class names its kind in `Identifier`.
    template <class Cell>
    static std::shared_ptr<Cell> of(UITableView& table) {
        const auto spare = table.dequeueReusableCellWithIdentifier(Cell::Identifier);
        return spare ? std::static_pointer_cast<Cell>(spare) : std::make_shared<Cell>();
    }
    /// The line begins so far from the left edge.
    void setLine(const UIColor& color, CGFloat inset);

    void drawRect(const CGRect& dirty, CGContext& context) override;

  protected:
    /// Two texts one above the other, in the middle of the cell's height.
    void placeTexts(UIView& first, UIView& second, CGFloat left, CGFloat width) const;

  private:
    UIColor lineColor_;
    CGFloat lineInset_;
};
