// Tables: the grid and its sizes, fixed rows and columns, and what scripts do with rows and cells.
#include <ctime>

#include "html/view/table/TrView.h"
#include "platform/graphics/UIImage.h"
#include "platform/views/Display.h"
#include "support/PageOnScreen.h"

namespace {

class Table : public PageOnScreen {
  protected:
    void showTable(const std::string& attributes, const std::string& rows, const std::string& style = "") {
        show("<form id='f'><table id='t' style='margin:0;" + style + "' " + attributes + ">" + rows +
                 "</table></form>",
             "function cell(text) { var c = new TableCell(); c.innerHTML = text; return c; }"
             "function row(text) { var r = new TableRow(); r.insertCell(cell(text)); return r; }");
    }
};

TEST_F(Table, CellsFindTheirPlaces) {
    const struct {
        const char *what, *attributes, *style, *rows, *frames;
    } cases[] = {
        {"no rows", "border='1' cellspacing='2'", "", "text<div/>", "0 0 4 4"},
        {"stretched and rounded", "border='1' cellspacing='2'", "width:200px",
         "<tr><td id='a' style='width:40px'/><td id='b' style='width:60px'>x</td></tr>",
         "0 0 200 28; 3 3 77 22; 82 3 115 22"},
        {"columns without a width take what is left", "border='1'", "width:200px",
         "<tr><td id='a' style='width:30%'>x</td><td id='b'>xx</td></tr>",
         "0 0 200 24; 1 1 59 22; 60 1 139 22"},
        {"but for one that is too narrow for its words", "", "width:200px",
         "<tr><td id='a' style='width:30px'>117.50</td><td id='b'>xx</td></tr>",
         "0 0 200 20; 0 0 120 20; 120 0 80 20"},
        {"what fills its cell needs no more than its words", "", "width:200px",
         "<tr><td id='a' style='width:60px'><div>xxxx</div></td><td id='b'>xx</td></tr>",
         "0 0 200 20; 0 0 60 20; 60 0 140 20"},
        {"all of them grow alike, though one is too narrow for its words", "", "width:200px",
         "<tr><td id='a' style='width:40px'>x</td><td id='b' style='width:40px'>xxxxxx</td></tr>",
         "0 0 200 20; 0 0 100 20; 100 0 100 20"},
        {"rounded up, but not into the border", "", "width:101px",
         "<tr><td id='a' style='width:40px'>x</td><td id='b' style='width:40px'>x</td></tr>",
         "0 0 101 20; 0 0 51 20; 51 0 50 20"},
        {"heights are cut off", "", "height:50px",
         "<tr><td id='a' style='height:10px'/></tr><tr><td id='b'>x</td></tr>",
         "0 0 10 50; 0 0 10 16; 0 16 10 33"},
        {"a span reaches over the spacing", "cellspacing='4'", "",
         "<tr><td>xxx</td><td>xxxx</td></tr><tr><td id='a' colspan='2'>x</td></tr>", "0 0 82 52; 4 28 78 20"},
        {"a span that has room enough changes no column", "", "",
         "<tr><td>x</td><td id='a'>xxxxxx</td></tr><tr><td colspan='2'>xxxxxxx</td></tr>",
         "0 0 70 40; 10 0 60 20"},
        {"spans take what they lack, first that of fewer columns", "", "",
         "<tr><td colspan='3'>xxxxx xxxxxx</td></tr><tr><td colspan='2'>xxxxx xxxxx</td><td "
         "id='b'>x</td></tr>"
         "<tr><td>x</td><td id='a'>xxxxxx</td><td>x</td></tr>",
         "0 0 120 60; 50 40 60 20; 110 20 10 20"},
        {"and their text stays in one line", "", "",
         "<tr><td>x</td><td>x</td><td>x</td></tr><tr><td id='a' colspan='3'>xxxx xxxxx</td></tr>",
         "0 0 100 40; 0 20 100 20"},
        {"rowspan pushes cells on", "", "",
         "<tr><td id='a' rowspan='9'>x</td><td>x</td></tr><tr><td id='b'>x</td><td>x</td><td>x</td></tr>",
         "0 0 40 40; 0 0 10 40; 10 20 10 20"},
        {"spans below one, and beyond the fullest row", "", "",
         "<tr><td id='a' colspan='0' rowspan='-1'>x</td><td>x</td></tr><tr><td id='b' "
         "colspan='2000000000'>x</td></tr>",
         "0 0 20 40; 0 0 10 20; 0 20 20 20"},
        {"no slot is left", "", "",
         "<tr><td rowspan='2' colspan='2'>xx</td></tr><tr><td id='a'>x</td><td id='b'>x</td></tr>",
         "0 0 40 30; 20 10 10 20; 30 10 10 20"},
        {"hidden rows", "", "",
         "<tr style='display:none'><td>xxxx</td></tr><tr style='visibility:hidden'><td>xxx</td></tr>"
         "<tr><td id='a'>x</td></tr>",
         "0 0 10 20; 0 0 10 20"},
        {"a cell without a height", "", "", "<tr><td id='a' style='height:0'>xxx</td><td id='b'>x</td></tr>",
         "0 0 10 20; 0 0 0 20; 0 0 10 20"},
        {"shares of the whole leave the lines their room", "border='1'", "",
         "<tr><td id='a' style='width:50%'>x</td><td id='b' style='width:50%'>x</td></tr>",
         "0 0 320 24; 1 1 159 22; 160 1 159 22"},
        {"and so does a long text", "border='1'", "width:100%",
         "<tr><td id='a'>xxxxxxxxxx xxxxxxxxxx xxxxxxxxxx xxxxxxxxxx</td></tr>", "0 0 320 44; 1 1 318 42"},
        {"and the spacing its room", "cellspacing='4'", "",
         "<tr><td id='a' style='width:50%'>x</td><td id='b' style='width:50%'>x</td></tr>",
         "0 0 320 28; 4 4 154 20; 162 4 154 20"},
        {"but take none from pixels, nor from a text in one line", "cellspacing='10'", "",
         "<tr><td style='width:100px'>x</td><td id='a' style='width:30%'>xxxxxxxxx</td>"
         "<td id='b' style='width:35%'>x</td></tr>",
         "0 0 320 40; 120 10 95 20; 225 10 85 20"},
        {"the shares are those of the table", "", "width:50%",
         "<tr><td id='a' style='width:70%'>x</td><td id='b' style='width:30%'>117.50</td></tr>",
         "0 0 160 20; 0 0 100 20; 100 0 60 20"},
        {"long texts give way up to their longest words", "cellspacing='10'", "",
         "<tr><td style='width:34%'>aa bb cc dd ee</td><td id='a' style='width:33%'>aa bb cc dd ee<b "
         "style='display:none'>x</b></td>"
         "<td id='b' style='width:33%'>xxxxxxxx 1.00</td></tr>",
         "0 0 320 60; 114 10 91 40; 215 10 95 40"},
        {"shares in one row hold for the others, but for figures", "", "",
         "<tr><td style='width:60%'>x</td><td style='width:25%'>x</td><td style='width:15%'>x</td></tr>"
         "<tr><td id='a'>aaaaaaa bbbbbbb ccccccc ddddddd eeeeeee</td><td>x</td><td id='b'>117.50</td></tr>",
         "0 0 320 80; 0 20 187 60; 260 20 60 60"},
        {"for which a text may begin a second line, too", "", "",
         "<tr><td style='width:50%'>x</td><td style='width:50%'>x</td></tr>"
         "<tr><td id='a'>aaaaaaa bbbbbbb ccccccc dd</td><td id='b'>a text of one line</td></tr>",
         "0 0 320 60; 0 20 160 40; 160 20 160 40"},
        {"and a word break that the others have no room for", "", "",
         "<tr><td style='width:40%'>x</td><td style='width:30%'>x</td><td style='width:30%'>x</td></tr>"
         "<tr><td id='a'>aaaaaaaaaaaaaaaaaaaa</td><td>01.01.2027</td><td id='b'>12500</td></tr>",
         "0 0 320 60; 0 20 170 40; 270 20 50 40"},
        {"Chinese words break into pairs of signs if that suffices", "", "width:100%",
         "<tr><td style='width:30%'>x</td><td style='width:30%'>x</td><td style='width:40%'>x</td></tr>"
         "<tr><td id='a'>开始时间</td><td id='b'>结束时间</td><td>1234567890123456789012345678</td></tr>",
         "0 0 320 60; 0 20 20 40; 20 20 20 40"},
        {"or some into single ones, if no more than an edge is lacking", "", "width:100%",
         "<tr><td style='width:30%'>x</td><td style='width:30%'>x</td><td style='width:40%'>x</td></tr>"
         "<tr><td id='a'>开始时间</td><td id='b'>结束时间</td><td>12345678901234567890123456789</td></tr>",
         "0 0 320 100; 0 20 10 80; 10 20 20 80"},
        {"what has to be scrolled anyway keeps its texts in few lines", "", "width:100%",
         "<tr><td style='width:30%'>x</td><td style='width:30%'>x</td><td style='width:40%'>x</td></tr>"
         "<tr><td id='a'>上海大众汽车有限公司</td><td id='b'>bolts and "
         "nuts</td><td>12345678901234567890123456789</td></tr>",
         "0 0 320 60; 0 20 100 40; 100 20 112 40"},
        {"more than the whole is meant to be scrolled", "", "",
         "<tr><td style='width:60%'>x</td><td id='a' style='width:60%'>x</td></tr>",
         "0 0 320 20; 192 0 192 20"},
        {"wider than its place", "cellpadding='5'", "",
         "<tr><td style='width:300px'>x</td><td id='a'>x<br/>xxx</td></tr>", "0 0 320 50; 300 0 50 50"},
    };
    for (const auto& each : cases) {
        showTable(each.attributes, each.rows, each.style);
        EXPECT_EQ(frames("t a b"), each.frames) << each.what;
    }
}

TEST_F(Table, ABookInACellHoldsNobodyUp) {
    std::string book;
    while (book.size() < 200'000) book += "a word and another one, ";
    const std::clock_t start = std::clock();  // of this process alone: the machine may be busy
    showTable("",
              "<tr><td style='width:50%'>x</td><td style='width:50%'>x</td></tr><tr><td>" + book +
                  "</td><td>a text of one line</td></tr>",
              "width:100%");
    EXPECT_LT(std::clock() - start, 10 * CLOCKS_PER_SEC);
}

TEST_F(Table, ContentStandsAsCellOrRowSays) {
    showTable(
        "",
        "<tr><td style='width:100px;height:60px'>a</td><td style='width:100px;text-align:center'>b</td>"
        "<td style='width:100px' align='right' text-align='right' valign='top' text-valign='top'>c</td></tr>"
        "<tr style='text-align:right'><td>d</td></tr>");
    EXPECT_EQ(placeOf("a") + " " + placeOf("b") + " " + placeOf("c") + " " + placeOf("d"),
              "0,20 145,20 290,0 90,60");

    // Within the padding, as far as there is room for it.
    showTable("cellpadding='8'",
              "<tr><td style='height:100px'>a</td><td style='vertical-align:top'>b</td>"
              "<td style='vertical-align:bottom'>c</td></tr>"
              "<tr><td style='height:30px;vertical-align:top'>d</td></tr>");
    EXPECT_EQ(placeOf("a") + " " + placeOf("b") + " " + placeOf("c") + " " + placeOf("d"),
              "8,40 34,8 60,72 8,105");
}

TEST_F(Table, ASpanningCellIsSeenAndTouchedInEveryRow) {
    std::string rows =
        "<tr><td rowspan='2' style='background-color:#ff0000'>"
        "<div style='width:40px;height:40px' href=\"javascript:log.push('hit')\"/></td><td>x</td></tr>";
    for (int i = 0; i < 40; ++i) rows += "<tr style='background-color:#0000ff'><td>y</td></tr>";
    showTable("", rows);
    EXPECT_EQ(screenColor({20, Top + 30}), "#FF0000");
    tapAt(20, 30);
    EXPECT_EQ(script("log"), "hit");
}

TEST_F(Table, BorderAndPictureStayThroughChanges) {
    showTable("border='1' bordercolor='#ff0000' cellpadding='10' background='bundle:common_dir.png'",
              "<tr><td>xx</td></tr><tr id='r'><td> </td></tr>");
    script("$('t').deleteRow(1)");
    EXPECT_EQ(frames("t"), "0 0 44 44");
    EXPECT_NE(screenColor({36, Top + 30}), screenColor({100, Top + 30}));
    for (const CGFloat x : {0, 1, 42, 43})
        EXPECT_EQ(screenColor({x, Top + 20}) == "#FF0000", x == 0 || x == 43) << x;
}

/// The colours along a line of pixels through the page; letters for what they are here.
std::string coloursAlong(bool down, int at) {
    const auto screen = Display::main().picture();
    const CGFloat zoom = Display::main().pixelScale();
    const CGSize size = Display::main().size();
    std::string colours;
    for (int i = down ? int(30 * zoom) : 0; i < int((down ? size.height : size.width) * zoom); ++i) {
        const uint32_t rgb = screen->pixelAt(down ? int(at * zoom) : i, down ? i : int(at * zoom)) & 0xFFFFFF;
        const char name = rgb == 0xFF0000 ? '|' : rgb == 0x0000FF ? 'b' : rgb == 0x00FF00 ? 'g' : ' ';
        if (colours.empty() || colours.back() != name) colours += name;
    }
    return colours;
}

TEST_F(Table, ColoursEndAtTheLinesHoweverTheWindowIsZoomed) {
    const auto box = [](const std::string& margin, const std::string& table) {
        return "<table bordercolor='#ff0000' style='width:201px;background-color:#00ff00;margin:" + margin +
               "' " + table +
               "><tr style='background-color:#0000ff'><td style='height:15px;width:50%'/><td/></tr><tr><td "
               "style='height:16px;background-color:#0000ff'/><td><input type='text' "
               "style='width:40px'/></td></tr></table>"
               "<div style='border-radius:0;background-color:#0000ff;border-size:1px;border-color:#ff0000;"
               "height:20px;width:300px;margin:" +
               margin + "'/>";
    };
    show("<div style='height:20px'/>" + box("3px", "border='1'") + box("4px", "border='1'") +
         box("3px", "border='2'") + box("3px", "border='1' cellspacing='3'"));
    for (const CGFloat zoom : {0.75, 1.0, 1.25, 1.5, 1.75, 2.0}) {
        Display::main().setPixelScale(zoom);
        EXPECT_EQ(coloursAlong(true, 20), " |b|b| |b| |b|b| |b| |b|b| |b| |g|b|g|b|g| |b| ") << zoom;
        EXPECT_EQ(coloursAlong(false, Top + 30), " |b|b| ") << zoom;
    }
    Display::main().setPixelScale(1);
}

TEST_F(Table, FixedRowsAndColumnsStayInSight) {
    std::string rows;
    for (int row = 0; row < 20; ++row) {
        rows += "<tr>";
        for (const char* column : {"a", "b", "c", "d", "e", "f"})
            rows += "<td style='width:100px'>" + (column + std::to_string(row)) + "</td>";
        rows += "</tr>";
    }
    showTable("fixedrow='1' fixedcol='1'", rows, "height:100px");
    Display::main().wheel({150, Top + 50}, {0, 60});
    Display::main().wheel({150, Top + 50}, {200, 0});
    wait();
    EXPECT_TRUE(painted().starts_with("a0 d0 e0 f0 a4 d4")) << painted();

    script("$('t').deleteRow(0)");
    EXPECT_TRUE(painted().starts_with("a1 d1 e1 f1 a5 d5")) << painted();
    script("$('t').insertRow(row('new'), 0)");
    EXPECT_TRUE(painted().starts_with("new a4 d4")) << painted();
}

TEST_F(Table, AFieldIsWrittenInBesideTheFixedRowsAndColumns) {
    std::string rows;
    for (int row = 0; row < 20; ++row) {
        rows += "<tr>";
        for (const char* column : {"a", "b", "c", "d", "e", "f"})
            rows += "<td><input type='text' id='" + (column + std::to_string(row)) +
                    "' style='width:100px;height:40px'/></td>";
        rows += "</tr>";
    }
    const auto scrollAway = [this] {
        Display::main().wheel({150, Top + 100}, {0, 500});
        Display::main().wheel({150, Top + 100}, {300, 0});
        wait();
    };
    const struct {
        const char *fixed, *field;
        int left, top;  // what is free from there on
    } cases[] = {{"fixedrow='1' fixedcol='1'", "b3", 100, 40},
                 {"fixedrow='1'", "b3", 0, 40},
                 {"fixedcol='1'", "b3", 100, 0},
                 {"fixedrow='1' fixedcol='1'", "b0", 100, 0},
                 {"fixedrow='1' fixedcol='1'", "a3", 0, 40}};
    for (const auto& each : cases) {
        SCOPED_TRACE(std::string(each.fixed) + " " + each.field);
        showTable(each.fixed, rows, "height:200px");
        scrollAway();
        script("$('" + std::string(each.field) + "').setFocus()");
        wait();
        Display::main().typeText("x");
        wait();
        std::istringstream frame(frames(each.field));
        int x = -1, y = -1;
        frame >> x >> y;
        EXPECT_GE(x, each.left);
        EXPECT_GE(y, each.top);
        EXPECT_LT(x, 220);
        EXPECT_LT(y, 160);
    }

    scrollAway();
    script("$('a0').setFocus()");
    wait();
    const std::string before = frames("d15");
    for (const char* key : {"x", "y"}) Display::main().typeText(key), wait();
    EXPECT_EQ(frames("d15"), before) << "a search field in the head moves nothing";
}

TEST_F(Table, ScriptsEditIt) {
    showTable("",
              "<tr id='r'><td id='c' colspan='3'>a</td></tr><tr id='h' "
              "style='display:none'><td>b</td><td>c</td></tr>");
    script("var t = $('t')");
    expectValues({
        {"[t.rowSize, t.colSize, t.rows[1].id, $('c').colSpan, t.getCellById('c').innerHTML]", "2,2,h,2,a"},
        // Of several rows with one id the hidden one comes first.
        {"$('r').id = 'h'; var a = t.getRowById('h').cells[0].innerHTML; t.rows[0].id = 'r'; [a, "
         "t.getRowById('r').cells[0].innerHTML, t.getRowById('c'), t.getCellById('r')]",
         "b,a,,"},
        {"[t.insertRow(row('first'), 0), t.insertRow(row('last')), $('r').rowIndex, $('c').rowIndex]",
         "true,true,1,1"},
        {"[t.insertRow(cell('x')), t.insertRow({}), t.insertRow(), $('r').insertCell(row('x'))]",
         "false,false,false,false"},
        {"[t.deleteRow(-1), t.deleteRow(4), t.deleteRow(), t.getRowById('x'), t.getCellById()]",
         "false,false,false,,"},
        {"var c = cell('z'); [c.colSpan, c.rowSpan, c.cellIndex, $('r').insertCell(c), c.cellIndex]",
         "1,1,0,true,1"},
        {"[t.insertRow($('r')), t.rowSize]", "true,4"},
        {"$('c').innerHTML = \"<table id='in'></table>\"; $('in').insertRow($('r'))", "false"},
        {"$('c').innerHTML = 'a'; $('h').style.display = 'block'; t.rowSize", "4"},
    });
    EXPECT_EQ(painted(), "first b c last a z");
    expectValues(
        {{"var gone = $('r'), last = $('c'); [t.deleteRow(3), $('c'), t.insertRow(gone), t.colSize]",
          "true,,false,3"},
         {"[t.deleteRow(gone.rowIndex), t.deleteRow(last.rowIndex), t.rowSize]", "false,false,3"},
         {"var middle = row('middle'), made = middle.rowIndex; t.insertRow(middle, 1); t.deleteRow(1); "
          "[made, middle.rowIndex]",
          "0,-1"}});
    EXPECT_EQ(painted(), "first b c last");

    jrefCast<TrView*>(activePage()->getElementById(newString("h")))
        ->setInnerHtml(newString("<th>n</th><div>no</div>"));
    EXPECT_EQ(painted(), "first n last");
}

TEST_F(Table, ScriptsCountItsRowsAlone) {
    showTable("", "<input type='hidden' name='n'/><tr><td>a</td></tr><caption/><tr><td>b</td></tr>");
    expectValues(
        {{"var t = $('t'); [t.insertRow(row('x'), 1), t.insertRow(row('y')), t.insertRow(row('z'), 0)]",
          "true,true,true"}});
    EXPECT_EQ(painted(), "z a x b y");
    expectValues({{"[t.deleteRow(1), t.deleteRow(2), t.rowSize]", "true,true,3"}});
    EXPECT_EQ(painted(), "z x y");
    expectValues({{"for (var i = 0; i < 5 && t.rowSize; i++) t.deleteRow(0); i", "3"}});
}

TEST_F(Table, ARowOrCellMovesOnlyIfTheEditThatEndsInItLeavesIt) {
    for (const char* move : {"$('t').insertRow($('r'), 1)", "$('s').insertCell($('c'))"}) {
        showTable("",
                  "<tr id='r'><td id='c'><input type='text' style='width:100px;height:40px' "
                  "onchange='$(\"t\").deleteRow(0)'/></td></tr><tr id='s'><td>b</td></tr>");
        tapAt(20, 20);
        command(R"({"do":"type","text":"x"})");
        EXPECT_EQ(script(move), "false");
        wait();
        EXPECT_EQ(painted(), "b") << move;
    }
}

TEST_F(Table, ControlsFollowTheirRowsAndHiddenOnesAreNotSent) {
    showTable(
        "",
        "<tr id='r'><td><input type='text' name='a' value='one' style='width:100px;height:40px'/></td></tr>"
        "<tr><td><input id='b' type='text' name='b' value='two' style='width:100px;height:40px'/></td></tr>");
    EXPECT_EQ(frames("b"), "0 40 100 40");
    script("$('r').style.display = 'none'");
    EXPECT_EQ(frames("b"), "0 0 100 40");
    EXPECT_EQ(painted(), "two");
    const JRef<LinkerHashMap*> posted = activePage()->getPostParams(newString("f"));
    EXPECT_TRUE(posted->get("b") && !posted->get("a"));
}

}  // namespace
