// Pages that scripts and fingers change after their first layout. Every character is 10 wide, every line 20
// high.
#include "html/HtmlPage.h"
#include "html/view/core/BlockView.h"
#include "platform/controls/EditorHost.h"
#include "platform/graphics/UIColor.h"
#include "platform/graphics/UIFont.h"
#include "platform/graphics/UIImage.h"
#include "platform/views/Display.h"
#include "support/RunningClient.h"
#include "view/window/WinManagerModule.h"

namespace {

/// Counts how often it is laid out.
class Probe : public View {
  public:
    Probe() : View(nullptr) {}
    SizeExt setSize(int, int, int, int) override { return ++layouts, SizeExt(); }
    void createSysView() override {}
    int layouts = 0;
};

class Changes : public RunningClient {
  protected:
    void SetUp() override {
        write("apps/a/page/red.png",
              UIImage::imageWithColor(UIColor::redColor(), {40, 40})->pngData().view());
    }
    void TearDown() override { UIFont::useTestFont(false); }

    /// The parts of a page; its scripts find views with $.
    void show(const std::string& parts) {
        const std::string name = "p" + std::to_string(++pages_);
        install("a", {{name,
                       "<html><head><title show='false'/><style>.wide{padding:30px}</style><script>"
                       "var n = 0; function add(more) { n += more; } function $(id) { return "
                       "document.getElementById(id); }</script></head>" +
                           parts + "</html>"}});
        LaunchArguments options;
        options.testFont = true;
        if (pages_ == 1) start(options);
        open("a", name);
    }
    void run(const std::string& code) { ASSERT_EQ(script(code + ";'done'"), "done") << paintedTexts(); }
    static ScreenView view(const std::string& id) {
        ScreenView found;
        for (const ScreenView& one : screenViews())
            if (one.id == id) found = one;
        EXPECT_EQ(found.id, id);
        return found;
    }
    /// "x y width height" below the status bar.
    static std::string frame(const std::string& id) {
        const RectExt rect(view(id).frame.offset(0, -Top));
        std::ostringstream text;
        text << rect.x << ' ' << rect.y << ' ' << rect.width << ' ' << rect.height;
        return text.str();
    }
    void drag(const std::string& from, const std::string& to, int ms = 200) {
        command(R"({"do":"drag","from":[)" + from + R"(],"to":[)" + to + R"(],"ms":)" + std::to_string(ms) +
                "}");
        wait(4000);
    }
    void turn(const std::string& to) {
        command(R"({"do":"rotate","to":")" + to + "\"}");
        wait();
    }
    /// The first and last pixel that painting everything again would change.
    static std::string staleArea() {
        const auto before = Display::main().picture();
        Display::main().setNeedsDisplayInRect({{}, Display::main().size()});
        const auto after = Display::main().picture();
        std::string first, last;
        for (int y = 0; y < int(after->size().height); ++y)
            for (int x = 0; x < int(after->size().width); ++x)
                if (before->pixelAt(x, y) != after->pixelAt(x, y)) {
                    last = std::to_string(x) + " " + std::to_string(y);
                    if (first.empty()) first = last;
                }
        return first.empty() ? "" : first + " to " + last;
    }

    static constexpr int Top = 20;

  private:
    int pages_ = 0;
};

