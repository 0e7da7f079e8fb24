// Measures the cells of a table and gives cells and rows their rectangles. Columns are as wide as their cells
// would like to be, and stretched when the table is to be wider; rows follow at those widths.
#pragma once

#include <vector>

#include "os/graphics/Geometry.h"

class TrView;

/// The columns or the rows of a table, in pixels.
class TableTracks {
  public:
    TableTracks() = default;
    TableTracks(int count, int border, int spacing);

    int count() const { return static_cast<int>(sizes_.size()); }
    /// Of the tracks alone.
    int sum() const;
    /// Each of the spanned tracks is at least its share of the size.
    void widen(int first, int span, int size);
    /// The spanned tracks are together at least that large: the smaller ones grow, to equal shares.
    void makeRoom(int first, int span, int size);
    /// Scales the tracks when the table is to be larger than they make it, but for those that are to keep
    /// their size while there are others.
    void stretch(int tableSize, double rounding, std::vector<bool> isKept = {});
    /// How much a table of that size is too small for the tracks and their spacing.
    int lackIn(int tableSize) const;
    /// What the tracks have above their least sizes.
    long long spare(const std::vector<int>& least) const;
    /// Takes the lack from that, as far as it goes, and answers what is still lacking.
    int giveWay(int lack, const std::vector<int>& least);
    /// Takes the lack from the largest tracks, which become equal, if their least sizes allow it.
    void levelDown(int lack, const std::vector<int>& least);
    void clear();
    /// Shares that would break a word take what it lacks from the others, as far as these can spare it.
    void keepWords(int tableSize, const std::vector<int>& words, const std::vector<bool>& isShare);
    /// Before start, end and extent are asked.
    void place();

    int start(int index) const { return starts_[index]; }
    /// Of the whole table, with spacing and border.
    int end() const { return starts_.back() + border_; }
    /// Several tracks reach up to the next one, over the spacing.
    int extent(int first, int span) const;

  private:
    std::vector<int> sizes_;
    std::vector<int> starts_ = {0};  // one more than there are tracks
    int border_ = 0;
    int spacing_ = 0;
};

struct TableLayout {
    struct Given {
        const std::vector<TrView*>& rows;  // with their cells placed in the grid
        int columnCount;
        int border;
        int cellSpacing;
        SizeExt available;  // what percentages of cells are taken of
        SizeExt wanted;     // by the table's style; SizeNotSet without
    };
    static TableLayout of(const Given& given);

    TableTracks columns;
    TableTracks rows;
};
