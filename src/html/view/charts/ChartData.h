// The rows of a chart, and how they are read from CSV text, XML text or rows in the page.
#pragma once

#include <cmath>
#include <limits>
#include <optional>
#include <string>
#include <vector>

#include "html/view/charts/ChartKind.h"
#include "os/global/AttributeLink.h"

class Element;

/// One value of a series, and what a tap on it opens.
struct ChartCell {
    static constexpr double Missing = std::numeric_limits<double>::quiet_NaN();

    double value = 0;
    std::string text;        // as written
    std::string attachment;  // a link or a note
    bool isLink = false;
    char target = LinkTargetBlank;

    /// A curve has no point there.
    bool isMissing() const { return std::isnan(value); }
};

struct ChartRow {
    std::optional<std::string> name;  // none in a row that ends before the column of names
    std::vector<ChartCell> cells;     // one for each series that the row reaches
};

using ChartRows = std::vector<ChartRow>;

/// The least and the greatest value below the header; the greatest is never below 0.
struct ValueRange {
    double least = 0;
    double greatest = 0;
};
ValueRange rangeOf(const ChartRows& rows);

/// Turns a table into a chart's rows.
struct ChartDataReader {
    struct Series {
        size_t column = 0;
        std::optional<size_t> attachment = {};
    };

    ChartKind kind = ChartKind::Column;
    size_t nameColumn = 0;
    std::vector<Series> series = {};

    /// Takes the "namecol" and "propcol" children of a "data" element.
    void parseDataTag(const Element& data);

    /// Lines end with CR LF; there is no quoting.
    ChartRows fromCsv(std::string_view text) const;
    /// <excel><row><cell>; any other document has no rows.
    ChartRows fromXml(const std::string& text) const;
    ChartRows fromElement(const Element& excel) const;

  private:
    enum class Format { Csv, CsvWithDecimalComma, Xml, Inline };
    using Cells = std::vector<std::string_view>;
    bool hasDecimalComma(const std::vector<Cells>& lines) const;
    ChartRow rowOf(const Cells& cells, Format format) const;
    void attach(ChartCell& cell, std::string_view attached, Format format) const;
};

/// The text that an element of a report holds, also as the "value" of an element in it.
std::string textInside(const Element& element);