TEST_F(Changes, AreLaidOutAndPainted) {
    const std::string rows = "<body id='body'><div id='a'>one</div><div id='b'>two</div></body>";
    const std::string fixed =
        "<fixset><fix id='f' "
        "style='left:0;top:0;width:100px;height:20px;background-color:#ffffff'>fix</fix></fixset>";
    const std::string dialog =
        "<dialogset><dialog id='d' isshowtitle='false' isshowfooter='false' "
        "style='width:100px;padding:0;border-size:0'>"
        "<div id='in'>x</div></dialog></dialogset>";
    const std::string rest =
        "<div id='a' style='width:60px'>side</div><div id='b' style='width:fill_parent;margin:0 10px'>old"
        "<div id='in' style='display:none'>more</div></div>";
    const std::string resting = "<body>" + rest + "</body>";
    const struct {
        const char* says;
        std::string parts, change, id, frame, texts;
    } cases[] = {
        {"new contents in the rest of a line", resting, "$('b').innerHTML = 'new<br/>lines'", "b",
         "70 0 240 40", "side | new | lines"},
        {"something opens in the rest of a line", resting, "$('in').style.display = 'block'", "b",
         "70 0 240 40", "side | old | more"},
        {"what stands before the rest of a line", resting, "$('a').style.width = '100px'", "b",
         "110 0 200 20", "side | old"},
        {"the rest of a line that is never broken", "<body><h>" + rest + "</h></body>",
         "$('in').style.display = 'block'", "b", "70 0 240 40", "side | old | more"},
        {"the rest of a cell",
         "<body style='padding:0'><table style='margin:0'><tr><td>" + rest + "</td></tr></table></body>",
         "$('in').style.display = 'block'", "b", "70 0 240 40", "old | side | more"},
        {"padding takes all the room", rows, "$('b').style.padding = '200px'", "b", "0 20 320 400", "one"},
        {"and gives it back", rows,
         "$('b').style.padding = '200px'; getParameter('x');"
         "$('b').style.padding = '10px'",
         "b", "0 20 320 40", "one | two"},
        {"a brother moves", rows, "$('a').style.height = '50px'", "b", "0 50 320 20", "one | two"},
        {"a batch hides a block", rows,
         "beignPreferenceChange(); $('a').style.display = 'none'; endPreferenceChange()", "b", "0 0 320 20",
         "two"},
        {"what capital letters have hidden comes back",
         "<body><div id='a' style='display:NONE'>one</div><div id='b'>two</div></body>",
         "$('a').style.display = 'block'", "b", "0 20 320 20", "one | two"},
        {"a script's capital letters hide, too", rows, "$('a').style.display = 'None'", "b", "0 0 320 20",
         "two"},
        {"an open batch shows nothing", rows, "beignPreferenceChange(); $('a').style.height = '50px'", "b",
         "0 20 320 20", "one | two"},
        {"rows are put in front in their order", rows, "$('body').append('<div>x</div><div>y</div>', 1)", "a",
         "0 40 320 20", "x | y | one | two"},
        {"the body stays below fixed blocks", rows + fixed, "$('body').append('<div>new</div>')", "f",
         "0 0 100 20", "fix | two | new"},
        {"also when it comes back", rows + fixed,
         "$('body').style.display = 'none'; getParameter('x');"
         "$('body').style.display = 'block'",
         "f", "0 0 100 20", "fix | two"},
        {"a fixed block moves", rows + fixed, "$('f').style.top = '100px'", "f", "0 100 100 20",
         "one | two | fix"},
        {"the body's padding", rows, "$('body').style.padding = '10px'", "a", "10 10 300 20", "one | two"},
        {"the body's class", rows, "$('body').className = 'wide'", "a", "30 30 260 20", "one | two"},
        {"a class goes with its padding", rows, "$('body').className = 'wide'; $('body').className = ''", "a",
         "0 0 320 20", "one | two"},
        {"a fixed block grows with its contents",
         "<body>one</body><fixset><fix id='f' style='left:0;top:100px;width:100px'><div id='in'>x</div>"
         "</fix></fixset>",
         "$('in').innerHTML = '1<br/>2'", "f", "0 100 100 40", "one | 1 | 2"},
        {"a header grows", "<header><div id='h'>top</div></header>" + rows, "$('h').style.height = '60px'",
         "a", "0 60 320 20", "top | one | two"},
        {"a shown dialog stays in the middle", "<body/>" + dialog,
         "$('d').show(); $('in').style.height = '100px'", "d", "110 180 100 100", "x"},
        {"a hidden dialog stays hidden", rows + dialog,
         "$('d').show(); $('d').hide(); $('in').innerHTML = '<input type=\"text\" value=\"in\"/>'", "a",
         "0 0 320 20", "one | two"},
        {"a field in a hidden block",
         "<body><div style='display:none'><input type='text' focus='true'/>"
         "<div id='b'/></div><div id='a'>one</div></body>",
         "$('b').innerHTML = '<input type=\"text\" value=\"in\"/>'", "a", "0 0 320 20", "one"},
    };
    for (const auto& c : cases) {
        SCOPED_TRACE(c.says);
        show(c.parts);
        run(c.change);
        wait();
        EXPECT_EQ(frame(c.id), c.frame);
        EXPECT_EQ(paintedTexts(), c.texts);
        EXPECT_EQ(staleArea(), "");
        run("if ($('d')) $('d').hide()");
    }
}

