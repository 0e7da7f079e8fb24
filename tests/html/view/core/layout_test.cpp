// Markup in, frames out. Every character is 10 wide and every line 20 high; the page is 320 x 480.
#include <gtest/gtest.h>

#include "html/css/StyleCodes.h"
#include "support/ShownPage.h"

namespace {

class Layout : public PageTest {
  protected:
    static std::string page(const std::string& sheet, const std::string& body,
                            const std::string& around = "") {
        return "<html><head><title show='false'/><style>" + sheet + "</style></head>" + around +
               "<body id='body'>" + body + "</body></html>";
    }
};

struct Case {
    const char* says;
    const char* sheet;
    const char* body;
    const char* frames;  // "id x y width height; ..."
    const char* texts = nullptr;
};

std::string idsOf(const std::string& frames) {
    std::string ids;
    for (size_t start = 0; start < frames.size(); start = frames.find("; ", start) + 2) {
        ids += frames.substr(start, frames.find(' ', start) - start) + " ";
        if (frames.find("; ", start) == std::string::npos) break;
    }
    return ids;
}

TEST_F(Layout, PlacesChildrenInLines) {
    const Case cases[] = {
        {"a div is as wide as its parent, and as high as its text", "",
         "<div id='a'>abc</div><div id='b'>d</div>", "a 0 0 320 20; b 0 20 320 20"},
        {"boxes that fit stand side by side, the next one starts a line", "div{width:150px;height:30px}",
         "<div id='a'/><div id='b'/><div id='c'/>", "a 0 0 150 30; b 150 0 150 30; c 0 30 150 30"},
        {"borders and paddings are inside the width, margins outside",
         "#a{width:100px;padding:4px;border-size:1px;margin:10px 6px}",
         "<div id='a'><div id='b'>x</div></div>", "a 6 10 100 30; b 5 5 90 20"},
        {"a side beats the shorthand", "#a{margin:8px;margin-left:3px;width:50px;height:10px}",
         "<div id='a'/>", "a 3 8 50 10"},
        {"full width leaves room for the margins", "#a{width:100%;margin:0 10px}", "<div id='a'>x</div>",
         "a 10 0 300 20"},
        {"a filling box takes the rest of its line", "#a{width:100px;height:20px}#b{width:fill_parent}",
         "<div id='a'/><div id='b'>x</div>", "a 0 0 100 20; b 100 0 220 20"},
        {"and has the height that its attribute says", "", "<div id='a' width='fill_parent' height='30'/>",
         "a 0 0 320 30"},
        {"a height has no rest to fill", "#a,#b{height:fill_parent}",
         "<div id='a'>x</div><textarea id='b' rows='1' style='padding:0'/><div id='c'/>",
         "a 0 0 320 20; b 0 20 320 20; c 0 40 320 0"},
        {"percentages are of the parent", "#a{width:200px;height:100px}#b{width:50%;height:50%}",
         "<div id='a'><div id='b'/></div>", "a 0 0 200 100; b 0 0 100 50"},
        {"lines are centred or set to the right",
         "#a{text-align:center}#b{text-align:right}div div{}.x{width:20px;height:9px}",
         "<div id='a'><div class='x' id='c'/></div><div id='b'><div class='x' id='d'/></div>",
         "c 150 0 20 9; d 300 0 20 9"},
        {"short content stands in the middle or at the bottom of a set height",
         "#a{height:60px;vertical-align:middle}#b{height:60px;vertical-align:bottom}",
         "<div id='a'><div id='c'>x</div></div><div id='b'><div id='d'>x</div></div>",
         "c 0 20 320 20; d 0 40 320 20"},
        {"what isn't displayed takes no room, what is hidden does", "#a{display:none}#b{visibility:hidden}",
         "<div id='a'>x</div><div id='b'>x</div><div id='c'>x</div>", "b 0 0 320 20; c 0 20 320 20"},
        {"a br ends the line; alone it leaves an empty one", "div{width:20px;height:10px}",
         "<div id='a'/><br/><div id='b'/><br/><br/><div id='c'/>", "a 0 0 20 10; b 0 10 20 10; c 0 40 20 10"},
        {"a long text wraps within its block", "#a{width:100px}", "<div id='a'>0123456789abcde</div>",
         "a 0 0 100 40"},
        {"words stay whole where they can", "#a{width:100px}", "<div id='a'>one three four</div>",
         "a 0 0 100 40"},
        {"those of a tile, too", "", "<menu id='a' width='100' caption='one three four'/>", "a 0 0 100 40",
         "one three | four"},
        {"which grows for them", "", "<menu id='a' width='100' caption='one seventy four more'/>",
         "a 0 0 100 60", "one | seventy | four more"},
        {"but break where the box is too low for them", "#a{width:100px;height:40px}",
         "<menu id='a' caption='one seventy four'/>", "a 0 0 100 40", "one sevent | y four"},
        {"and where a picture leaves too little, if more wouldn't be seen", "",
         "<menu id='a' width='100' caption='one three four' icon='res:none.png'/>", "a 0 0 100 40",
         "one three | four"},
        {"those of a prompt", "#a{width:116px}", "<handsign id='a' prompt='one three four'/>",
         "a 0 0 116 104", "one three | four"},
        {"of a sheet", "#a{height:60px}", "<sheet id='a'>7|one three four</sheet>", "a 0 0 320 60",
         "one three | 7 | four"},
        {"and of what stands for a picture", "",
         "<preview id='a' alt='The picture of your order is missing'/>", "a 0 0 320 412",
         "The picture of your order is | missing"},
        {"a row keeps its children on one line and shares what is left",
         "#a{width:60px;height:10px}#b{width:fill_parent;height:10px}#c{width:fill_parent;height:10px}",
         "<h id='h'><div id='a'/><div id='b'/><div id='c'/></h>",
         "h 0 0 320 10; a 0 0 60 10; b 60 0 130 10; c 190 0 130 10"},
        {"a long text or a field beside others takes what they leave",
         "img,input{height:20px}img{width:40px}",
         "<h><img/><ediv id='a'>a text that is too long for it</ediv></h>"
         "<h><ediv>kg</ediv><input type='text' id='b'/><ediv id='c'>per day</ediv></h>",
         "a 40 0 280 40; b 20 0 230 20; c 250 0 70 20"},
        {"also beside one that fills the line", "#a{width:fill_parent}input{height:20px}",
         "<h><div id='a'>Your name</div><input type='text' id='b'/></h>", "a 0 0 160 20; b 160 0 160 20"},
        {"and where little but a letter's width is left", "#a{width:fill_parent}",
         "<h><ediv id='b'>a text that takes nearly it all</ediv><div id='a'>Ann</div></h>",
         "b 0 0 160 60; a 160 0 160 20"},
        {"or less than its padding, or than a field that can be written in",
         "#a{width:fill_parent;padding:0 9px}input{height:20px}",
         "<h><ediv id='b'>a text that takes nearly all of it</ediv><div id='a'>Ann</div></h>"
         "<h><ediv>a text that takes nearly it all</ediv><input type='text' id='c'/></h>",
         "b 0 0 160 60; a 160 0 160 20; c 160 20 160 20"},
        {"but no word breaks for it while fields have room", "input{height:20px}",
         "<h><ediv id='a'>Responsibility</ediv><input type='text' id='b'/><input type='text'/></h>",
         "a 0 0 140 20; b 140 0 90 20"},
        {"nor while another text can begin a second line", "input{width:50%;height:20px}",
         "<h><ediv id='a'>Temperature</ediv><input type='text'/><ediv id='b'>per year</ediv></h>",
         "a 0 0 110 20; b 270 0 50 40"},
        {"in a block it has the next line then", "#a{width:fill_parent}",
         "a text that takes nearly it all<div id='a'>Ann</div>", "a 0 20 320 20"},
        {"but nothing from something short", "div{width:fill_parent}",
         "<h><ediv id='a'>1.</ediv><div id='b'>Monday</div><div>Tuesday</div><div>Wednesday</div>"
         "<div>Friday</div></h>",
         "a 0 0 20 20; b 20 0 75 20"},
        {"but not beside an empty one", ".s{width:fill_parent}",
         "<h><ediv id='a'>a text that takes its line</ediv><div class='s'/><ediv id='b'>12.50</ediv></h>"
         "<h><ediv id='c'>a text that takes</ediv><div class='s'/><ediv id='d'>12.50</ediv></h>",
         "a 0 0 260 20; b 270 0 50 20; c 0 0 170 20; d 270 0 50 20"},
        {"nor where that would be in the way", ".s{width:fill_parent}",
         "<h><ediv id='a'>a text that takes more than one</ediv><div class='s'/><ediv "
         "id='b'>12.50</ediv></h>",
         "a 0 0 270 40; b 270 0 50 20"},
        {"of several texts that are too long together the longest give way", "",
         "<h><ediv id='a'>ordered on Friday</ediv><ediv id='b'>paid on Monday</ediv><ediv "
         "id='c'>12.50</ediv></h>",
         "a 0 0 130 40; b 130 0 140 20; c 270 0 50 20"},
        {"of Chinese words two signs stay together", "",
         "<h><ediv id='a'>开始时间</ediv><ediv id='b'>123456789012345678901234567890</ediv></h>",
         "a 0 0 20 40; b 20 0 300 20"},
        {"but for a number", "",
         "<h><ediv id='a'>开始时间</ediv><ediv id='b'>1234567890123456789012345678901</ediv></h>",
         "a 0 0 10 80; b 10 0 310 20"},
        {"a column gives each child a line", "div{width:20px;height:10px}",
         "<v id='v'><div id='a'/><div id='b'/></v>", "v 0 0 320 20; a 0 0 20 10; b 0 10 20 10"},
        {"list lines have a column for their mark", "",
         "<ol id='l'><li id='a'>one</li><li id='b'>two</li></ol>",
         "l 0 0 320 40; a 0 0 320 20; b 0 20 320 20"},
        {"a list line keeps its texts in their order", "",
         "<ul><li>one <b id='a'>two</b> <font id='b'>six</font></li></ul>", "a 64 0 40 20; b 104 0 30 20"},
        {"texts go on from one another", "#a{width:100px}",
         "<div id='a'>one <b id='b'>two three</b> <font id='c'>four</font></div>",
         "a 0 0 100 40; b 0 0 100 40; c 60 20 40 20"},
        {"also in centred lines, round what is higher, and with all that is in the lines",
         "#a{width:100px;text-align:center}img{width:20px;height:30px}",
         "<div id='a'>one <i id='b'>two three <u/></i> <img id='c'/> <b id='d'>four six</b></div>",
         "a 0 0 100 70; b 0 0 100 45; c 70 20 20 30; d 10 50 80 20"},
        {"no line begins with a comma, a tag before it or not", "#a{width:100px}",
         "<div id='a'>to <b id='b'>the bridge</b>, <i id='c'>x</i><br/>12 <b id='d'>45678</b><i "
         "id='e'>90.</i></div>",
         "b 0 0 100 40; c 80 20 10 20; d 0 60 50 20; e 50 60 30 20"},
        {"a minus and a date stay whole, a word with a hyphen doesn't", "#a{width:100px}",
         "<div id='a'>Account: <i id='b'>-12</i><br/>on the <i id='c'>2027-01-05</i><br/>a <i "
         "id='d'>well-known</i></div>",
         "b 0 20 30 20; c 0 60 100 20; d 0 80 100 40"},
        {"nor does a number beside a text, if it fits into a line", "#a{width:100px}",
         "<div id='a'>No. <i id='b'>M-2041</i></div>", "b 40 0 60 20"},
        {"a number that is too long for any line ends it behind a hyphen", "#a{width:100px}",
         "<div id='a'><i id='b'>0170-1234567</i><u>x</u></div>", "b 0 0 100 40"},
        {"a slash may begin a line, if a word fills the one before", "#a{width:100px}",
         "<div id='a'><i id='b'>abcdefghij/klmno</i><u id='c'>x</u></div>", "b 0 0 100 40; c 60 20 10 20"},
        {"or a dash", "#a{width:100px}", "<div id='a'><i id='b'>08:00–16:45</i><u id='c'>x</u></div>",
         "b 0 0 100 40; c 50 20 10 20"},
        {"texts with a width stand side by side as boxes do", "#a{width:100px}i{width:50px}",
         "<div id='a'><i>12345</i><i id='b'>67890</i><i id='c'>12345</i><i id='d'>67890</i></div>",
         "b 50 0 50 20; c 0 20 50 20; d 50 20 50 20"},
        {"a blank that is named counts", "", "<b>a</b>&nbsp;<i id='b'>b</i>&#160;<i id='c'>c</i>",
         "b 20 0 20 20; c 40 0 10 20"},
        {"a blank stays between letters of any kind", "", "café <b id='a'>über</b> <i id='b'>中</i>",
         "a 50 0 50 20; b 100 0 10 20"},
        {"a line end between Chinese characters is none, but for links", "",
         "中文\n <b id='a'>字</b> <i id='b'>字</i><a href='x' id='c'>字</a>\n<a href='x' id='d'>字</a>",
         "a 20 0 20 20; b 40 0 10 20; c 50 0 20 20; d 70 0 10 20"},
        {"and it stays beside a picture", "img{width:20px;height:20px}",
         "a <img id='a'/> <b id='b'>c</b><img id='c'/>", "a 20 0 20 20; b 50 0 10 20; c 60 0 20 20"},
        {"and beside a label", "", "<label id='a'>Sum</label> <b id='b'>7</b>", "a 0 0 40 20; b 40 0 10 20"},
        {"the end of a line does without", "#a{width:100px}",
         "<div id='a'>one <b id='b'>two 12</b> <i id='c'>x</i></div>", "b 40 0 70 20; c 0 20 10 20"},
        {"also where it stands at the right", "#a{width:100px;text-align:right}",
         "<div id='a'><b id='b'>1234567</b> <i id='c'>89012</i></div>", "b 30 0 80 20; c 50 20 50 20"},
        {"nor does a set width hold one", "b{width:50px;text-align:right}",
         "<div id='a'><b id='b'>1234</b> EUR</div>", "b 0 0 50 20"},
        {"a margin stays at the end of a line", "#a{text-align:right}#b{margin-right:30px}",
         "<div id='a'><b id='b'>7</b> <i style='display:none'>x</i></div>", "b 280 0 20 20"},
        {"a text isn't sent to the next line by the blank before it",
         "img{width:40px;height:20px}#b{width:280px}", "<img id='a'/> <label id='b'>x</label>",
         "a 0 0 40 20; b 40 0 280 20"},
        {"a padding's percentage is of the parent", "#a{width:120px;padding:10px}#b{padding:10%}",
         "<div id='a'><div id='b'><div id='c'/></div></div>", "b 10 10 100 20; c 10 10 80 0"},
        {"a character set and an import end at their semicolon",
         "@charset \"utf-8\"; @import url(a.css); #a{height:5px}", "<div id='a'/>", "a 0 0 320 5"},
        {"a comment in an inline style", "", "<div id='a' style='/* a;b:c */ height:5px;/**/width:9px'/>",
         "a 0 0 9 5"},
    };
    for (const Case& c : cases) {
        ShownPage shown(page(c.sheet, c.body));
        EXPECT_EQ(shown.frames(idsOf(c.frames)), c.frames) << c.says;
        EXPECT_EQ(c.texts ? paintedTexts() : "", c.texts ? c.texts : "") << c.says;
    }
}

TEST_F(Layout, ALabelWithoutATextShowsItsColour) {
    ShownPage shown(page("label{width:40px;height:20px}", "<label style='background-color:#ff0000'/> late"));
    EXPECT_EQ(shown.colorAt(10, 10), 0xFFFF0000U);
}

TEST_F(Layout, TheColourOfMarkedLinesEndsWithTheirWords) {
    ShownPage shown(page("#a{width:100px}",
                         "<div id='a'><b style='background-color:#ff0000'>one three four "
                         "six</b></div>"));
    for (const auto& [x, y, isMarked] :
         {std::tuple(95, 10, false), {5, 10, true}, {95, 30, false}, {75, 21, true}})
        EXPECT_EQ(shown.colorAt(x, y) == 0xFFFF0000u, isMarked) << x << ", " << y;
}

TEST_F(Layout, PlacesThePartsOfAPage) {
    const struct {
        const char* says;
        std::string markup;
        const char* frames;
    } cases[] = {
        {"a page without a title gets a bar with its name", "<html><body id='body'/></html>",
         "body 0 48 320 432"},
        {"bars take their height, the body the rest",
         page("#top{height:40px}#end{padding:5px}", "x", "<header id='top'/><footer id='end'>y</footer>"),
         "top 0 0 320 40; end 0 40 320 30; body 0 70 320 410"},
        {"a bar's percentage is of the page",
         page("header{height:30%}footer{height:10%}#half{height:50%}", "x",
              "<header id='top'><div id='half'/></header><footer id='end'>y</footer>"),
         "top 0 0 320 144; half 0 0 320 72; end 0 144 320 48; body 0 192 320 288"},
        {"fixed blocks stand against the page, as wide as what they hold",
         page("#a{right:10px;bottom:10px;padding:5px}#b{width:100px;height:20px}", "x",
              "<fixset><fix id='a'>abc</fix><fix id='b'/></fixset>"),
         "a 270 440 40 30; b 110 230 100 20; body 0 0 320 480"},
        {"side containers stand beside the body",
         page("leftcontainer{width:80px}", "x", "<leftcontainer id='side'/>"),
         "side 0 0 80 480; body 80 0 240 480"},
    };
    for (const auto& c : cases) {
        ShownPage shown(c.markup);
        EXPECT_EQ(shown.frames(idsOf(c.frames)), c.frames) << c.says;
    }
}

TEST_F(Layout, AChangeLaysOutWhatItTouches) {
    ShownPage shown(page("#a{width:100px}", "<div id='a'>x</div><div id='b'>y</div><div id='c'>z</div>"));
    const auto set = [&](const char* id, const char* name, const char* value, int code) {
        shown.view(id)->setCssStyleFromJS(newString(name), newString(value), code);
        return shown.frames("a c");
    };
    EXPECT_EQ(shown.frames("a c"), "a 0 0 100 20; c 0 40 320 20");
    EXPECT_EQ(set("b", "height", "50px", 7), "a 0 0 100 20; c 0 70 320 20");
    EXPECT_EQ(set("b", "display", "none", StyleCodeDisplay), "a 0 0 100 20; c 0 20 320 20");
    EXPECT_EQ(set("b", "display", "block", StyleCodeDisplay), "a 0 0 100 20; c 0 70 320 20");
    // What a script has set stays when the class changes.
    shown.view("b")->setCssClassName(newString("other"));
    EXPECT_EQ(shown.frames("b"), "b 0 20 320 50");
}

}  // namespace
