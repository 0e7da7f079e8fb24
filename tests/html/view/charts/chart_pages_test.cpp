// Charts, sheets and canvases in the running client.
#include "event/CallbackEvent.h"
#include "html/view/charts/AxisChartView.h"
#include "html/view/charts/CurveLayout.h"
#include "html/view/charts/PieChart.h"
#include "html/view/charts/SheetView.h"
#include "platform/graphics/UIColor.h"
#include "platform/graphics/UIImage.h"
#include "platform/services/OtherPrograms.h"
#include "platform/views/KeyAnswers.h"
#include "server/StandInServer.h"
#include "support/PageClient.h"

namespace {

constexpr char Blue[] = "#2F7DE1";  // the first colour of the shipped classes

std::string report(const std::string& type, const std::string& source, const std::string& more = "") {
    return "<report id='chart' type='" + type + "chart' style='height:300'>" + source +
           "<data><namecol>$a</namecol><propcol attachcol='C'>$B</propcol><propcol>B</propcol></data>" +
           more + "</report>";
}

std::string inlineRows(const std::vector<std::string>& attachments) {
    std::string rows = "<row><c>name</c><c>Sold</c></row>";
    for (size_t i = 0; i < attachments.size(); ++i)
        rows += "<row><c>" + std::to_string(i + 51) + "</c><c>5</c><c>" + attachments[i] + "</c></row>";
    return "<source><excel>" + rows + "</excel></source>";
}

class ChartPages : public PageClient {
  protected:
    void showBody(const std::string& body, LaunchArguments options = {}) {
        showPage("<body style='padding:0;background-color:#00ff00'>" + body + "</body>", options);
    }
    static AxisChartView& shownChart() {
        ArrayList charts;
        activePage()->getViews(charts, TagReport);
        return dynamic_cast<AxisChartView&>(*charts.at<View*>(0));
    }
    static PointExt middleOf(size_t row) {
        AxisChartView& chart = shownChart();
        const RectExt value = chart.layout().values.at(row).at(0);
        const PointExt corner = chart.GetScreenPoint(), scrolled = chart.GetContentOffSet();
        return {corner.x - scrolled.x + value.x + value.width / 2,
                corner.y - scrolled.y + value.y + value.height / 2};
    }
    void tapValue(size_t row) {
        const PointExt at = middleOf(row);
        tapAt(at.x, at.y);
    }
    static bool shows(const std::string& text) { return placeOf(text) != "none"; }
};

class AxisCharts : public ChartPages, public testing::WithParamInterface<const char*> {};
INSTANTIATE_TEST_SUITE_P(Both, AxisCharts, testing::Values("column", "curve"));

TEST_P(AxisCharts, ThePreviewScrollsAndOpensLinksAndNotes) {
    std::vector<std::string> attachments(30);
    attachments[0] = "javascript:hear('first')";
    attachments[29] = "&lt;b&gt; &amp; \"";
    showBody(report(GetParam(), inlineRows(attachments)));
    const JRef<HtmlPage*> page = activePage();
    const PointExt first = middleOf(1);
    EXPECT_EQ(colorAt(first.x, first.y), Blue);
    EXPECT_TRUE(shows("Sold") && shows("51") && !shows("80"));

    tapValue(1);
    const JRef<HtmlPage*> preview = activePage();
    ASSERT_NE(preview.get(), page.get());
    tapValue(2);
    tapValue(1);
    EXPECT_EQ(activePage().get(), preview.get());

    wheel(100, 200, {5000, 0});
    ASSERT_TRUE(shows("80") && !shows("51"));
    tapValue(30);
    EXPECT_TRUE(activePage()->isPopup);
    EXPECT_TRUE(painted().find("<b> &") != std::string::npos) << painted();
    tapAt(5, 440);
    rotate("landscape");
    EXPECT_EQ(shownChart().rect.width, 480);
    rotate("portrait");
    tapAt(20, 20);
    ASSERT_EQ(activePage().get(), page.get());
    EXPECT_EQ(heard(), "first");
    EXPECT_EQ(colorAt(first.x, first.y), Blue);
}

TEST_F(ChartPages, TwoCurvesThatMeetBothTellTheirNotes) {
    showBody(
        "<report id='chart' type='curvechart' style='height:300'><source><excel>"
        "<row><c>name</c><c>Sold</c><c>Made</c></row><row><c>May</c><c>5</c><c>5</c><c>north</c><c>south</c>"
        "</row></excel></source><data><namecol>$a</namecol><propcol attachcol='D'>$B</propcol>"
        "<propcol attachcol='E'>$C</propcol></data></report>");
    tapValue(1);
    tapValue(1);
    EXPECT_TRUE(shows("south")) << painted();
    tapAt(5, 440);
    EXPECT_TRUE(shows("north") && !shows("south")) << painted();
}

TEST_P(AxisCharts, TitlesAndATableOfValuesStandAroundThePlot) {
    showBody(
        report(GetParam(), inlineRows({"", ""}),
               "<title><titletop>Top</titletop><titlex>X</titlex><titley>Y</titley></title><biconfig>"
               "<layout showtitle='true' showtitlex='true' showtitley='false' xstyle='excel'/></biconfig>"));
    const std::string all = painted();
    EXPECT_TRUE(all.starts_with("Top ") && all.ends_with(" 51 52 Sold 5 5 X") && !shows("Y")) << all;
}

TEST_P(AxisCharts, TheScaleStaysOutOfALongTitle) {
    showBody(report(GetParam(), inlineRows({"", ""}),
                    "<title><titletop>" + std::string(31, 'T') +
                        "</titletop></title><biconfig><layout showtitle='true'/></biconfig>"));
    for (int height = 300; height > 272; height -= 4) {
        script("$('chart').style.height = " + std::to_string(height));
        const std::vector<PaintedText> texts = screenTexts();  // the top mark's number comes next
        EXPECT_GE(texts.at(1).frame.origin.y, texts.at(0).frame.bottom()) << height << ": " << texts[1].text;
    }
}

TEST_P(AxisCharts, APreviewOutlivesItsChart) {
    showBody("<div id='box'>" + report(GetParam(), inlineRows({"javascript:hear(1)"})) + "</div>");
    script("window.setTimeout(\"$('box').innerHTML = ''\", 100)");
    tapValue(1);
    command(R"({"do":"gc"})");
    tapValue(1);
    EXPECT_TRUE(shows("51"));
    tapAt(20, 20);
    EXPECT_EQ(heard(), "1") << "its links still reach the page";
}

TEST_F(ChartPages, TheFirstNumberOfColumnsStandsOnItsLine) {
    showBody(report("column", inlineRows({""})));
    const std::vector<PaintedText> texts = screenTexts();
    const auto frameOf = [&](const char* text) {
        return std::ranges::find(texts, text, &PaintedText::text)->frame;
    };
    EXPECT_LE(frameOf("0").bottom(), frameOf("51").origin.y);  // a name, right below the line
}

TEST_F(ChartPages, WithoutDataNothingIsPaintedOrOpened) {
    showBody("<div id='box'/>");
    write("one.csv", "a,b\n1,2\n");
    const JRef<HtmlPage*> page = activePage();
    for (const char* type : {"column", "pie", "curve"}) {
        for (const std::string& markup :
             {report(type, "<source type='csv' src='res:missing.csv'/>", "<biconfig/>"),
              report(type, "<source type='xml' src='sys:one.csv'/>"), report(type, "<source><a/></source>"),
              std::string("<report ispreview='true' type='") + type + "chart'/>"}) {
            script("$('box').innerHTML = \"" + markup + "\"");
            tapAt(100, 100);
            EXPECT_EQ(colorAt(100, 100) + painted(), "#00FF00") << markup;
            EXPECT_EQ(activePage().get(), page.get());
        }
    }
}

TEST_F(ChartPages, AnEmptyCellLeavesAGapInItsOwnCurve) {
    showBody(
        "<report type='curvechart' style='height:300'><source><excel>"
        "<row><c>-</c><c>Shop</c><c>Web</c></row><row><c>a</c><c/><c>7</c></row><row><c>b</c><c>5</c><c/></"
        "row>"
        "</excel></source><data><namecol>$A</namecol><propcol>$B</propcol><propcol>$C</propcol></data></"
        "report>");
    const auto& layout = static_cast<const CurveLayout&>(shownChart().layout());
    const auto marks = [&](size_t row) { return std::pair(layout.hasMark(row, 0), layout.hasMark(row, 1)); };
    EXPECT_EQ(marks(1), std::pair(false, true));
    EXPECT_EQ(marks(2), std::pair(true, false));
    EXPECT_EQ(painted().find("nan"), std::string::npos);
}

TEST_F(ChartPages, TextsMayStandInTheValueOfAnElement) {
    showBody(report("column",
                    "<source><excel><row><c>-</c><c>Sold</c></row><row><c><i value='Tea'/></c><c><input "
                    "value='70'/></c></row></excel></source>",
                    "<title><titletop><b value='Top'/></titletop></title><biconfig><layout showtitle='true'/>"
                    "</biconfig>"));
    EXPECT_TRUE(shows("Top") && shows("Tea") && shows("80")) << painted();
}

TEST_F(ChartPages, DataOfAChineseSpreadsheetKeepsItsNames) {
    showBody("<div id='box'/>");
    write("gbk.csv", "n,Sold\r\n\xB1\xB1\xBE\xA9,1\r\n");
    script("$('box').innerHTML = \"" + report("column", "<source type='csv' src='sys:gbk.csv'/>") + "\"");
    EXPECT_TRUE(shows("北京")) << painted();
}

TEST_F(ChartPages, ASectorActsAtOnce) {
    showBody(report("pie", inlineRows({"javascript:hear('right')", "Left"}),
                    "<biconfig><color sectorcolors='#ff0000;#0000ff'/></biconfig>"));
    EXPECT_EQ(colorAt(200, 100) + colorAt(120, 100), "#FF0000#0000FF");
    EXPECT_TRUE(shows("50%") && shows("52"));
    touch("down", 200, 100);
    EXPECT_EQ(colorAt(160, 100), "#FFCB2E");
    touch("up", 200, 100);
    tapAt(5, 5);
    EXPECT_EQ(heard(), "right");
    EXPECT_NE(colorAt(160, 100), "#FFCB2E");
    tapAt(120, 100);
    EXPECT_TRUE(shows("Left"));
}

TEST_F(ChartPages, ASectorActsAfterTheEditThatItEnds) {
    const std::string link = "javascript:hear('cut')";
    showBody("<input id='a' onchange=\"hear('counted')\"/>" + report("pie", inlineRows({link, link})));
    script("$('a').setFocus()");
    wait();
    Display::main().typeText("7");
    tapAt(200, 160);
    EXPECT_EQ(heard(), "counted cut");
}

TEST_F(ChartPages, AClearedPieKeepsOnlyItsSectors) {
    showBody(
        report("pie", inlineRows({"", ""}), "<biconfig><color sectorcolors='#ff0000;#0000ff'/></biconfig>"));
    ASSERT_TRUE(shows("50%") && shows("52"));
    view<PieChart>("chart").clearStatus();
    wait();
    EXPECT_FALSE(shows("50%") || shows("52"));
    EXPECT_EQ(colorAt(200, 100) + colorAt(120, 100), "#FF0000#0000FF");
}

TEST_F(ChartPages, FetchedDataIsShownButRunsNothingAndIsNotKept) {
    write("server/files/a.csv", "n,Sold\r\nr1,1,javascript:hear(1)\r\nr2,1,tel:42\r\n");
    standin::StandInServer server(file("server"));
    LaunchArguments options;
    options.server = server.address();
    const std::string source = "<source type='csv' src='http://any.example/a.csv'/>";
    showBody(report("pie", source) + report("curve", source) + "<div id='box'>" + report("column", source) +
                 "</div>",
             options);
    script("$('box').innerHTML = ''");
    command(R"({"do":"settle","ms":120000})");
    wait();
    EXPECT_EQ(colorAt(200, 100), "#EFDDD9");
    EXPECT_TRUE(shows("6")) << painted();  // of the curves' scale
    tapAt(200, 100);
    tapAt(120, 100);
    EXPECT_EQ(heard(), "");
    EXPECT_NE(read("kestclient.log").find("\"javascript:hear(1)\" of a chart isn't followed"),
              std::string::npos);
    EXPECT_EQ(OtherPrograms::shared().opened().back(), "tel:42");
    for (const char* folder : {"/data/download", "/data/downloadcache/normal"})
        EXPECT_EQ(
            NSFileManager::contentsOfFolder(root() + folder).value_or(std::vector<std::string>()).size(), 0u)
            << folder;
}

TEST_F(ChartPages, SlowDataHoldsUpNoPage) {
    standin::StandInServer server(file("server"));
    LaunchArguments options;
    options.server = server.address();
    showBody("<div id='box'/>", options);
    script("new Ajax('http://x/hello', 'GET', '', () => hear(1), () => hear(1)).send()");
    const auto comes = [&](const char* command, size_t count) {
        return RunLoop::main().runWhile([&] { return server.requests(command).size() < count; }, 20);
    };
    EXPECT_TRUE(RunLoop::main().runWhile([this] { return heard().empty(); }, 20));
    server.addRule({.when = {{"cmd", "DOWNLOAD"}}, .silent = true});
    std::string charts;
    for (const char name : {'a', 'b', 'c', 'd'}) {
        charts += report("pie", std::string("<source type='csv' src='http://x/") + name + ".csv'/>");
        charts.replace(charts.rfind("height:300"), 10, "height:90");  // in sight together
    }
    script("$('box').innerHTML = `" + charts + "`");
    EXPECT_TRUE(comes("DOWNLOAD", 4));
    script("open('http://x/next.xhtml')");
    EXPECT_TRUE(comes("URLREQ", 1));
}

TEST_F(ChartPages, WithoutANetworkATimerThatShowsThemAnewTellsNothing) {
    showBody("<div id='box'/>");
    const std::string chart = report("pie", "<source type='csv' src='http://any.example/a.csv'/>");
    script("setInterval(() => $('box').innerHTML = `" + chart + "`, 5000)");
    feed("network", R"("none")");
    wait(12000);
    EXPECT_FALSE(activePage()->isPopup) << painted();
}

TEST_F(ChartPages, DataThatWasRefusedComesWhenItsPageIsSeenAgain) {
    write("server/files/a.csv", "n,Sold\r\nr1,1\r\nr2,1\r\n");
    standin::StandInServer server(file("server"));
    server.addRule({.when = {{"cmd", "DOWNLOAD"}},
                    .headers = {{"Content-Type", "text/xml"}, {"Content-Disposition", ""}},
                    .body = "<fault><faultcode>1001</faultcode></fault>"});
    LaunchArguments options;
    options.server = server.address();
    showBody(report("pie", "<source type='csv' src='http://any.example/a.csv'/>"), options);
    const auto settle = [this] { wait(), command(R"({"do":"settle","ms":120000})"), wait(); };
    settle();
    EXPECT_EQ(painted(), "Note  Error code:1001 OK");
    command(R"({"do":"key","name":"Return"})");
    settle();
    script("openData('<html><body>login</body></html>', true)");
    settle();
    server.reset();
    script("close()");
    settle();
    EXPECT_EQ(colorAt(200, 100), "#EFDDD9") << painted();
}

TEST_F(ChartPages, HalfOfTheRowsIsToldAndAllOfThemComeWhenThePageIsSeenAgain) {
    const std::string row = "<row><cell>a</cell><cell>1</cell></row>",
                      rows = "<excel>" + row + row + row + "</excel>";
    standin::StandInServer server(file("server"));
    LaunchArguments options;
    options.server = server.address();
    const auto settle = [this] { wait(), command(R"({"do":"settle","ms":120000})"), wait(); };
    for (const char* type : {"text/xml", "application/octet-stream", "application/vnd.ms-excel"}) {
        const auto answerWith = [&](const std::string& data) {
            server.addRule({.when = {{"cmd", "DOWNLOAD"}},
                            .headers = {{"Content-Type", type}, {"Content-Disposition", ""}},
                            .body = data});
        };
        answerWith(rows.substr(0, rows.size() - 20));
        showBody(report("pie", "<source type='xml' src='http://any.example/a.xml'/>"), options);
        settle();
        EXPECT_EQ(painted(), "Note The server didn't send the file. OK") << type;
        answerWith(rows);
        command(R"({"do":"key","name":"Return"})");
        settle();
        script("openData('<html><body>other</body></html>', true)");
        settle();
        script("close()");
        settle();
        EXPECT_EQ(colorAt(200, 100), "#EFDDD9") << type << ": " << painted();
    }
}

TEST_F(ChartPages, ASheetIsEditedInPlace) {
    showBody("<sheet id='s' width='200' height='120'> a |$p$xp||d|\n\ne</sheet>");
    const SheetView& sheet = view<SheetView>("s");
    EXPECT_EQ(frames("s"), "0 0 200 120");
    EXPECT_EQ(painted(), "a |$p d e");
    EXPECT_EQ(sheet.grid().size(), (Extent{24 + 34 + 24 + 24, 25 + 20 + 25}));

    const auto type = [&](const std::string& text) { command(R"({"do":"type","text":")" + text + "\"}"); };
    tapAt(5, 5);
    type("bcde");
    tapAt(150, 110);  // outside the grid
    type("f");
    tapAt(90, 60);  // a place that its row doesn't reach
    EXPECT_EQ(painted(), "abcdef |$p d e");
    EXPECT_EQ(sheet.selected(), (SheetCell{2, 3}));
    EXPECT_EQ(colorAt(64 + 34 + 24, 60), "#000000");
    tapAt(130, 60);
    tapAt(5, 5);
    EXPECT_EQ(painted(), "abcdef |$p d e");