TEST_F(Changes, AreShownThoughTheirScriptFailsBeforeItsBatchEnds) {
    // The last one ends its script without an alert.
    for (const char* failing : {"missing()", "(async () => missing())()", "$('s').remove(0)"}) {
        show("<body><div id='a'>one</div><div id='b'>two</div><select id='s'/></body>");
        run("setTimeout(() => { beignPreferenceChange(); $('a').style.height = '50px'; " +
            std::string(failing) + " }, 1)");
        wait();
        tap("OK");
        EXPECT_EQ(frame("b"), "0 50 320 20") << failing;
        run("$('a').style.height = '70px'");
        EXPECT_EQ(frame("b"), "0 70 320 20") << failing;
    }
}

TEST_F(Changes, OfOneScriptCostOneLayoutUnlessItNeedsOneEarlier) {
    show("<body id='body'><div id='a'>1</div></body>");
    const JRef<View*> body = WinManagerModule::instance()->getActivePage()->getElementById(newString("body"));
    const JRef<Probe*> probe = new Probe;
    dynamic_cast<BlockView&>(*body).addChild(probe, true);
    run("for (var i = 0; i < 50; i++) { $('body').append('<div id=\"r' + i + '\">x</div>');"
        "  $('r' + i).style.height = '40px'; $('r' + i).className = $('a').className + $('a').innerHTML; }");
    EXPECT_EQ(probe->layouts, 1);

    run("$('body').append('<table id=\"t\"/>');"
        "for (var i = 0; i < 20; i++) { var row = new TableRow(); $('t').insertRow(row, $('t').rowSize);"
        "  row.insertCell(new TableCell()); row.cells[0].innerHTML = row.rowIndex; }");
    EXPECT_EQ(probe->layouts, 2);

    run("$('body').append('<div id=\"end\">end</div>'); scrollTo('bottom')");
    EXPECT_EQ(frame("end"), "0 440 320 20");
}

TEST_F(Changes, OfAScriptThatNeedsALayoutMeanwhileLeaveTheReaderInHisPlace) {
    const std::string clear = "$('rows').innerHTML = ''",
                      add = "$('rows').append('<div style=\"height:50px\">row</div>')";
    const struct {
        std::string parts, clear, add, scrollUp;
    } scrollers[] = {
        {"<body id='s'><div id='rows'/></body>", clear, add, "scrollTo('top')"},
        {"<body><div id='s' style='height:200px'><div id='rows'/></div></body>", clear, add, ""},
        {"<body><scroll id='s' style='height:200px'><div id='rows'/></scroll></body>", clear, add,
         "$('s').scrollTo('top')"},
        {"<body><table id='s' style='height:200px'/></body>", "while ($('s').rowSize) $('s').deleteRow(0)",
         "var row = new TableRow(); $('s').insertRow(row, $('s').rowSize); row.insertCell(new TableCell());"
         "row.cells[0].innerHTML = '<div style=\"height:50px\">row</div>'",
         ""},
        {"<body><list id='s'><div data-role='listitem'><div id='t' style='height:50px'>x</div></div></list>"
         "</body>",
         "var data = $('s').getDataProvider(); data.clear(); data.refreshData()",
         "data.addItemObj({listitem: {listid: '7'}}); data.refreshData()", ""},
    };
    for (const auto& c : scrollers) {
        SCOPED_TRACE(c.parts);
        show(c.parts);
        const auto fill = [&](int rows) {
            return "; for (var i = 0; i < " + std::to_string(rows) + "; i++) { getParameter('x'); " + c.add +
                   " }";
        };
        const auto offsetAfter = [&](const std::string& code) {
            run(code);
            wait();
            CGFloat offset = 0;  // that of a list is its rows'
            for (const ScreenView& one : screenViews())
                if (one.scrolling) offset = std::max(offset, one.scrolling->offset.y);
            return offset;
        };
        const auto scroll = [&] {
            Display::main().wheel({100, 150}, {0, 300});
            wait();
        };
        run(c.clear + fill(40));
        wait();
        scroll();
        EXPECT_EQ(offsetAfter(c.clear + fill(40)), 300);
        EXPECT_EQ(offsetAfter(c.clear + fill(2) + "; " + c.clear + fill(40)), 300);
        if (!c.scrollUp.empty())
            EXPECT_EQ(offsetAfter(c.clear + fill(0) + "; " + c.scrollUp + fill(40)), 0) << "as it says";
        else
            Display::main().wheel({100, 150}, {0, -300});
        wait();
        scroll();
        EXPECT_EQ(offsetAfter(c.clear + "; getParameter('x')"), 0);
        EXPECT_EQ(offsetAfter(c.clear + fill(40)), 0) << "the reader has seen it empty";
    }
}

