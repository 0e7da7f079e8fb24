#include "html/view/charts/SheetGrid.h"

#include "html/view/charts/ChartGeometry.h"
#include "html/view/text/WrappedText.h"
#include "os/base/ArrayList.h"
#include "os/base/Texts.h"
#include "os/global/ResMng.h"
#include "os/utils/Text.h"

namespace {
constexpr int FontSize = 10;

JRef<String*> cellOf(const std::string& text) {
    return newString(replaced(replaced(text, "$p", "|"), "$x", "$"))->trim();
}

size_t indexAt(const std::vector<int>& edges, int place) {
    return size_t(std::upper_bound(edges.begin() + 1, edges.end(), place) - edges.begin()) - 1;
}
}  // namespace

SheetGrid::SheetGrid(const JRef<String*>& text) : font_(ResMng::getFont(0, FontSize)) {
    ArrayList lines;
    Utils::splitTextLines(text, lines);
    for (int i = 0; i < lines.length(); ++i) {
        ArrayList cells;
        Utils::splitTextWithchar(lines.at<String*>(i), '|', cells);
        auto& row = rows_.emplace_back();
        for (int k = 0; k < cells.length(); ++k) row.push_back(cellOf(cells.at<String*>(k)->str()));
    }
    initSize();
}

void SheetGrid::initSize() {
    // Only the widest text of each row and each column is broken into lines.
    struct Widest {
        JRef<String*> text;
        int width = -1;
    };
    const int most = Utils::getPixelByDp(100);
    std::vector<Widest> columns;
    tops_ = {0};
    for (const auto& row : rows_) {
        Widest widest;
        columns.resize(std::max(columns.size(), row.size()));
        for (size_t column = 0; column < row.size(); ++column) {
            const JRef<String*>& text = row[column];
            const int width = font_->measureTextWidth(text, 0, text->NSLength());
            if (width > widest.width) widest = {text, width};
            if (width > columns[column].width) columns[column] = {text, width};
        }
        const JRef<String*> lines = WrappedText::within(*font_, widest.text, most);
        const int height = font_->measureText(lines, most)->height + Utils::getPixelByDp(5);
        tops_.push_back(advanced(tops_.back(), std::max(font_->getHeight(), height)));
    }
    lefts_ = {0};
    for (const Widest& column : columns) {
        const int width =
            std::clamp(font_->measureText(column.text, most)->width, Utils::getPixelByDp(20), most);
        lefts_.push_back(advanced(lefts_.back(), width + Utils::getPixelByDp(4)));
    }
}

JRef<String*> SheetGrid::textOf(SheetCell cell) const {
    if (cell.row >= rows_.size() || cell.column >= rows_[cell.row].size()) return nullptr;
    return rows_[cell.row][cell.column];
}

void SheetGrid::setText(SheetCell cell, const JRef<String*>& text) {
    if (!textOf(cell)) return;
    rows_[cell.row][cell.column] = text ? text : String::nullString();
    initSize();
}

RectExt SheetGrid::rectOf(SheetCell cell) const {
    if (!holds(cell)) return {};
    const int x = lefts_[cell.column], y = tops_[cell.row];
    return {x, y, lefts_[cell.column + 1] - x, tops_[cell.row + 1] - y};
}

SheetCell SheetGrid::cellAt(PointExt point) const {
    return {indexAt(tops_, point.y), indexAt(lefts_, point.x)};
}
