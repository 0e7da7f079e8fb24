// Grids: where the tiles lie, taps on them, and cells from scripts.
#include "platform/graphics/UIColor.h"
#include "platform/graphics/UIImage.h"
#include "support/PageOnScreen.h"

namespace {

class Grid : public PageOnScreen {
  protected:
    /// Cells "a", "b" ..., which log their ids.
    void showGrid(const std::string& attributes, int cellCount) {
        std::string cells;
        for (std::string id = "a"; cellCount-- > 0; ++id[0])
            cells += "<cell id='" + id + "' text='" + id + "' href=\"javascript:log.push('" + id + "')\"/>";
        show("<grid id='grid' " + attributes + ">" + cells + "</grid><div style='height:900px'/>");
    }
};

TEST_F(Grid, TilesShareTheWidth) {
    const struct {
        const char* attributes;
        int cellCount;
        const char* frames;
    } cases[] = {
        {"col='0'", 9, "0 0 320 300; 80 0 80 100; 0 100 80 100"},
        {"style='cell-width:70px;rowspacing:5px'", 8, "0 0 320 185; 83 0 70 90; 0 95 70 90"},
        {"col='1' showtype='TEXT' style='cell-width:100px'", 2, "0 0 320 56; 110 28 100 28"},
        {"col='25' showtype='img' style='colspacing:10px;iconwidth:10px'", 2, "0 0 320 26; 33 0 23 26"},
        {"", 0, "0 0 320 0"},
    };
    for (const auto& each : cases) {
        showGrid(each.attributes, each.cellCount);
        EXPECT_EQ(frames("grid b e"), each.frames) << each.attributes;
    }
}

TEST_F(Grid, OnlyAFinishedTapOpensALink) {
    showGrid("style='cell-background-current-color:#ff0000;cell-background-opacity:1'", 4);
    touch("down", 100, 50);
    touch("up", 100, 50);
    wait(50);
    EXPECT_EQ(script("log"), "");
    tapAt(100, 50);  // the second touch of a double tap
    EXPECT_EQ(script("[log, $('grid').selectedIndex]"), "b,1");

    touch("down", 180, 50);
    EXPECT_NE(screenColor({100, Top + 50}), "#FF0000");
    touch("cancel", 180, 50);
    wait();
    EXPECT_EQ(script("[log, $('grid').selectedIndex]"), "b,1");
    EXPECT_EQ(screenColor({100, Top + 50}), "#FF0000");

    touch("down", 20, 50);
    touch("up", 20, 50);
    script("$('grid').innerHTML = '<cell/>'");  // before the link's time has come
    wait();
    EXPECT_EQ(script("log"), "b");
}

TEST_F(Grid, TwoFingersOpenOnePage) {
    for (const std::string name : {"a", "b"})
        write("apps/demo@kest/page/" + name + ".xhtml", "<html><body>Page " + name + "</body></html>");
    show(
        "<grid><cell text='to a' href='res:page/a.xhtml'/><cell text='to b' "
        "href='res:page/b.xhtml'/></grid>");
    for (const int x : {20, 100}) {
        touch("down", x, 50);
        touch("up", x, 50);
        wait(30);
    }
    wait();
    EXPECT_NE(paintedTexts().find("Page a"), std::string::npos);
    script("window.close()");
    wait();
    EXPECT_EQ(paintedTexts(), "to a | to b");
}

TEST_F(Grid, ScriptsReadAndReplaceCells) {
    showGrid("", 0);
    script(
        "var g = $('grid'); function ids() { return g.getCells().map(function (c) { return c.id + c.index; "
        "}); }");
    expectValues({
        {"[g.getCells() === null, g.append('')]", "true,false"},
        {R"(g.innerHTML = "<cell id='a' selected='true'/><cell id='b' text='&lt;&quot;' selected='true'/>"; g.innerHTML)",
         "<cell id=\"a\" target=\"_blank\" />\r\n<cell id=\"b\" text=\"&lt;&quot;\" target=\"_blank\" "
         "selected=\"true\" />\r\n"},
        {"g.innerHTML = ''; [g.append(\"<cell id='c'/><cell id='d'/>\", 1), ids(), g.selectedIndex]",
         "true,c0,d1,a2,b3,3"},
        {"[typeof g.getCell('x'), g.getCell() === null, g.getCellByIndex(4) === null]",
         "undefined,true,true"},
        {"g.selectedIndex = 4; var before = g.selectedIndex; g.selectedIndex = 'x'; [before, "
         "g.selectedIndex]",
         "3,0"},
        {"var kept = g.getCell('c'); kept.tiptext = '7'; kept.isshowtip", "false"},
    });
    EXPECT_EQ(painted(), "<\"");
    script("kept.isshowtip = true");
    EXPECT_EQ(painted(), "7 <\"");
    script("g.innerHTML = '<cell/>'; kept.tiptext = '8'; kept.style.width = '1px'");
    EXPECT_EQ(painted(), "");
}

TEST_F(Grid, ATurnRestylesTheTilesAndKeepsTheSelection) {
    showGrid(
        "col='2' style='cell-height:40px' landstyle='cell-height:60px;cell-background-color:#00ff00;"
        "cell-background-opacity:1'",
        2);
    tapAt(200, 20);
    command(R"({"do":"rotate","to":"landscape"})");
    wait();
    EXPECT_EQ(frames("b"), "240 0 240 60");
    EXPECT_EQ(screenColor({20, Top + 5}), "#00FF00");
    EXPECT_EQ(script("$('grid').selectedIndex"), "1");
}

TEST_F(Grid, ATipThatIsAPictureKeepsItsShapeInTheCorner) {
    write("apps/demo@kest/page/tip.png",
          std::string(UIImage::imageWithColor(UIColor::blueColor(), {40, 20})->pngData().view()));
    show(
        "<grid style='tip-width:30px;tip-background-image:url(tip.png);tip-overlay:none;tip-border-size:0'>"
        "<cell isshowtip='true' tiptext='7'/></grid>");
    EXPECT_EQ(screenColor({51, Top + 9}), "#0000FF");
    EXPECT_EQ(screenColor({75, Top + 9}), "#0000FF");
    EXPECT_NE(screenColor({46, Top + 9}), "#0000FF");
    EXPECT_NE(screenColor({51, Top + 18}), "#0000FF");
    EXPECT_EQ(painted(), "7");
}

}  // namespace