TEST_F(Changes, TurnsPlaceDialogsAnewAndKeepMarquees) {
    show(
        "<body><marquee id='m'>news</marquee></body><dialogset><dialog id='d' isshowtitle='false' "
        "isshowfooter='false' style='width:100px;height:100px'/><dialog id='free'/></dialogset>");
    turn("landscape");
    EXPECT_EQ(paintedTexts(), "news");
    run("$('m').direction = 'up'");
    wait(300);
    EXPECT_EQ(paintedTexts(), "news");
    run("$('d').show(); $('free').show()");
    turn("portrait");
    EXPECT_EQ(frame("d"), "110 180 100 100");
    EXPECT_EQ(view("free").frame.size.width, 288);  // of an upright screen
}

TEST_F(Changes, ABodyThatHadNoRoomComesBack) {
    show("<header><div id='h' style='height:600px'>top</div></header><body><div id='a'>one</div></body>");
    turn("landscape");
    turn("portrait");
    EXPECT_EQ(paintedTexts(), "top");
    run("$('h').style.height = '20px'");
    wait();
    EXPECT_EQ(paintedTexts(), "top | one");
    EXPECT_EQ(screenColor({300, 300}), screenColor({300, 60}));
}

TEST_F(Changes, ADoubleClickOpensADialogAndDoesNotAnswerIt) {
    show(
        "<body><div style='height:400px' onclick='$(\"d\").show()'>Delete</div></body><dialogset>"
        "<dialog id='d' title='Sure?' oktext='Yes' okhref='add(1)' style='width:200px;height:150px'/>"
        "</dialogset>");
    const std::string click = R"({"do":"tap","x":160,"y":300})";
    command(click);
    wait(100);
    command(click);
    wait();
    EXPECT_EQ(script("n"), "0");
    command(click);
    EXPECT_EQ(script("n"), "1");
}

TEST_F(Changes, ADialogGoesWithTheBlockThatHoldsIt) {
    show(
        "<body><div style='height:40px' onclick='add(1)'>page</div><div id='a'><dialogset>"
        "<dialog id='d' title='First'/><dialog id='e' title='Second'/></dialogset></div></body>");
    run("var kept = [$('d'), $('e')]; kept[0].show(); kept[1].show()");
    wait();
    run("$('a').innerHTML = 'new'");
    wait();
    EXPECT_EQ(paintedTexts(), "page | new");
    command(R"({"do":"tap","x":20,"y":40})");
    EXPECT_EQ(script("n"), "1");
}

