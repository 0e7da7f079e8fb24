#include "html/view/charts/ChartData.h"

#include <algorithm>
#include <cmath>

#include "markup/AttributeSet.h"
#include "markup/Element.h"
#include "os/base/Numbers.h"
#include "os/net/UrlUtil.h"
#include "os/utils/Paths.h"
#include "os/xml/DomParser.h"
#include "platform/base/Unicode.h"

namespace {

constexpr std::string_view PageLinks[] = {"http:", "https:", "res:", "sys:"};
constexpr std::string_view OtherLinks[] = {
    "download@", "javascript:", "file:", "script:", "tel:", "open:", "browser:", "ftp:", "sftp:", "sendsms:"};

/// "12,400.00" is one number. "36,5" and "0,125" are written with a decimal comma, and end there.
std::string withoutGroups(std::string text) {
    const size_t start = text.starts_with('-') || text.starts_with('+');
    const size_t end = std::min(text.find_first_not_of("0123456789,", start), text.size());
    if (start == end || text[start] == '0') return text;
    for (size_t at = start; at < end; ++at)
        if ((text[at] == ',') != ((end - at) % 4 == 0)) return text;
    std::erase(text, ',');
    return text;
}

double numberOf(std::string_view text) {
    const double number = readDouble(withoutGroups(std::string(trimmed(text))));
    return std::isfinite(number) ? number : 0;
}

/// Where spreadsheets separate by semicolons, "12.400,50" is what "12,400.50" is elsewhere.
std::string withDecimalPoint(std::string_view text) {
    std::string other(trimmed(text));
    for (char& c : other) c = c == ',' ? '.' : c == '.' ? ',' : c;
    return text.find(',') != text.npos || withoutGroups(other) != other ? other : std::string(text);
}

template <class Visit>
void forEachPiece(std::string_view text, std::string_view separator, Visit visit) {
    for (size_t start = 0; start <= text.size();) {
        const size_t end = std::min(text.find(separator, start), text.size());
        visit(text.substr(start, end - start));
        start = end + separator.size();
    }
}

std::optional<size_t> capitalOf(std::string_view text) {
    if (text.size() != 1 || text[0] < 'A' || text[0] > 'Z') return {};
    return text[0] - 'A';
}

/// "$c" is column 2.
std::optional<size_t> columnOf(const std::string& text) {
    if (!text.starts_with('$')) return {};
    return capitalOf(newString(text.substr(1))->toUpperCase()->str());
}

}  // namespace

std::string textInside(const Element& element) {
    const Element* first = element.getElement(0);
    const std::string value = first ? first->getAttribute(AttrValue)->str() : "";
    if (element.tagId == TagSheet) return value;  // as it is written; trimmed ones follow
    return first && first->tagId != TagText && !value.empty() ? value : element.getText()->str();
}

ValueRange rangeOf(const ChartRows& rows) {
    ValueRange range{.least = HUGE_VAL};
    for (size_t row = 1; row < rows.size(); ++row) {
        for (const ChartCell& cell : rows[row].cells)
            if (!cell.isMissing())
                range = {std::min(range.least, cell.value), std::max(range.greatest, cell.value)};
    }
    return {std::min(range.least, range.greatest), range.greatest};
}

void ChartDataReader::parseDataTag(const Element& data) {
    for (int i = 0; i < data.getElementCount(); ++i) {
        const Element& child = *data.getElement(i);
        const std::optional<size_t> column = columnOf(textInside(child));
        if (child.getName()->equalsIgnoreCase("namecol")) {
            nameColumn = column.value_or(0);
        } else if (column && child.getName()->equalsIgnoreCase("propcol")) {
            const std::string attached = child.getAttribute(AttrAttachcol)->str();
            series.push_back({*column, attached.size() == 1 ? capitalOf(attached) : columnOf(attached)});
        }
    }
}

void ChartDataReader::attach(ChartCell& cell, std::string_view attached, Format format) const {
    const std::string text = UrlUtil::withPlainScheme(std::string(attached));
    const auto begins = [&](std::string_view start) { return text.starts_with(start); };
    const bool needsColon = kind == ChartKind::Curve || (kind == ChartKind::Pie && format == Format::Xml);
    const bool isOther = std::ranges::any_of(OtherLinks, begins);
    cell.isLink = isOther || std::ranges::any_of(PageLinks, begins) ||
                  (!needsColon && (begins("res") || begins("sys")));
    const size_t end = cell.isLink ? text.find(';') : text.npos;
    cell.attachment = text.substr(0, end);
    if (end != text.npos) cell.target = char(Utils::getTarget(newString(std::string(text.substr(end + 1)))));
}

ChartRow ChartDataReader::rowOf(const std::vector<std::string_view>& cells, Format format) const {
    ChartRow row;
    if (nameColumn < cells.size()) row.name = std::string(cells[nameColumn]);
    row.cells.reserve(series.size());
    const bool isCurve = kind == ChartKind::Curve;
    for (const Series& one : series) {
        if (one.column >= cells.size()) continue;
        const std::string_view text = cells[one.column];
        ChartCell& cell = row.cells.emplace_back();
        const bool isMissing = isCurve && format == Format::Inline && text.empty();
        cell.value = isMissing                             ? ChartCell::Missing
                     : format == Format::CsvWithSemicolons ? numberOf(withDecimalPoint(text))
                                                           : numberOf(text);
        cell.text = isCurve && format != Format::Xml ? trimmed(text) : text;
        if (one.attachment && *one.attachment < cells.size()) attach(cell, cells[*one.attachment], format);
    }
    return row;
}

ChartRows ChartDataReader::fromCsv(std::string_view text) const {
    ChartRows rows;
    std::vector<std::string_view> cells;
    Format format = Format::Csv;
    forEachPiece(text, "\r\n", [&](std::string_view line) {
        line = trimmed(line);
        if (line.empty()) return;
        if (rows.empty() && line.find(';') != line.npos && line.find(',') == line.npos)
            format = Format::CsvWithSemicolons;
        cells.clear();
        forEachPiece(line, format == Format::Csv ? "," : ";",
                     [&](std::string_view cell) { cells.push_back(cell); });
        rows.push_back(rowOf(cells, format));
    });
    return rows;
}

ChartRows ChartDataReader::fromXml(const std::string& text) const {
    ChartRows rows;
    const JRef<DomElement*> root = DomParser::parseXmlText(newString(text));
    if (!root || !root->getName()->equalsIgnoreCase("excel")) return rows;
    const JRef<ArrayList*> lines = root->selectChildNodes("row");
    for (int i = 0; i < lines->length(); ++i) {
        const JRef<ArrayList*> elements = lines->at<DomElement*>(i)->selectChildNodes("cell");
        std::vector<std::string_view> cells;
        for (int k = 0; k < elements->length(); ++k)
            cells.push_back(cText(elements->at<DomElement*>(k)->text));
        rows.push_back(rowOf(cells, Format::Xml));
    }
    return rows;
}

ChartRows ChartDataReader::fromElement(const Element& excel) const {
    ChartRows rows;
    for (int i = 0; i < excel.getElementCount(); ++i) {
        const Element& line = *excel.getElement(i);
        std::vector<std::string> texts;
        for (int k = 0; k < line.getElementCount(); ++k) texts.push_back(textInside(*line.getElement(k)));
        rows.push_back(rowOf({texts.begin(), texts.end()}, Format::Inline));
    }
    return rows;
}
