// The entries of a legend, each a symbol with a text beside it, in lines or one below the other.
#pragma once

#include <vector>

#include "html/view/charts/ChartFont.h"

class ChartLegend {
  public:
    struct Entry {
        RectExt symbol;
        RectExt text;
    };

    ChartLegend() = default;
    explicit ChartLegend(Extent symbol);

    /// Of an entry without its text.
    int symbolWidth() const { return symbol_.width + 2 * padding_; }
    void add(Extent text) { entries_.push_back({{}, {0, 0, text.width, text.height}}); }
    const std::vector<Entry>& entries() const { return entries_; }

    /// The widest entry, and the heights of all with a gap for each.
    Extent stackSize(int gap) const;
    void stack(int x, int y, int gap);
    /// Lines from y = 0 on: a single one is centred, several start at the left. Answers their height.
    int flow(int width, int gap);
    void moveDown(int by);
    /// An entry that stands alone, as in a table: the text takes the rest of the cell.
    void addInCell(const RectExt& cell);

  private:
    void place(Entry& entry, int x, int y) const;

    Extent symbol_;
    int padding_ = 0;  // on both sides of the symbol
    std::vector<Entry> entries_;
};