    CallbackEvent answer;
    answer.texts[0] = newString("told");
    view("s").handleEvent(answer);
    EXPECT_EQ(painted(), "told |$p d e");

    const auto key = [&](const std::string& name) { command(R"({"do":"key","name":")" + name + "\"}"); };
    tapAt(5, 5);
    type("1");
    key("Tab");
    type("2");
    key("Escape");
    EXPECT_EQ(painted(), "told1 |$p d e");
    EXPECT_EQ(sheet.selected(), (SheetCell{0, 1}));
}

TEST_F(ChartPages, ADoubleClickOnACellOfASheetEditsIt) {
    showBody("<sheet id='s' width='200' height='120'>a|b\nc|d</sheet>");
    for (const char* phase : {"down", "up", "down", "up"}) touch(phase, 30, 30);
    wait();
    command(R"({"do":"type","text":"1"})");
    tapAt(5, 5);
    EXPECT_EQ(painted(), "a b c d1");
}

TEST_F(ChartPages, ChineseHeadingsOfASheetLeaveRoomForItsNumbers) {
    showBody("<sheet id='s'>价格|a\n12.50|b</sheet>");
    EXPECT_EQ(view<SheetView>("s").grid().size().width, 54 + 24);
}

TEST_F(ChartPages, ASheetIsLeftWithItsTab) {
    showBody(
        "<page id='one' show='true'><sheet id='s' height='120'>a|b</sheet></page><page id='two'>Two</page>");
    tapAt(5, 5);
    Display::main().typeText("b");
    script("$('two').show()");
    Display::main().typeText("c");
    wait();
    EXPECT_EQ(painted(), "Two");
    script("$('one').show()");
    wait();
    EXPECT_EQ(painted(), "ab b");
}