TEST_F(Changes, AFieldThatGoesWithItsSurroundingsMayChangeThem) {
    for (const std::string tells : {"onchange", "ontextchanged"}) {
        const std::string field =
            "<input id='i' type='text' " + tells + "=\"$('a').innerHTML = n = 'changed'\"/>";
        const std::string box = "<dialogset><dialog id='d'>" + field + "</dialog></dialogset>";
        const struct {
            std::string parts, change, texts;
        } cases[] = {
            {"<div id='b'><div>" + field + "</div></div>", "$('a').innerHTML = 'new'", "new"},
            {box, "$('a').innerHTML = 'new'", "new"},
            {box, "$('d').hide()", "changed"},
            {"<div id='b' style='height:50px'>" + field + "</div><div>rest</div>",
             "$('b').style.display = 'none'", "changed"},
            {"<scroll id='b' style='height:50px'>" + field + "</scroll><div>rest</div>",
             "$('b').style.display = 'none'", "changed"},
            {"<scroll id='b' style='height:50px'>" + field + "</scroll><div>rest</div>",
             "$('a').style.padding = '5px'; $('b').style.display = 'none'", "changed"},
            {"<div id='b' style='height:50px'>" + field + "</div><div>rest</div>",
             "$('a').style.padding = '5px'; $('b').style.display = 'none'", "changed"},
        };
        for (const auto& c : cases) {
            SCOPED_TRACE(tells + c.parts + c.change);
            show("<body><div id='a'>" + c.parts + "</div></body>");
            run("var held = document.getElementById('d'); if (held) held.show(); $('i').setFocus()");
            wait();
            if (tells == "onchange")
                Display::main().typeText("7");
            else
                EditorHost::composeText("好");  // the end of the edit types it
            run(c.change);
            wait();
            EXPECT_EQ(paintedTexts(), c.texts);
        }
    }
}

TEST_F(Changes, ADialogsButtonReckonsWithWhatItsFieldHasCounted) {
    show(
        "<body/><dialogset><dialog id='d' oktext='Save' okhref='add(n * 10)'><input id='i' type='text' "
        "onchange='add(1)'/></dialog></dialogset>");
    run("$('d').show(); $('i').setFocus()");
    wait();
    Display::main().typeText("7");
    tap("Save");
    EXPECT_EQ(script("n"), "11");
}

TEST_F(Changes, WhatAPageHasBegunEndsAsItIsRefreshed) {
    show("<div id='a'>old</div>");
    run("var db = new DB(); db.open('own.db3'); db.execute('create table t(a)'); db.execute('begin');"
        "db.execute('insert into t values(1)'); beignPreferenceChange(); open('script:refresh')");
    wait();
    run("var db2 = new DB(); db2.open('own.db3'); $('a').innerHTML = 'new'");
    EXPECT_EQ(script("db2.execute('insert into t values(2)') + '' + db2.query('select a from t').length"),
              "true1");
    EXPECT_EQ(paintedTexts(), "new");
}

TEST_F(Changes, KeysAnswerADialogUnlessAFieldNeedsThem) {
    const struct {
        const char *buttons, *key;
        bool isInField;
        const char* answer;
    } cases[] = {{"oktext='Yes' canceltext='No'", "Return", false, "0"},
                 {"oktext='Read'", "Return", false, "1"},
                 {"oktext='Yes' canceltext='No'", "Escape", false, "2"},
                 {"oktext='Read'", "Escape", false, "1"},
                 {"oktext='Yes' canceltext='No'", "Return", true, "0"},
                 {"oktext='Yes' isshowfooter='false'", "Return", false, "0"}};
    for (size_t i = 0; i < 2 * std::size(cases); ++i) {
        const auto& c = cases[i / 2];
        show("<body/><dialogset><dialog id='d' okhref='add(1)' cancelhref='add(2)' " +
             std::string(c.buttons) + "><textarea id='a'/></dialog></dialogset>");
        run("$('d').show()");
        if (i % 2) {
            run("alert('Fire drill')");
            wait();
            tap("OK");
            wait();
        }
        if (c.isInField) run("$('a').setFocus()");
        wait();
        Display::main().pressKey(c.key);
        EXPECT_EQ(script("n"), c.answer) << c.buttons << ' ' << c.key;
        run("$('d').hide()");
    }
}

TEST_F(Changes, ADragThatARowCannotUseScrollsThePage) {
    std::string rows;
    for (int i = 0; i < 40; i++) rows += "<div style='height:36px;padding:10px'>row</div>";
    show("<body id='body'>" + rows + "</body>");
    drag("100,400", "100,200", 2000);
    const CGFloat down = view("body").scrolling->offset.y;
    EXPECT_GT(down, 150);
    drag("100,200", "100,300", 2000);
    EXPECT_LT(view("body").scrolling->offset.y, down - 50);
}

