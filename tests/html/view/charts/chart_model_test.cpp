// Data, styles and layouts of charts, without a page. Each character is 10 wide, each line 20 high.
#include <map>

#include "html/view/charts/ChartStyleFile.h"
#include "html/view/charts/ColumnLayout.h"
#include "html/view/charts/CurveLayout.h"
#include "html/view/charts/PieLayout.h"
#include "os/global/Global.h"
#include "os/xml/DomParser.h"
#include "support/ShownPage.h"

using enum ChartKind;

namespace {

using Attributes = std::map<std::string, std::string>;

ChartStyle::Keys keysOf(const Attributes& attributes) {
    return [attributes](const char* key) { return attributes.contains(key) ? attributes.at(key) : ""; };
}
std::string same(const std::string& path) {
    return path;
}

/// Lines end with "/"; the columns after the first are the series.
Chart chartOf(ChartKind kind, std::string lines, const Attributes& layout = {}) {
    Chart chart;
    chart.style = ChartStyle(kind);
    chart.style.parseLayoutTag(keysOf(layout));
    chart.title.text = "Top", chart.titleX.text = "X", chart.titleY.text = "Y";
    ChartDataReader reader{.kind = kind};
    for (const char c : lines.substr(0, lines.find('/')))
        if (c == ',') reader.series.push_back({++chart.seriesCount});
    for (size_t at; (at = lines.find('/')) != lines.npos;) lines.replace(at, 1, "\r\n");
    chart.sharedRows = std::make_shared<ChartRows>(reader.fromCsv(lines));
    return chart;
}

std::string told(std::initializer_list<RectExt> rects) {
    std::ostringstream all;
    for (const RectExt& r : rects)
        all << (all.tellp() ? "; " : "") << r.x << ' ' << r.y << ' ' << r.width << ' ' << r.height;
    return all.str();
}

std::string told(const ChartRows& rows) {
    std::ostringstream all;
    for (const ChartRow& row : rows) {
        all << row.name.value_or("?");
        for (const ChartCell& cell : row.cells) all << ' ' << cell.value;
        all << '/';
    }
    return all.str();
}

class ChartModel : public PageTest {
    void SetUp() override { Global::getGlobal()->loadMobileInfo(); }
};

TEST_F(ChartModel, TheScaleCoversTheData) {
    using enum ScaleRule;
    const struct {
        ScaleRule rule;
        double least, greatest;
        int marks;
        double start, step;
    } cases[] = {{Rounded, 0, 7, 5, 0, 2},
                 {Rounded, 0, 2, 10, 0, 1},
                 {Rounded, 0, 0, 3, 0, 1},
                 {Rounded, 0, 345, 5, 0, 80},
                 {Rounded, 0, 1234, 4, 0, 500},
                 {Rounded, 0, 99, 9, 0, 20},
                 {Rounded, 0, 299, 3, 0, 100},
                 {Rounded, 0, 345, 0, 0, 400},
                 {Rounded, 0, 7e12, 4, 0, 2e12},
                 {Tight, 20, 99, 4, 0, 26},
                 {TightFromLeast, 20, 99, 4, 19, 21},
                 {TightFromLeast, -5, 9, 4, 0, 3},
                 {RoundedFromLeast, 60, 99, 4, 59, 20}};
    for (const auto& c : cases) {
        const ChartScale scale = ChartScale::getMarkInfo(c.rule, c.least, c.greatest, c.marks * 28 + 27, 28);
        EXPECT_EQ(std::tuple(scale.count, scale.start, scale.step), std::tuple(c.marks, c.start, c.step))
            << c.greatest;
    }
    const ChartScale scale{.step = 10, .count = 3, .stepHeight = 28};
    for (const auto& [value, height] :
         {std::pair{15.0, 42}, {1e300, 84}, {-5, -14}, {-1e300, -LongestLength}})
        EXPECT_EQ(scale.heightOf(value), height) << value;
}

TEST_F(ChartModel, OddDataGivesWhatCanBeRead) {
    const ChartDataReader reader{.series = {{2}, {1}}};
    const std::pair<const char*, const char*> csv[] = {
        {"", ""},
        {"n,1,2\r\n\r\n  a, 3.5 ,x  \r\nb,4\r\nc", "n 2 1/a 0 3.5/b 4/c/"},
        {"n,1,2\na,3,4", "n 2 1/"},
        {",nan,1e999", " 0 0/"},
        // As spreadsheets write it in much of Europe.
        {"n;1;2\r\na;1250,5;1.250\r\nb;-1.300,5;0.5", "n 2 1/a 1250 1250.5/b 0.5 -1300.5/"},
        {"n;1;2\r\na;1 250,50;-1\u202F234\u00A0567,5 €", "n 2 1/a -1.23457e+06 1250.5/"},
        {"n;1;2\r\na;1'250.50;2’100\r\nb;1.375;1,250.5", "n 2 1/a 2100 1250.5/b 1250.5 1.375/"},
        {"day;1.5;2\r\n1.5;1.375;2.250", "day 2 1.5/1.5 2250 1375/"},
        {"n;1;2;3;4\r\na;1.375;2;12.5;02.01.2027", "n 2 1/a 2 1.375/"},
        {"n,1,2\r\na,1 250.50,2 3", "n 2 1/a 2 1250.5/"},
        {"sep=;\r\nn;1;2\r\na;€ 1.120,50;CHF 80\r\n;;", "n 2 1/a 80 1120.5/"},
        {"n,1,2\r\na,$1200.50,-£5\r\n,,", "n 2 1/a -5 1200.5/"},
        {",,\r\na,3,4", " 0 0/a 4 3/"}};
    for (const auto& [text, rows] : csv) EXPECT_EQ(told(reader.fromCsv(text)), rows) << text;
    const std::pair<const char*, const char*> xml[] = {
        {"<EXCEL><row><cell>a</cell><x/><cell>7</cell><cell/></row><row/></EXCEL>", "a 0 7/?/"},
        {"<excel><row><cell/><cell>-12,400.5</cell><cell>1,234,567</cell></row><row><cell/><cell>36,5</cell>"
         "<cell>0,125</cell></row><row><cell/><cell>1,250,5</cell><cell>1250</cell></row></excel>",
         " 1.23457e+06 -12400.5/ 0 36/ 1250 1/"},
        {"<table><row><cell>a</cell></row></table>", ""},
        {"a,b", ""}};
    for (const auto& [text, rows] : xml) EXPECT_EQ(told(reader.fromXml(text)), rows) << text;
}

TEST_F(ChartModel, AttachmentsAreLinksOrNotes) {
    const struct {
        ChartKind kind;
        bool isXml;
        std::string cell, outcome;
    } cases[] = {{Column, false, "res:a.xhtml;_TOP", "link res:a.xhtml 3"},
                 {Column, false, "tel:1;other", "link tel:1 1"},
                 {Column, false, "a.xhtml;_top", "note a.xhtml;_top"},
                 {Column, true, "resume", "link resume 1"},
                 {Pie, false, "system", "link system 1"},
                 {Pie, true, "resume", "note resume"},
                 {Curve, false, "resume", "note resume"},
                 {Curve, false, "https://a/b;_self", "link https://a/b 0"},
                 {Column, false, "javascript:a()", "link javascript:a() 1"}};
    for (const auto& c : cases) {
        const ChartDataReader reader{.kind = c.kind, .series = {{0, 1}}};
        const ChartRows rows =
            c.isXml ? reader.fromXml("<excel><row><cell/><cell>" + c.cell + "</cell></row></excel>")
                    : reader.fromCsv("1," + c.cell);
        const ChartCell& cell = rows.at(0).cells.at(0);
        EXPECT_EQ(cell.isLink ? "link " + cell.attachment + " " + std::to_string(cell.target)
                              : "note " + cell.attachment,
                  c.outcome);
    }
}

TEST_F(ChartModel, ClassesAreFoundByName) {
    const struct {
        ChartKind kind;
        const char *second, *asked;
        LegendPlace legend;
    } cases[] = {{Column, "b", "B", LegendPlace::Right},
                 {Column, "A", "C", LegendPlace::Top},
                 {Pie, "A", "", LegendPlace::Top},
                 {Curve, "a", "C", LegendPlace::Right},
                 {Curve, "B", "C", LegendPlace::Hidden}};
    for (const auto& c : cases) {
        const std::string group = nameOf(c.kind);
        const ChartStyleFile file(DomParser::parseXmlText(
            newString("<r><layoutclasses><" + group +
                      "><layout class='Z' proparea='top' namearea='top'/><layout class='" + c.second +
                      "' proparea='RIGHT' namearea='right'/></" + group + "></layoutclasses></r>")));
        ChartStyle style(c.kind);
        file.apply(c.asked, c.asked, style, same);
        EXPECT_EQ(style.legend, c.legend) << group << ' ' << c.asked;
    }
}

TEST_F(ChartModel, PalettesFallBackAsEachChartDoes) {
    constexpr unsigned Red = 0xffff0000, Blue = 0xff0000ff, Black = 0xff000000;
    const std::vector<unsigned> builtIn = ChartStyle(Column).palette;
    const struct {
        ChartKind kind;
        bool isClass;
        std::string colors;
        std::vector<unsigned> palette;
    } cases[] = {{Column, true, "#ff0000;", {}},
                 {Column, true, "#ff0000;what", {Red, Black}},
                 {Pie, true, "", {Black}},
                 {Curve, true, "#ff0000", {Red}},
                 {Column, false, "#ff0000;transparent;#0000ff;", {Red, Blue}},
                 {Pie, false, "#ff0000; #0000ff", {Red, Blue}},
                 {Pie, false, "#ff0000;transparent", builtIn},
                 {Curve, false, "#ff0000;what", builtIn},
                 {Curve, false, "", {}}};
    for (const auto& c : cases) {
        ChartStyle style(c.kind);
        const auto keys =
            keysOf({{"columncolors", c.colors}, {"sectorcolors", c.colors}, {"curvecolors", c.colors}});
        c.isClass ? style.parseColorClass(keys, same) : style.parseColorTag(keys, same);
        EXPECT_EQ(style.palette, c.palette) << c.colors;
        EXPECT_EQ(style.backgroundColor, c.isClass ? Black : 0);
    }
}

TEST_F(ChartModel, ThePageChangesSingleKeysOfAClass) {
    ChartStyle style(Column);
    style.parseLayoutClass(keysOf({{"ystyle", "original"},
                                   {"showline", "TRUE"},
                                   {"column", "2em"},
                                   {"columnspace", "0.5em"},
                                   {"columnlabelformat", "$value kg"}}));
    style.parseLayoutTag(keysOf({{"columnwidth", "3"}, {"columnspace", "3"}}));
    EXPECT_EQ(std::tuple(style.scaleRule, style.showLine, style.columnWidth, style.columnSpace),
              std::tuple(ScaleRule::Rounded, true, 1.0, 0.5));
    EXPECT_EQ(style.labelOf(12.04) + style.labelOf(-2.5), "12 KG-2.5 KG");
    style.parseLayoutTag(keysOf({{"columnlabelformat", "%"}}));
    EXPECT_FALSE(style.labelShowsValue);
    for (const auto& [text, width] : {std::pair{"3px", 3}, {"9", 5}, {"0px", 1}, {"wide", 1}}) {
        style.parseLayoutTag(keysOf({{"curveline", text}}));
        EXPECT_EQ(style.curveLineWidth, width) << text;
    }
}

TEST_F(ChartModel, ColumnsShareTheRoomWithTitlesAndLegend) {
    const struct {
        Attributes layout;
        const char* places;  // plot, the second column of the second row, the last symbol of the legend
    } cases[] = {{{{"proparea", "bottom"}}, "25 5 280 150; 121 68 14 87; 147 177 16 16"},
                 {{{"proparea", "top"}, {"showtitle", "true"}}, "25 45 280 130; 121 105 14 70; 147 27 16 16"},
                 {{{"proparea", "right"}, {"showtitlex", "true"}, {"showtitley", "true"}},
                  "70 5 180 150; 166 68 14 87; 237 93 16 16"},
                 {{{"xstyle", "excel"}, {"columnwidth", "9em"}}, "60 5 240 130; 282 65 56 70; 2 177 16 16"}};
    for (const auto& c : cases) {
        const ColumnLayout layout =
            measureArea(chartOf(Column, "n,A,Bb/x,39,-4/y,1,25", c.layout), {300, 200});
        EXPECT_EQ(told({layout.plot, layout.values[2][1], layout.legend.entries().back().symbol}), c.places);
    }
}

TEST_F(ChartModel, CurvesShareTheRoomWithTitlesAndLegend) {
    const struct {
        Attributes layout;
        const char* places;  // plot, the second mark of the second row, the last text of the legend
    } cases[] = {
        {{{"proparea", "bottom"}, {"showtitle", "true"}}, "25 25 270 130; 83 77 16 16; 193 175 20 20"},
        {{{"proparea", "right"}, {"showtitley", "true"}}, "42 5 180 170; 100 67 16 16; 275 96 20 20"},
        {{{"xstyle", "excel"}}, "98 5 197 130; 156 57 16 16; 58 175 40 20"}};
    for (const auto& c : cases) {
        const CurveLayout layout =
            layOutCurves(chartOf(Curve, "n,A,Bb/x,39,-4/y,1,25", c.layout), {300, 200});
        EXPECT_EQ(told({layout.plot, layout.values[2][1], layout.legend.entries().back().text}), c.places);
        EXPECT_LT(rightOf(layout.nameTextOf(1)), layout.nameTextOf(2).x) << "names keep clear of each other";
    }
}

TEST_F(ChartModel, ALongTitleBesideTheScaleLeavesThePlotItsRoom) {
    for (const char* title : {"Unit", "Temperatures", "数量单位个"}) {
        Chart columns = chartOf(Column, "n,A/x,39", {{"showtitley", "true"}});
        Chart curves = chartOf(Curve, "n,A/x,39", {{"showtitley", "true"}});
        columns.titleY.text = curves.titleY.text = title;
        EXPECT_EQ(measureArea(columns, {300, 200}).titleY.width, 40) << title;
        EXPECT_EQ(layOutCurves(curves, {300, 200}).titleY.width, 40) << title;
    }
}

TEST_F(ChartModel, AFewRowsFillAWideChart) {
    const char* const data = "n,A/x,39/y,25/z,12";
    const Extent tablet{1000, 600};
    const Chart columns = chartOf(Column, data, {}), curves = chartOf(Curve, data, {});
    for (const auto& [what, last] : {std::pair{"columns", measureArea(columns, tablet).values[3][0]},
                                     {"preview of columns", reMeasureArea(columns, tablet).values[3][0]},
                                     {"curves", layOutCurves(curves, tablet).values[3][0]},
                                     {"preview of curves", layOutAllCurves(curves, tablet).values[3][0]}})
        EXPECT_GT(last.x, 700) << what;
}

TEST_F(ChartModel, RowsKeepTheirPlacesWhenTheNumbersGrow) {
    const auto way = [](const auto& layout) { return layout.values[4][0].x - layout.values[1][0].x; };
    for (int width = 300; width < 1000; width += 20) {
        const std::string small = "n,A/a,1/b,2/c,3/d,5", large = small + "000000";
        const Extent size{width, 400};
        EXPECT_NEAR(way(measureArea(chartOf(Column, small), size)),
                    way(measureArea(chartOf(Column, large), size)), 60)
            << width;
        EXPECT_NEAR(way(layOutCurves(chartOf(Curve, small), size)),
                    way(layOutCurves(chartOf(Curve, large), size)), 60)
            << width;
    }
}

TEST_F(ChartModel, LongNamesLeaveRoomToTheRest) {
    const std::string name = "a very long name of some region";
    for (const std::string& rows :
         {"/" + name + ",5/" + name + ",7", "/" + name + ",5" + "/x,1/x,1/x,1/x,1/x,1"}) {
        const Chart columns = chartOf(Column, "n,A" + rows, {}), curves = chartOf(Curve, "n,A" + rows, {});
        EXPECT_GE(measureArea(columns, {300, 200}).scale.count, 2) << rows;
        EXPECT_GE(layOutCurves(curves, {300, 200}).scale.count, 2) << rows;
        const PieLayout pie = layOutPie(chartOf(Pie, "n,A" + rows, {{"labelformat", "$name"}}), {300, 200});
        EXPECT_GE(pie.sectors[0].label.x, 0) << rows;
    }
    std::string many = "n,A";
    for (int i = 0; i < 60; ++i) many += "/" + name + ",1";
    EXPECT_GT(layOutPie(chartOf(Pie, many, {{"namearea", "bottom"}}), {300, 200}).radius, 40);
    // One of two lines stands beside its colour.
    EXPECT_EQ(ChartFont().measure("Sales\n2026", 300), (Extent{50, 40}));
}

TEST_F(ChartModel, APreviewHasRoomForEverything) {
    std::string header = "n", row = "a long name";
    for (int i = 0; i < 50; ++i) header += ",series " + std::to_string(i), row += ",9000000000";
    for (const ChartKind kind : {Column, Curve}) {
        for (const char* place : {"top", "bottom", "right"}) {
            const Chart chart = chartOf(kind, header + "/" + row + "/" + row, {{"proparea", place}});
            const AxisLayout layout = kind == Column ? AxisLayout(reMeasureArea(chart, {320, 400}))
                                                     : AxisLayout(layOutAllCurves(chart, {320, 400}));
            EXPECT_GE(layout.scale.count, 5);
            EXPECT_LE(rightOf(layout.nameOf(2)), rightOf(layout.plot)) << place;
            for (const auto& entry : layout.legend.entries()) {
                RectExt common;
                common.intersect(entry.text, layout.plot);
                EXPECT_EQ(common.width * common.height, 0) << place;
                EXPECT_LE(bottomOf(entry.text), layout.size.height) << place;
            }
        }
    }
}

TEST_F(ChartModel, APieStaysInsideWhereverItsNamesStand) {
    for (const char* place : {"top", "bottom", "left", "right"})
        for (const int height : {90, 200, 600}) {
            const Chart chart = chartOf(Pie, "n,v/a,1/b,1", {{"namearea", place}, {"showtitle", "true"}});
            const PieLayout pie = layOutPie(chart, {300, height});
            EXPECT_GE(pie.center.y - pie.radius, bottomOf(pie.title)) << place << " " << height;
            EXPECT_LE(pie.center.y + pie.radius, height) << place << " " << height;
        }
}

TEST_F(ChartModel, SectorsTakeTheirShares) {
    const std::pair<const char*, const char*> cases[] = {{"a,5", "0-360 100% "},
                                                         {"a,1/b,2", "0-120 33.3% 120-360 66.6% "},
                                                         {"a,7/b,3", "0-252 70% 252-360 30% "},
                                                         {"a,3/b,-1/c/d,2", "0-270 75% 270-360 25% "},
                                                         {"a,1/b,-1", ""},
                                                         {"a,0/b,x", ""}};
    for (const auto& [rows, sectors] : cases) {
        const PieLayout pie = layOutPie(
            chartOf(Pie, std::string("n,v/") + rows, {{"labelformat", "$percent"}, {"namearea", "left"}}),
            {400, 300});
        std::ostringstream all;
        for (const PieSector& one : pie.sectors)
            if (one.share > 0)
                all << one.startAngle << '-' << one.endAngle << ' ' << one.labelLines.at(0) << ' ';
        EXPECT_EQ(all.str(), sectors);
        EXPECT_EQ(pie.legend.entries().size(), pie.sectors.size());
    }
}

TEST_F(ChartModel, AFigureStandsWithItsOwnShapeAndInOneLine) {
    const PieLayout pie =
        layOutPie(chartOf(Pie, "n,v,w/a,100,10/b,50,90", {{"labelformat", "$value"}, {"namearea", "left"}}),
                  {400, 300});
    EXPECT_EQ(pie.sectors[0].labelLines.at(0) + " " + pie.sectors[1].labelLines.at(0), "10 90");
    const ColumnLayout columns =
        measureArea(chartOf(Column, "n,v/a,1250/b,12.5/c,980/d,7", {{"xstyle", "excel"}}), {320, 300});
    ASSERT_EQ(columns.tableLines.size(), 1u);
    EXPECT_LT(columns.tableLines[0].height, 30) << "two lines";
}

TEST_F(ChartModel, APieIsPlacedColouredAndHit) {
    const Chart two = chartOf(Pie, "n,v/a,1/b,1", {{"labelformat", "$name"}, {"namearea", "right"}});
    EXPECT_EQ(getPreferHeight(two, 400), 300);
    const PieLayout pie = layOutPie(two, {400, 300});
    EXPECT_EQ(told({{pie.center.x, pie.center.y, pie.radius, 0},
                    pie.sectors[0].label,
                    pie.sectors[1].label,
                    pie.legend.entries()[1].text}),
              "150 153 144 0; 280 139 10 14; 10 153 10 14; 308 146 10 20");
    const std::pair<PointExt, std::optional<size_t>> taps[] = {
        {{150, 20}, 0}, {{150, 290}, 0}, {{149, 20}, 1}, {{150, 153}, {}}, {{10, 10}, {}}};
    for (const auto& [point, sector] : taps)
        EXPECT_EQ(pie.sectorAt(point), sector) << point.x << ',' << point.y;

    // Ordinary sectors keep their labels, side by side.
    const Chart seven = chartOf(Pie, "n,v/North,30/South,5/East,6/West,20/Centre,4/Abroad,25/Online,10",
                                {{"labelformat", "$name$percent"}, {"namearea", "bottom"}});
    for (const int width : {280, 320, 600}) {
        const std::vector<PieSector> sectors = layOutPie(seven, {width, width}).sectors;
        for (size_t i = 0; i < sectors.size(); ++i) {
            EXPECT_GT(sectors[i].label.width, 0) << width << ", " << i;
            for (size_t k = 0; k < i; ++k) {
                RectExt common;
                common.intersect(sectors[i].label, sectors[k].label);
                EXPECT_TRUE(common.width <= 0 || common.height <= 0) << width << ", " << i << ", " << k;
            }
        }
    }

    const Chart six = chartOf(Pie, "n,v/a,1/b,1/c,1/d,1/e,1/f,1");
    EXPECT_EQ(layOutPie(six, {100, 100}).sectors.back().color, six.style.palette[1]);
}

}  // namespace
