#include "html/view/charts/ChartData.h"

#include <algorithm>
#include <cmath>
#include <ranges>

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

/// "12 400.00" and "12'400.00" are one number, too, whichever blank or apostrophe stands there.
std::string withoutGaps(std::string_view text) {
    constexpr std::string_view digits = "0123456789";
    constexpr std::string_view gaps[] = {" ", "'", "\u00A0", "\u2009", "\u202F", "\u2019"};
    std::string joined;
    while (!text.empty()) {
        const auto gap = std::ranges::find_if(gaps, [&](auto one) { return text.starts_with(one); });
        const bool isGap =
            gap != std::end(gaps) && !joined.empty() && digits.find(joined.back()) != digits.npos &&
            std::min(text.find_first_not_of(digits, gap->size()), text.size()) == gap->size() + 3;
        if (!isGap) joined += text.front();
        text.remove_prefix(isGap ? gap->size() : 1);
    }
    return joined;
}

/// Of "$120.00", "-€ 5" and "CHF 80".
std::string withoutCurrency(std::string_view text) {
    const bool isNegative = text.starts_with('-');
    std::string_view amount = text.substr(isNegative);
    for (const std::string_view sign : {"$", "€", "£", "¥", "￥"})
        if (amount.starts_with(sign)) amount.remove_prefix(sign.size());
    if (amount.size() > 3 &&
        std::ranges::all_of(amount.substr(0, 3), [](char c) { return c >= 'A' && c <= 'Z'; }))
        amount.remove_prefix(3);
    return (isNegative ? "-" : "") + std::string(trimmed(amount));
}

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

/// "12.400,50" for "12,400.50", and the other way round.
std::string withOtherSigns(std::string text) {
    for (char& c : text) c = c == ',' ? '.' : c == '.' ? ',' : c;
    return text;
}

/// What stands before the decimals, a comma or a point, where the number shows it: "1.250" doesn't.
char decimalSignOf(std::string_view cell) {
    std::string text = withoutGaps(withoutCurrency(trimmed(cell)));
    text.resize(std::min(text.find_first_not_of("0123456789,.+-"), text.size()));
    const size_t last = text.find_last_of(",.");
    if (last == text.npos || last + 1 == text.size()) return 0;
    const char sign = text[last], other = sign == ',' ? '.' : ',';
    const std::string withCommas = sign == ',' ? text : withOtherSigns(text);
    const bool hasGroups = withoutGroups(withCommas) != withCommas;
    if (text.find(sign) != last) return hasGroups ? other : 0;  // "1,250,000", and a date
    return hasGroups && text.find(other) == text.npos ? 0 : sign;
}

double numberOf(std::string_view cell, bool hasDecimalComma) {
    std::string text = withoutGaps(withoutCurrency(trimmed(cell)));
    if (hasDecimalComma) {
        const std::string other = withOtherSigns(text);
        if (text.find(',') != text.npos || withoutGroups(other) != other) text = other;
    }
    const double number = readDouble(withoutGroups(text));
    return std::isfinite(number) ? number : 0;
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

ChartRow ChartDataReader::rowOf(const Cells& cells, Format format) const {
    ChartRow row;
    if (nameColumn < cells.size()) row.name = std::string(cells[nameColumn]);
    row.cells.reserve(series.size());
    const bool isCurve = kind == ChartKind::Curve;
    for (const Series& one : series) {
        if (one.column >= cells.size()) continue;
        const std::string_view text = cells[one.column];
        ChartCell& cell = row.cells.emplace_back();
        const bool isMissing = isCurve && format == Format::Inline && text.empty();
        cell.value = isMissing ? ChartCell::Missing : numberOf(text, format == Format::CsvWithDecimalComma);
        cell.text = isCurve && format != Format::Xml ? trimmed(text) : text;
        if (one.attachment && *one.attachment < cells.size()) attach(cell, cells[*one.attachment], format);
    }
    return row;
}

/// Spreadsheets that separate by semicolons mostly write "12.400,50". Swiss ones, and programs, write
/// "12'400.50" and "12.5": one such number tells it of the whole file.
bool ChartDataReader::hasDecimalComma(const std::vector<Cells>& lines) const {
    bool hasPoint = false;
    for (const Cells& cells : lines | std::views::drop(1)) {
        for (size_t column = 0; column < cells.size(); ++column) {
            const char sign = column == nameColumn ? 0 : decimalSignOf(cells[column]);
            if (sign == ',') return true;
            hasPoint = hasPoint || sign == '.';
        }
    }
    return !hasPoint;
}

ChartRows ChartDataReader::fromCsv(std::string_view text) const {
    std::vector<Cells> lines;
    bool hasSemicolons = false;
    forEachPiece(text, "\r\n", [&](std::string_view line) {
        line = trimmed(line);
        // Spreadsheets write their separator first, and rows of cells that were emptied last.
        const bool isEmpty = line.find_first_not_of(",; ") == line.npos;
        if (lines.empty() ? line.empty() || line.starts_with("sep=") : isEmpty) return;
        if (lines.empty()) hasSemicolons = line.find(';') != line.npos && line.find(',') == line.npos;
        Cells& cells = lines.emplace_back();
        forEachPiece(line, hasSemicolons ? ";" : ",", [&](std::string_view cell) { cells.push_back(cell); });
    });
    const Format format = hasSemicolons && hasDecimalComma(lines) ? Format::CsvWithDecimalComma : Format::Csv;
    ChartRows rows;
    for (const Cells& cells : lines) rows.push_back(rowOf(cells, format));
    return rows;
}

ChartRows ChartDataReader::fromXml(const std::string& text) const {
    ChartRows rows;
    const JRef<DomElement*> root = DomParser::parseXmlText(newString(text));
    if (!root || !root->getName()->equalsIgnoreCase("excel")) return rows;
    const JRef<ArrayList*> lines = root->selectChildNodes("row");
    for (int i = 0; i < lines->length(); ++i) {
        const JRef<ArrayList*> elements = lines->at<DomElement*>(i)->selectChildNodes("cell");
        Cells cells;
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