TEST_F(Changes, EdgesAndSwipesOpenTheirLinksOnceForADrag) {
    show(
        "<header onl2rscroll='add(100)' style='height:60px'/><body onscrollbottom='add(1)' onscrolltop='add("
        "10)'>"
        "<div style='height:450px'/></body><footer onr2lscroll='add(1000)' style='height:60px'/>");
    const struct {
        const char *from, *to, *sum;
    } drags[] = {{"100,400", "100,150", "1"},
                 {"100,400", "100,150", "2"},
                 {"100,150", "100,400", "12"},
                 {"50,50", "250,50", "112"},
                 {"250,450", "50,450", "1112"}};
    for (const auto& one : drags) {
        drag(one.from, one.to);
        EXPECT_EQ(script("n"), one.sum);
    }
}

TEST_F(Changes, APageThatFitsIsPulledToOpenTheLinksOfItsEdges) {
    show(
        "<body onscrollbottom='add(1)' onscrolltop='add(10)'><input type='text' id='field'/>"
        "<div style='height:100px'/></body>");
    const struct {
        std::vector<int> way;
        const char* sum;
    } pulls[] = {{{200}, "0"},       {{200, 214}, "0"},       {{200, 300}, "10"},
                 {{300, 200}, "11"}, {{200, 300, 200}, "11"}, {{200, 300, 80}, "12"}};
    const auto pull = [this](const std::vector<int>& way) {
        const auto finger = [this](const std::string& phase, int y) {
            command(R"({"do":"touch","phase":")" + phase + R"(","x":100,"y":)" + std::to_string(y) + "}");
            wait(40);
        };
        finger("down", way.front());
        for (const int y : way) finger("move", y);
        finger("up", way.back());
        wait(2000);
    };
    for (const auto& [way, sum] : pulls) {
        pull(way);
        EXPECT_EQ(script("n"), sum) << way.back();
    }
    const int field = int(view("field").frame.center().y);
    pull({field});
    pull({field, field + 100});
    EXPECT_EQ(script("n"), "12") << "it has the keyboard";
}

TEST_F(Changes, PicturesKeepInsideRoundCorners) {
    for (const char* rounded :
         {"<div style='width:40px;height:40px;border-radius:20px;background-image:url(red.png)'/>",
          "<div style='width:40px;border-radius:20px'><div><img src='red.png'/></div></div>",
          "<img src='red.png' style='border-radius:20px'/>"}) {
        show(std::string("<body style='background-color:#ffffff'>") + rounded + "</body>");
        EXPECT_EQ(screenColor({1, Top + 1}) + screenColor({20, Top + 20}), "#FFFFFF#FF0000") << rounded;
    }
}

TEST_F(Changes, ABackgroundThatIsSetAgainShowsWhatItsFileHoldsNow) {
    show("<body><div id='a' style='height:40px;background-image:url(new.png)'/></body>");
    for (const auto& [color, shown] :
         {std::pair{UIColor::redColor(), "#FF0000"}, {UIColor::blueColor(), "#0000FF"}}) {
        write("apps/a/page/new.png", UIImage::imageWithColor(color, {40, 40})->pngData().view());
        run("$('a').style.backgroundImage = 'url(new.png)'");
        wait();
        EXPECT_EQ(screenColor({20, Top + 20}), shown);
    }
}

TEST_F(Changes, ABlankBetweenTextsIsSeenHoweverTheirLineIsPlaced) {
    for (const std::string side : {"left", "center", "right"}) {
        show("<body><div style='text-align:" + side + "'>Sum <b>7.50</b> EUR</div></body>");
        const std::vector<PaintedText> texts = screenTexts();
        ASSERT_EQ(texts.size(), 3u) << paintedTexts();
        for (const size_t i : {0, 1})  // each letter is 10 wide
            EXPECT_EQ(texts[i + 1].frame.origin.x - texts[i].frame.right(), 10) << side << i;
    }
}

TEST_F(Changes, LinesThatAreHiddenHaveNoNumber) {
    show("<body><ol><li>a</li><li id='b'>b</li><li>c</li></ol></body>");
    run("$('b').style.display = 'none'");
    wait();
    EXPECT_EQ(paintedTexts(), "1. | a | 2. | c");
}

