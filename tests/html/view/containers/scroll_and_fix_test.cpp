// The scroll container, and blocks that stay while the body scrolls.
#include "support/PageClient.h"

namespace {

class Frames : public PageClient {};

TEST_F(Frames, ContentScrollsInsideItsPaddings) {
    showPage(
        "<body><div id='above' style='height:10'/><scroll id='box' "
        "style='height:100;margin:0;padding:20;border-size:2;"
        "border-color:#0000ff;background-color:#00ff00'><div "
        "style='height:200;background-color:#ff0000'>a</div>"
        "<div id='b' href='hear(1)'>b</div></scroll></body>");
    EXPECT_EQ(placeOf("a"), "22,32");
    script("$('above').style.height = '50'; $('box').scrollBy(40)");
    for (const auto& [y, color] :
         {std::pair{51, "#0000FF"}, {60, "#00FF00"}, {80, "#FF0000"}, {140, "#00FF00"}}) {
        EXPECT_EQ(colorAt(100, y), color) << y;
    }
    script("$('box').scrollTo('Bottom')");
    EXPECT_EQ(placeOf("b"), "22,108");
    tap("b");
    EXPECT_EQ(heard(), "1");
    script("$('box').style.display = 'none'");
    EXPECT_EQ(colorAt(100, 60), "#F7F7F7");
}

TEST_F(Frames, NewContentComesInWithTheAnimation) {
    showPage(
        "<body><scroll id='box' animation='slideleft' style='height:100'>"
        "<div style='height:100;background-color:#ff0000'/></scroll></body>");
    expectValues({{"$('box').append('')", "false"}});
    script("$('box').innerHTML = '<div style=\"height:50;background-color:#0000ff\"/>'");
    wait(200);
    EXPECT_EQ(colorAt(20, 20) + colorAt(300, 20), "#FF0000#0000FF");
    script("$('box').append('<div>more</div>')");
    wait();
    EXPECT_EQ(colorAt(20, 20) + colorAt(20, 90), "#0000FF#F7F7F7");
    EXPECT_EQ(placeOf("more"), "4,54");
}

TEST_F(Frames, NewContentOfAnotherHeightComesInWithTheAnimationToo) {
    showPage(
        "<body><scroll id='box' animation='slideleft'>"
        "<div style='height:50;background-color:#ff0000'/></scroll></body>");
    script("$('box').innerHTML = '<div style=\"height:90;background-color:#0000ff\"/>'");
    wait(200);
    EXPECT_EQ(colorAt(20, 20) + colorAt(300, 20), "#FF0000#0000FF");
}

TEST_F(Frames, TheEndOfABlockIsReachedThoughABlockOrItsContentHasChangedItsHeight) {
    const std::string more =
        "<div id='more' style='display:none'><div style='height:600'/></div><div href='hear(1)'>Send</div>";
    const std::string bar = "<footer><div id='more' style='display:none;height:60'>bar</div></footer>";
    const std::string high = "<div style='height:420'/><div href='hear(1)'>Send</div>";
    const struct {
        std::string page;
        const char *before, *end;
    } cases[] = {
        {"<body><form style='height:100%'>" + more + "</form></body>", "0,0", "0,440"},
        {"<body><form style='height:300'>" + more + "</form></body>", "0,0", "0,280"},
        {"<body><form style='height:300'><div>" + more + "</div></form></body>", "0,0", "0,280"},
        {"<body><div><div><form style='height:100%'>" + high + "</form></div></div></body>" + bar, "0,420",
         "0,380"},
        {"<body><div style='height:300'>" + more + "</div></body>", "0,0", "0,280"},
        {"<body><scroll style='height:300;margin:0'>" + more + "</scroll></body>", "0,0", "0,280"},
        {"<body><page>" + more + "</page></body>", "0,0", "0,440"},
        {"<leftcontainer>" + more + "</leftcontainer>", "0,0", "0,440"},
    };
    for (const auto& [page, before, end] : cases) {
        showPage(page);
        for (int time = 0; time < 2; ++time) {
            script("$('more').style.display = 'block'");
            wheel(100, 100, {0, 100000});
            EXPECT_EQ(placeOf("Send"), end) << page;
            tap("Send");
            EXPECT_EQ(heard(), "1") << page;
            script("$('more').style.display = 'none'");
            EXPECT_EQ(placeOf("Send"), before) << page;
        }
    }
}

TEST_F(Frames, TheLastRowOfAListComesIntoSightWhereNothingAroundItScrolls) {
    const std::string list =
        "<div style='height:60'>head</div><list id='l'>"
        "<div data-role='listitem' style='height:40'><font id='t'>-</font></div></list>";
    const std::string highList = "<list style='height:900'" + list.substr(list.find(" id='l'"));
    const std::pair<std::string, const char*> cases[] = {
        {"<body/><fixset><fix style='left:0;top:0;width:320;height:200'>" + list + "</fix></fixset>",
         "0,150"},
        {"<body/><fixset><fix style='left:0;top:0;width:320;height:200'><div style='height:200'>"
         "<div style='height:250'/>" +
             list + "</div></fix></fixset>",
         "0,150"},
        {"<header style='height:200'>" + list + "</header><body/>", "0,150"},
        {"<body><slidingcontainer style='height:200'><slidingitem>" + list +
             "</slidingitem></slidingcontainer></body>",
         "0,150"},
        {"<body><slidingcontainer style='height:200'><slidingitem><scroll style='margin:0'>" + list +
             "</scroll></slidingitem></slidingcontainer></body>",
         "0,150"},
        {"<body/><fixset><fix style='left:0;top:48;width:320'>" + highList + "</fix></fixset>", "0,410"},
        {"<body/><fixset><fix style='left:0;bottom:0;width:320'>" + highList + "</fix></fixset>", "0,410"},
        {"<body/><fixset><fix style='left:0;width:320'><form>" + highList + "</form></fix></fixset>",
         "0,410"},
    };
    for (const auto& [page, end] : cases) {
        showPage(page);
        script(
            "var data = $('l').getDataProvider();"
            "for (var i = 0; i < 30; i++) data.appendItemObj({t: {text: 'r' + i}}); data.refreshData()");
        wheel(100, 100, {0, 100000});
        wheel(100, 100, {0, 100000});
        EXPECT_EQ(placeOf("r29"), end) << page;
        wheel(100, 100, {0, -100000});
        EXPECT_NE(placeOf("r0"), "none") << page;
    }
}

TEST_F(Frames, AListInADialogIsSeenWhateverBlockTheDialogIsWrittenIn) {
    const std::string dialog =
        "<dialogset><dialog id='d' style='width:200;height:300'><list id='l'>"
        "<div data-role='listitem' style='height:40'><font id='t'>-</font></div></list></dialog></dialogset>";
    for (const std::string& page : {"<body/>" + dialog, "<body/><footer>" + dialog + "</footer>"}) {
        showPage(page);
        script(
            "$('d').show(); var data = $('l').getDataProvider();"
            "data.appendItemObj({t: {text: 'row'}}); data.refreshData()");
        wait();
        EXPECT_NE(placeOf("row"), "none") << page;
    }
}

TEST_F(Frames, ADialogStaysWhenAFieldInItIsTouchedWhereverItIsWritten) {
    const std::string dialog =
        "<dialogset><dialog id='d' style='width:200;height:200'>Name<input id='t'/></dialog></dialogset>";
    std::string before;
    for (const std::string& page :
         {"<body/>" + dialog, "<body><div style='height:900'/><a>Show</a>" + dialog + "</body>"}) {
        showPage(page);
        feed("keyboard", "216");
        script("$('d').show()");
        wait();
        if (before.empty()) before = placeOf("Name");
        tapAt(160, 220);
        command(R"({"do":"type","text":"typed"})");
        wait();
        EXPECT_EQ(painted(), "Name typed") << page;
        EXPECT_EQ(placeOf("Name"), before) << page;
    }
    feed("keyboard", "0");
}

TEST_F(Frames, AFixedBlockStaysOverTheBody) {
    showPage(
        "<body style='background-color:#ffffff'><div style='height:900'/></body><fixset>"
        "<fix id='fix' href='hear(1)' style='right:10;bottom:10;padding:5;background-color:#000000;"
        "background-opacity:0.2'>old</fix></fixset>");
    script("$('fix').innerHTML = 'outside<fix>inside</fix>'");
    drag(100, 400, 100, 100);
    EXPECT_EQ(placeOf("inside"), "245,425");
    EXPECT_EQ(colorAt(242, 422), "#CCCCCC");
    tap("inside");
    EXPECT_EQ(heard(), "1");
}

TEST_F(Frames, ASideForLandscapeReplacesTheOppositeOne) {
    showPage(
        "<body/><fixset><fix id='fix' style='left:10;top:10' "
        "landstyle='right:20;bottom:20'>a</fix></fixset>");
    rotate("landscape");
    EXPECT_EQ(placeOf("a"), "450,260");
    script("$('fix').className = 'other'");
    EXPECT_EQ(placeOf("a"), "450,260") << "after a restyle";
    open(App, "index");
    EXPECT_EQ(placeOf("a"), "450,260") << "on a page that opens in landscape";
    rotate("portrait");
    EXPECT_EQ(placeOf("a"), "10,10");
}

TEST_F(Frames, WhatLiesInAClosedBlockStaysOutOfSightAndTakesChangesWithIt) {
    showPage(
        "<body><collapse caption='More' expand='false'><toggle caption='switch' bindid='bound'/>"
        "<div id='bound'>bound</div><div id='goes'>goes</div><div id='comes' style='display:none'>comes</div>"
        "</collapse></body>");
    script("$('goes').style.display = 'none'; $('comes').style.display = 'block'");
    for (const char* text : {"switch", "bound", "goes", "comes"}) EXPECT_EQ(placeOf(text), "none") << text;
    tap("More");
    EXPECT_EQ(placeOf("bound") + placeOf("goes"), "nonenone");
    EXPECT_NE(placeOf("comes"), "none");
    tap("switch");
    EXPECT_NE(placeOf("bound"), "none");
}

TEST_F(Frames, ASidePanelOrBodyThatIsHiddenAtFirstStaysSoWhenItsContentChanges) {
    const std::string parts[] = {
        "<leftcontainer id='part' style='display:none'>%</leftcontainer><body/>",
        "<body id='part' style='display:none'>%</body>",
    };
    for (const char* content : {"<form>more</form>", "<grid><cell text='more'/></grid>"}) {
        for (std::string part : parts) {
            part.replace(part.find('%'), 1, std::string("<div id='text'>old</div>") + content);
            showPage("<header><div href='hear(1)'>Back</div></header>" + part);
            script("$('text').innerHTML = 'new'");
            EXPECT_EQ(paintedTexts(), "Back") << part;
            tap("Back");
            EXPECT_EQ(heard(), "1") << part;
            script("$('part').style.display = 'block'");
            EXPECT_EQ(paintedTexts(), "Back | new | more") << part;
        }
    }
}

TEST_F(Frames, TheBodyComesBackWhenAPanelAsWideAsThePageIsHiddenAgain) {
    showPage("<leftcontainer id='part' style='display:none'>panel</leftcontainer><body>main</body>");
    for (const std::string display : {"block", "none", "block", "none"}) {
        script("$('part').style.display = '" + display + "'");
        EXPECT_EQ(paintedTexts(), display == "block" ? "panel" : "main");
    }
}

TEST_F(Frames, WhatFillsItsBlockKeepsItsHeightWhenTheBlockChanges) {
    const std::string filling[] = {"<indexbar id='x'><section text='A'/></indexbar>",
                                   "<jiugong id='x'><page><cell text='A'/></page></jiugong>"};
    const std::pair<std::string, int> blocks[] = {
        {"<div>%</div>", 460},
        {"<div style='height:200'><div>%</div></div>", 200},
        {"<table><tr><td>%</td></tr></table>", 460},
        {"<table><tr><td style='height:120'>%</td></tr></table>", 120},
        {"<slidingcontainer><slidingitem>%</slidingitem></slidingcontainer>", 460}};
    for (const std::string& one : filling) {
        for (auto [block, height] : blocks) {
            showPage("<body>" + block.replace(block.find('%'), 1, "<div id='t'>a</div>" + one) + "</body>");
            for (const char* change : {"", "$('t').innerHTML = 'b'", "$('t').innerHTML = 'c'"}) {
                script(change);
                wait();
                EXPECT_EQ(view("x").rect.height, height) << block << change;
            }
        }
    }
}

TEST_F(Frames, WhatAViewHoldsFollowsItsSize) {
    const std::string header = "<header><font id='t'>a</font></header>";
    const std::string grows = "$('t').innerHTML = 'a text that is longer than one line of the page'";
    const struct {
        std::string part, markup, change;
    } cases[] = {
        {"SliderPopover", "<body><font id='t'>5</font><slider width='fill_parent'/></body>",
         "$('t').innerHTML = '100'"},
        {"ScrollView",
         "<leftcontainer id='t' style='width:80;display:none'><font>a</font></leftcontainer>"
         "<body><tree><item caption='A'/></tree></body>",
         "$('t').style.display = 'block'"},
        {"IndexbarTableView", header + "<body><indexbar><section text='A'/></indexbar></body>", grows},
        {"ScrollView", header + "<body><jiugong><page/></jiugong></body>", grows},
        {"PhotoUploadUIView", header + "<body><photoupload/></body>", grows}};
    for (const auto& each : cases) {
        showPage(each.markup);
        // The last one is the bar of the launcher's pages.
        const auto end = [&each] {
            std::string corner;
            for (const ScreenView& part : screenViews()) {
                if (part.className == each.part)
                    corner = std::to_string(int(part.frame.right())) + "," +
                             std::to_string(int(part.frame.bottom()));
            }
            return corner;
        };
        const std::string before = end();
        EXPECT_NE(before, "") << each.markup;
        script(each.change);
        wait();
        EXPECT_EQ(end(), before) << each.markup;
    }
}

TEST_F(Frames, WhatATapOpensIsSeenThoughSomethingAboveItCloses) {
    std::string items;
    for (int i = 0; i < 14; ++i) items += "<item caption='i'/>";
    const std::string pages[] = {
        "<tree caption='root' checkbox='true' checkbox-location='left'><item caption='a'>" + items +
            "</item><item caption='b'>" + items + "</item></tree>",
        "<tree id='t' caption='root'><item id='A' caption='a' "
        "href='$(\"t\").getTreeItemById(\"A\").collapseClick()'>" +
            items +
            "</item><item id='B' caption='b' href='$(\"t\").getTreeItemById(\"B\").collapseClick()'>" +
            items + "</item></tree>",
        "<toggle caption='a' groupid='g' bindid='A'/><div id='A' style='height:700'/>"
        "<toggle caption='b' groupid='g' bindid='B'/><div id='B' style='height:700'/>"};
    for (const std::string& page : pages) {
        showPage("<body>" + page + "</body>");
        tap("a");
        script("scrollTo('bottom')");
        tap("b");
        EXPECT_EQ(painted().substr(0, 1), "b") << page;
    }
}

TEST_F(Frames, WhatGoesByTheHeightOfTheBodyFollowsItInsideOtherBlocks) {
    const std::string parts[] = {"<list id='x'><item data-role='listitem'>a</item></list>",
                                 "<indexbar id='x'><section text='A'/></indexbar>",
                                 "<jiugong id='x'><page/></jiugong>",
                                 "<browser id='x'/>",
                                 "<div id='x' style='height:100%'>a</div>",
                                 "<grid id='x' style='height:100%'><cell text='a'/></grid>"};
    for (const std::string& part : parts) {
        for (const std::string start : {"<body>", "<leftcontainer>", "<body><page>"}) {
            const std::string end = start == "<body><page>" ? "</page></body>" : "</" + start.substr(1);
            showPage(start + "<div><div>" + part + "</div></div>" + end +
                     "<footer><div id='bar' style='height:40px'>bar</div></footer>");
            EXPECT_EQ(view("x").rect.height, 420) << start << part;
            for (const std::string display : {"none", "block", "none"}) {
                script("$('bar').style.display = '" + display + "'");
                EXPECT_EQ(view("x").rect.height, display == "none" ? 460 : 420) << start << part;
            }
        }
    }
}

TEST_F(Frames, WhatGoesByTheHeightOfTheBodyFollowsItAlsoWhileAPanelLeavesTheBodyNoRoom) {
    for (const char* meanwhile : {"", "$('text').innerHTML = 'new'"}) {
        showPage(
            "<header><div id='bar' style='height:40;display:none'>bar</div></header>"
            "<leftcontainer id='menu' style='width:100%;display:none'>menu</leftcontainer>"
            "<body><div id='text'>old</div><div><div><list id='x'/></div></div></body>");
        for (const std::string display : {"block", "none"}) {
            script("$('menu').style.display = 'block'");
            script("$('bar').style.display = '" + display + "'");
            script(meanwhile);
            script("$('menu').style.display = 'none'");
            EXPECT_EQ(view("x").rect.height, display == "none" ? 460 : 420) << meanwhile;
        }
    }
}

TEST_F(Frames, AMarqueeWithoutADelayDoesNotHoldTheClientUp) {
    showPage("<body><marquee id='text'>moving</marquee></body>");
    expectValues({{"($('text').scrolldelay = 'abc', $('text').scrolldelay)", "0"}});
    wait();
}

}  // namespace