TEST_F(ChartPages, ASheetScrollsToTheCellThatIsChosenOrEdited) {
    std::string rows;
    for (int i = 0; i < 20; ++i) rows += "aaaaaa|bbbbbb|cccccc\n";  // cells of 64 by 25
    showBody("<sheet id='s' width='100' height='300'>" + rows + "</sheet>");
    tapAt(90, 260);
    EXPECT_EQ(view("s").GetContentOffSet(), PointExt(28, 0));
    tapAt(90, 260);
    EXPECT_EQ(view("s").GetContentOffSet(), PointExt(28, 250 - 140));
    tapAt(5, 5);
    EXPECT_EQ(view("s").GetContentOffSet(), PointExt(0, 110));
}

TEST_F(ChartPages, ScriptsDrawOnACanvas) {
    showBody("<canvas id='c' width='100' height='50'/><canvas id='plain'/>");
    EXPECT_EQ(frames("c plain"), "0 0 100 50; 0 50 320 100");
    write("apps/demo@kest/page/blue.png",
          std::string(UIImage::imageWithColor(UIColor::blueColor(), {2, 2})->pngData().view()));
    script("var c = $('c'), r = c.getClientRect(); c.width = 7; c.title = 't'");
    expectValues({{"[c.width, c.title, r.height, $('plain').getClientRect().width]", "100,t,50,0"},
                  {"r.x = 2.7; r.y = '25'; [r.x, r.y]", "0,25"}});
    const struct {
        const char* code;
        int x, y;
        const char* color;
    } cases[] = {{"c.fillRect('#ff0000', r)", 50, 30, "#FF0000"},
                 {"c.fillRect('#0000ff', {x: 0}); c.fillRect('#0000ff', c); c.drawImage('res:no.png', r)", 50,
                  30, "#FF0000"},
                 {"c.drawLine('#0000ff', 0, 9.6, 99, 9.6, 10)", 50, 10, "#0000FF"},
                 {"c.drawLine('#0000ff', 0, 11, 99, 11)", 50, 11, "#FFFFFF"},
                 {"c.clearScreen()", 50, 30, "#FF0000"},
                 {"c.drawString('a', 'black', 'abc', 0, 9, 9, '')", 50, 30, "#FFFFFF"},
                 {"c.clearScreen(); c.drawString('a ██', '#0000ff', 0, 0, 30, 50)", 15, 30, "#0000FF"},
                 {"c.drawImage('blue.png', r)", 90, 40, "#0000FF"},
                 {"c.fillRect('#ff0000', r); c.style.height = '100'", 50, 60, "#FF0000"}};
    for (const auto& c : cases) {
        script(c.code);
        EXPECT_EQ(colorAt(c.x, c.y), c.color) << c.code;
    }
    EXPECT_EQ(script("try { c.drawLine('red', 0, 0, 0, 'x', 1); 'drawn' } catch (e) { 'thrown' }"), "thrown");
}