TEST_F(Changes, InnerMarkupIsReadWhole) {
    show("<body><div id='a'/></body>");
    for (const std::string markup :
         {"<b>x<odd/></b><div>y</div>", "<odd/>", "<b>x<i>y</i></b>z", "<b>x</b> <i>y</i>"})
        EXPECT_EQ(script("$('a').innerHTML = '" + markup + "'; $('a').innerHTML"), markup);
}

TEST_F(Changes, FaultyMarkupIsToldAndLeavesWhatWasThere) {
    const std::string views =
        "<body><div id='div'>old</div><table><tr id='tr'><td id='td'>old</td></tr></table><scroll "
        "id='scroll' "
        "style='height:40px'>old</scroll><grid id='grid'><cell text='old'/></grid><select "
        "id='select'><option "
        "value='o'>old</option></select><efont id='efont'><subfont>old</subfont></efont></body>";
    for (const std::string id : {"div", "td", "scroll", "grid", "select", "efont"}) {
        show(views);
        const std::string before = texts(), markup = script("$('" + id + "').innerHTML");
        for (const char* faulty : {"Müller & Söhne", "a<br>b", "<b>bold"}) {
            run("$('" + id + "').innerHTML = '" + faulty + "'");
            ASSERT_EQ(WinManagerModule::instance()->getPopPages().length(), 1) << id << " " << faulty;
            wait();
            tap("OK");
            wait();
            EXPECT_EQ(texts() + script("$('" + id + "').innerHTML"), before + markup) << id << " " << faulty;
        }
    }
    EXPECT_EQ(script("$('div').append('&')"), "false");
}

TEST_F(Changes, ScrollingByTheLargestNumberEndsAtTheBottom) {
    show("<body><div style='height:3000'/><div id='last' style='height:50'/></body>");
    run("scrollBy(100); scrollBy(2147483647)");
    EXPECT_TRUE(view("last").visible);
}

TEST_F(Changes, ThatAreMeantToHarmDoNot) {
    show(
        "<body id='body'><div id='a'><div id='b'><div id='c'>x</div></div></div><img src='red.png' id='i'/>"
        "<img style='margin:0 200'/></body><dialogset><dialog id='d' "
        "style='border-size:20000'/></dialogset>");
    run("var kept = $('c'); $('b').innerHTML = ''; $('a').innerHTML = ''");
    command(R"({"do":"gc"})");
    run("kept.style.width = '10px'; kept.className = 'wide'; kept.append('<div>y</div>')");

    run("for (var at = $('a'), depth = 0; at; at = $('x' + ++depth)) at.innerHTML = '<div id=\"x' + (depth + "
        "1) + '\"/>'");
    EXPECT_EQ(script("depth"), "510");

    for (const std::string property : {"margin", "padding", "height", "width", "lineHeight", "fontSize"})
        for (const char* length : {"2000000000", "-2000000000", "2000000000%", "2000000000dp", "0"})
            for (const char* id : {"a", "i", "body"})
                run("$('" + std::string(id) + "').style." + property + " = '" + length + "'");

    run("$('d').show()");
    EXPECT_LE(view("d").frame.size.height, 480);
    run("$('d').hide()");
}

TEST_F(Changes, PartsOutliveWhatHeldThem) {
    show(
        "<body><div id='a'><list id='l'><div data-role='listitem'><div id='t'>x</div></div></list></div>"
        "<div id='b'><slidingcontainer id='s'><slidingitem id='one'>1</slidingitem>"
        "<slidingitem id='two'>2</slidingitem></slidingcontainer></div></body>");
    run("var rows = $('l').getDataProvider(); rows.addItemObj({listitem: {listid: '7'}}); "
        "rows.refreshData()");
    wait();
    run("var parts = [$('t'), $('s').getSlidingItem('one')]; $('s').removeSlidingItemAt(0);"
        "$('a').innerHTML = ''; $('b').innerHTML = ''");
    command(R"({"do":"gc"})");
    run("for (var i = 0; i < 2; i++) parts[i].innerHTML = '<b>y</b>'");
}

}  // namespace
