#include "html/view/table/TableLayout.h"

#include <algorithm>
#include <functional>
#include <numeric>

#include "html/view/table/TdView.h"
#include "html/view/table/TrView.h"

namespace {
constexpr double LargestTable = 1 << 30;  // pixels; sums of places must stay whole numbers

/// Whether each column has a share of the whole, and they have no more than that together.
bool makeUpWhole(const std::vector<int>& shares, int whole) {
    const auto roundedUp = static_cast<double>(shares.size());
    return !shares.empty() && std::ranges::find(shares, 0) == shares.end() &&
           std::accumulate(shares.begin(), shares.end(), 0.0) <= whole + roundedUp;
}
}  // namespace

TableTracks::TableTracks(int count, int border, int spacing)
    : sizes_(count), border_(border), spacing_(spacing) {}

int TableTracks::sum() const {
    return static_cast<int>(std::min(LargestTable, std::accumulate(sizes_.begin(), sizes_.end(), 0.0)));
}

void TableTracks::widen(int first, int span, int size) {
    for (int i = first; i < first + span; ++i) sizes_[i] = std::max(sizes_[i], size / span);
}

void TableTracks::makeRoom(int first, int span, int size) {
    std::vector<int*> widestFirst;
    for (int i = first; i < first + span; ++i) widestFirst.push_back(&sizes_[i]);
    std::ranges::stable_sort(widestFirst, std::greater(), [](const int* track) { return *track; });
    for (int* track : widestFirst) {
        if (size <= 0) return;
        *track = std::max(*track, size / span + (size % span > 0));
        size -= *track;
        --span;
    }
}

void TableTracks::stretch(int tableSize, double rounding, std::vector<bool> isKept) {
    isKept.resize(count());
    double room = tableSize - 2.0 * border_ - (count() + 1.0) * spacing_, growing = 0;
    for (int i = 0; i < count(); ++i)
        if (!isKept[i]) growing += sizes_[i];
    if (growing <= 0) {
        isKept.assign(count(), false);
        growing = sum();
    }
    const double kept = sum() - growing;
    if (growing <= 0 || room <= kept + growing) return;
    for (int i = 0; i < count(); ++i)
        if (!isKept[i])
            sizes_[i] =
                static_cast<int>(std::min(LargestTable, (room - kept) / growing * sizes_[i] + rounding));
    // Each rounded up, they would reach into the border.
    int excess = sum() - static_cast<int>(std::min(LargestTable, room));
    for (int i = count() - 1; i >= 0 && excess > 0; --i)
        if (sizes_[i] > 0 && !isKept[i]) --sizes_[i], --excess;
}

int TableTracks::lackIn(int tableSize) const {
    const double lack = sum() + 2.0 * border_ + (count() + 1.0) * spacing_ - tableSize;
    return static_cast<int>(std::clamp(lack, 0.0, LargestTable));
}

long long TableTracks::spare(const std::vector<int>& least) const {
    long long spare = 0;
    for (int i = 0; i < count(); ++i) spare += std::max(0, sizes_[i] - least[i]);
    return spare;
}

int TableTracks::giveWay(int lack, const std::vector<int>& least) {
    long long spared = spare(least);
    int rest = static_cast<int>(std::min<long long>(lack, spared));
    lack -= rest;
    for (int i = 0; i < count() && rest > 0; ++i) {
        const int own = std::max(0, sizes_[i] - least[i]);
        const int part = static_cast<int>(1LL * rest * own / spared);
        sizes_[i] -= part;
        rest -= part;
        spared -= own;
    }
    return lack;
}

void TableTracks::levelDown(int lack, const std::vector<int>& least) {
    if (lack <= 0 || spare(least) < lack) return;
    const auto sizeAt = [&](int level, int i) { return std::min(sizes_[i], std::max(level, least[i])); };
    const auto sumAt = [&](int level) {
        long long sum = 0;
        for (int i = 0; i < count(); ++i) sum += sizeAt(level, i);
        return sum;
    };
    const int target = sum() - lack;
    int level = std::ranges::max(sizes_);
    while (level > 0 && sumAt(level) > target) --level;
    for (int i = 0; i < count(); ++i) sizes_[i] = sizeAt(level, i);
}

void TableTracks::clear() {
    std::ranges::fill(sizes_, 0);
}