TEST_F(ChartPages, WhatIsDrawnOnAHiddenCanvasIsSeenOnceItIsShown) {
    const struct {
        const char *body, *hide, *show;
    } cases[] = {
        {"<canvas id='c' style='display:none'/>", "", "$('c').style.display = 'block'"},
        {"<div id='above' style='height:900'/><canvas id='c'/>", "$('c').style.display = 'none'",
         "$('above').style.display = 'none'; $('c').style.display = 'block'"},
        {"<page id='a'/><page id='b'><canvas id='c'/></page>", "", "$('b').show()"},
    };
    for (const auto& each : cases) {
        showBody(each.body);
        script(each.hide);
        script("$('c').drawLine('#ff0000', 0, 50, 99, 50, 20)");
        script(each.show);
        wait();
        EXPECT_EQ(colorAt(50, 50), "#FF0000") << each.body;
    }
}

TEST_P(AxisCharts, ThePreviewTakesTheKeyboardFromThePageBelow) {
    showBody("<input onchange=\"hear('changed')\"/>" + report(GetParam(), inlineRows({""})));
    tapAt(20, 10);
    EXPECT_TRUE(Display::main().typeText("a"));
    tapValue(1);
    EXPECT_FALSE(Display::main().typeText("b"));
    EXPECT_TRUE(KeyAnswers::keepsTyping()) << "nor does a web page hear it";
    tapAt(20, 20);
    EXPECT_EQ(heard(), "changed");
}

TEST_F(ChartPages, ANoteInThePreviewOfAPageForOneOrientationDoesNotTurnTheDevice) {
    showBody("");
    const std::string chart = report("column", inlineRows({"Well"}));
    install(App, {{"one", "<html orientation='port'><body>" + chart + "</body></html>"}},
            "<access land='true'/>");
    rotate("landscape");
    open(App, "one");
    wait();
    for (int i = 0; i != 2; ++i) tapValue(1);
    EXPECT_EQ(painted(), "Well");
    EXPECT_EQ(Display::main().size(), CGSize(320, 480));
}

}  // namespace