void TableTracks::keepWords(int tableSize, const std::vector<int>& words, const std::vector<bool>& isShare) {
    const int room = tableSize - 2 * border_ - (count() + 1) * spacing_;
    int spare = std::max(0, room - sum()), raised = 0;
    for (int i = 0; i < count(); ++i) spare += std::max(0, sizes_[i] - words[i]);
    std::vector<int> least(words);
    for (int i = 0; i < count(); ++i) {
        const int lack = words[i] - sizes_[i];
        if (lack <= 0) continue;
        if (isShare[i] && lack <= spare) {
            spare -= lack;
            raised += lack;
            sizes_[i] = words[i];
        }
        least[i] = sizes_[i];
    }
    giveWay(std::clamp(sum() - room, 0, raised), least);
}

void TableTracks::place() {
    starts_ = {border_ + spacing_};
    for (const int size : sizes_) {
        starts_.push_back(static_cast<int>(std::min(LargestTable, 0.0 + starts_.back() + size + spacing_)));
    }
}

int TableTracks::extent(int first, int span) const {
    return span == 1 ? sizes_[first] : starts_[first + span] - starts_[first];
}

TableLayout TableLayout::of(const Given& given) {
    TableLayout layout{{given.columnCount, given.border, given.cellSpacing},
                       {static_cast<int>(given.rows.size()), given.border, given.cellSpacing}};
    auto& [columns, rows] = layout;
    const auto forEachCell = [&given](const auto& visit) {
        for (const TrView* row : given.rows) {
            for (int i = 0; i < row->getMaxCols(); ++i) visit(row->cellAt(i), row->cellAt(i).place);
        }
    };
    const auto leastOf = [&](Whole whole) {
        std::vector<int> least(columns.count());
        forEachCell([&](const TdView& cell, const CellPlace& place) {
            if (place.colspan > 1) return;
            int& width = least[place.column];
            width = std::max({width, cell.style.getStyleWidth(0), cell.leastWidth(whole)});
        });
        return least;
    };
    const int availableWidth = given.available.width, availableHeight = given.available.height;

    // What the cells take when nothing but the table holds them in. They leave the lines around it their
    // room.
    const int tableWidth = given.wanted.width > 0 ? given.wanted.width : availableWidth;
    const int shared = std::max(0, std::min(tableWidth, availableWidth) - 2 * given.border);
    std::vector<const TdView*> wideCells;
    std::vector<int> shares(columns.count());  // by widths in per cents; 0: none
    std::vector<bool> hasWidth(columns.count());
    forEachCell([&](TdView& cell, const CellPlace& place) {
        cell.setAlign();
        const int own = cell.style.getStyleWidth(shared);
        const SizeExt size = cell.setSize(shared, SizeNotSet, own, cell.getStyleHeight(availableHeight));
        if (place.colspan > 1) {
            wideCells.push_back(&cell);
        } else {
            columns.widen(place.column, 1, size.width);
            if (cell.style.getStyleWidth(0) <= 0) shares[place.column] = std::max(shares[place.column], own);
            if (own > 0) hasWidth[place.column] = true;
        }
        rows.widen(place.row, place.rowspan, size.height);
    });
    // Those of few columns first: what they need may do for the others.
    std::ranges::stable_sort(wideCells, {}, [](const TdView* cell) { return cell->place.colspan; });
    for (const TdView* cell : wideCells)
        columns.makeRoom(cell->place.column, cell->place.colspan, cell->rect.width);
    int lack = tableWidth <= availableWidth ? columns.lackIn(tableWidth) : 0;
    const bool areWhole = makeUpWhole(shares, shared);
    if (lack > 0 && (areWhole || columns.sum() <= tableWidth - 2 * given.border)) {
        // Shares of the whole give way, but texts that stand in one line stay there if the others keep most
        // of their shares, and no word breaks.
        std::vector<int> lines(columns.count()), words(columns.count());
        forEachCell([&](TdView& cell, const CellPlace& place) {
            if (place.colspan > 1) return;
            const int i = place.column, width = columns.extent(i, 1), fixed = cell.style.getStyleWidth(0);
            const int word = fixed > 0 ? fixed : cell.leastWidth();
            int line = fixed;
            if (fixed <= 0)
                line = cell.setSize(width + 1, SizeNotSet, SizeNotSet, cell.getStyleHeight(availableHeight))
                           .width;
            if (line > width) line = std::max(word, shares[i] * 2 / 3);
            lines[i] = std::max(lines[i], line);
            words[i] = std::max(words[i], word);
        });
        std::vector<int>& least = areWhole && columns.spare(lines) < lack ? words : lines;
        std::vector<int> parts(least);
        if (areWhole && columns.spare(words) < lack) {
            // Long words break if that suffices, but no numbers.
            constexpr int ofLongWord = 90, ofEdge = 20, ofLine = 3;  // pixels
            const std::vector<int> figures = leastOf(Whole::Figures);
            const auto partsOf = [&](Whole whole) {
                std::vector<int> least = leastOf(whole);
                for (int i = 0; i < columns.count(); ++i)
                    least[i] = std::max(std::min(least[i], ofLongWord), figures[i]);
                return least;
            };
            parts = partsOf(Whole::ShortWords);
            long long more = lack - columns.spare(parts);
            if (more > 0 && more <= ofEdge) {
                // Chinese ones break into single signs, but in no more columns than it takes.
                const std::vector<int> signs = partsOf(Whole::Signs);
                for (int i = 0; i < columns.count(); ++i) {
                    const int word = std::min(parts[i], columns.extent(i, 1));
                    parts[i] = std::min(word, std::max(signs[i], word - static_cast<int>(more)));
                    more -= word - parts[i];
                }
            }
            // What has to be scrolled anyway, by more than an edge, reads better in few lines.
            if (more > ofLine) {
                if (columns.spare(words) + ofEdge < lack) {
                    const std::vector<int> texts = leastOf(Whole::Texts);
                    for (int i = 0; i < columns.count(); ++i)
                        least[i] = std::max(least[i], std::min(texts[i], tableWidth / 20 * 7));
                }
                parts = least;
            }
        }
        std::vector<int> fair(least);
        for (int i = 0; i < columns.count(); ++i) fair[i] = std::max(least[i], shares[i]);
        lack = columns.giveWay(columns.giveWay(lack, fair), least);
        columns.levelDown(static_cast<int>(std::min<long long>(lack, columns.spare(parts))), parts);
    }
    // Widths hold if they do for what stands there, and if there are columns without one to take the rest.
    if (given.wanted.width > 0 && columns.lackIn(given.wanted.width) == 0 &&
        std::ranges::find(hasWidth, false) != hasWidth.end()) {
        forEachCell([&](TdView& cell, const CellPlace& place) {
            const int i = place.column;
            if (place.colspan > 1 || !hasWidth[i]) return;
            const int height = cell.getStyleHeight(availableHeight);
            const int natural = cell.setSize(shared, SizeNotSet, SizeNotSet, height).width;
            // What fills its cell needs less.
            if ((natural < shared ? natural : cell.leastWidth()) > columns.extent(i, 1)) hasWidth[i] = false;
        });
    }
    columns.stretch(given.wanted.width, 0.5, hasWidth);
    if (tableWidth < availableWidth) {
        // Shares of so little break words that the other columns have room for.
        std::vector<bool> isShare(columns.count());
        forEachCell([&](TdView& cell, const CellPlace& place) {
            if (place.colspan <= 1 && cell.style.getStyleWidth(0) <= 0 &&
                cell.style.getStyleWidth(shared) > 0)
                isShare[place.column] = true;
        });
        columns.keepWords(tableWidth, leastOf(Whole::Words), isShare);
    }
    columns.place();
    rows.clear();

    // Their heights at the final widths.
    forEachCell([&](TdView& cell, const CellPlace& place) {
        const int width = columns.extent(place.column, place.colspan);
        const bool isDone = cell.isOneLineOfText() && width >= cell.rect.width;
        const int height =
            isDone ? cell.rect.height
                   : cell.setSize(width, SizeNotSet, width, cell.getStyleHeight(availableHeight)).height;
        rows.widen(place.row, place.rowspan, height);
    });
    rows.stretch(given.wanted.height, 0);
    rows.place();

    for (TrView* row : given.rows) {
        row->ownHeight = rows.extent(row->rowIndex, 1);
        row->rect = {0, rows.start(row->rowIndex), columns.end(), row->ownHeight};
        row->clearLayoutMarks();
    }
    forEachCell([&](TdView& cell, const CellPlace& place) {
        const int height = rows.extent(place.row, place.rowspan);
        cell.setSize(availableWidth, SizeNotSet, columns.extent(place.column, place.colspan), height);
        cell.rect.x = columns.start(place.column);
        cell.rect.y = 0;
        cell.parent->rect.height = std::max(cell.parent->rect.height, height);
    });
    return layout;
}
