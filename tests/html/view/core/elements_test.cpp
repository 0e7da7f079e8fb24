// Pictures, moving texts, blocks that close and dialogs.
#include <gtest/gtest.h>

#include "html/view/containers/DialogView.h"
#include "html/view/text/LabelView.h"
#include "os/base/ArrayList.h"
#include "os/utils/Encodings.h"
#include "platform/graphics/UIImage.h"
#include "platform/loop/RunLoop.h"
#include "platform/scroll/UIScrollView.h"
#include "platform/views/Display.h"
#include "support/ShownPage.h"

namespace {

class Elements : public PageTest {
  protected:
    Elements() { RunLoop::main().useManualClock(); }

    static std::string page(const std::string& body) {
        return "<html><head><title show='false'/></head><body>" + body + "</body></html>";
    }
};

TEST_F(Elements, PicturesKeepTheirProportions) {
    const NSData png = UIImage::imageWithColor(UIColor::redColor(), {400, 200})->pngData();
    const std::string src = " src='data:image/png;base64," +
                            Utils::base64Encode(png.bytes(), static_cast<int>(png.length()))->str() + "'";
    ShownPage shown(page(
        "<img id='natural'" + src + "/><br/><img id='wide' style='width:100px'" + src +
        "/><img id='high' style='height:20px'" + src + "/><img id='both' style='width:30px;height:30px'" +
        src + "/><img id='none' src='missing.png'/><br/><a href=\"javascript:void('a')\"><img id='linked' " +
        "style='width:40px'" + src + "/></a>"));
    EXPECT_EQ(
        shown.frames("natural wide high both none linked"),
        "natural 0 0 320 160; wide 0 160 100 50; high 100 175 40 20; both 140 170 30 30; none 170 185 0 0; "
        "linked 0 210 40 20");
    EXPECT_EQ(shown.colorAt(110, 185), 0xFFFF0000u);
    shown.tap(10, 220);
    EXPECT_EQ(shown.openedScript(), "void('a')");
}

TEST_F(Elements, ATextIsStruckAndUnderlinedWhereItsLettersAreWhateverTheSpaceBetweenItsLines) {
    for (const std::string decoration : {"line-through", "underline"}) {
        std::string before;
        for (const char* spacing : {"0", "10", "30"}) {
            ShownPage shown(page("<div style='width:60px;color:#ff0000;line-height:" + std::string(spacing) +
                                 "px;text-decoration:" + decoration + "'>a&#160;&#160;&#160;a</div>"));
            std::string lines;  // seen between the letters
            for (int y = 0; y < 60; ++y)
                if (shown.colorAt(25, y) == 0xFFFF0000u) lines += std::to_string(y) + " ";
            EXPECT_NE(lines, "");
            EXPECT_EQ(lines, before.empty() ? lines : before) << decoration << spacing;
            before = lines;
        }
    }
}

TEST_F(Elements, APictureInALinkOpensItAsTheLinkSays) {
    ShownPage shown(page("<a href='http://host/7' urltype='download' filename='plan.pdf'><img id='i'/></a>"));
    const JRef<View*> picture = shown.view("i");
    EXPECT_EQ(picture->getPath(picture->href, picture->urltype)->str(), "download:http://host/7");
    EXPECT_EQ(picture->filename->str(), "plan.pdf");
}

TEST_F(Elements, ALinkOpensByATapAndByAScript) {
    for (const std::string attribute : {"href", "onclick"}) {
        ShownPage shown(page("<a id='a' " + attribute + "=\"javascript:void('a')\">link</a> text"));
        shown.tap(10, 10);
        EXPECT_EQ(shown.openedScript(), "void('a')") << attribute;
        shown.tap(70, 10);
        EXPECT_EQ(shown.openedScript(), "") << attribute;
        static_cast<LabelView&>(*shown.view("a")).imitateClick();
        EXPECT_EQ(shown.openedScript(), "void('a')") << attribute;
    }
}

TEST_F(Elements, AMarqueeMovesUntilItsPassesAreDone) {
    const struct {
        const char* attributes;
        bool movesAtFirst, movesLater;
    } cases[] = {{"", true, true},
                 {"loop='1'", true, false},
                 {"disabled='true'", false, false},
                 {"behavior='alternate' direction='right'", true, true}};
    for (const auto& c : cases) {
        ShownPage shown(page("<marquee " + std::string(c.attributes) + ">moving text</marquee>"));
        const auto moves = [&] {
            const auto picture = [&] {
                shown.draw();
                return std::string(Display::main().picture()->pngData().view());
            };
            const std::string before = picture();
            RunLoop::main().step(2.5);
            return picture() != before;
        };
        EXPECT_EQ(moves(), c.movesAtFirst) << c.attributes;
        RunLoop::main().step(30);
        EXPECT_EQ(moves(), c.movesLater) << c.attributes;
    }
}

TEST_F(Elements, AMarqueeShowsAllLinesOfItsMarkupInOne) {
    ShownPage shown(page("<marquee id='m'>one\n    two</marquee>"));
    EXPECT_EQ(shown.view("m")->value->str(), "one two");
}

TEST_F(Elements, TheColumnOfNumbersFitsTheLastOne) {
    std::string lines;
    for (int i = 0; i < 99; ++i) lines += "<li>x</li>";
    ShownPage shown(page("<ol><li><b id='first'>x</b></li>" + lines + "</ol>"));
    EXPECT_EQ(shown.frames("first"), "first 46 0 10 20");  // "100." and the gap
}

TEST_F(Elements, ATapOnItsCaptionClosesABlock) {
    ShownPage shown(
        page("<collapse id='c' caption='More'><div>one</div><div style='display:none'>two</div></collapse>"
             "<div id='after'>x</div>"));
    EXPECT_EQ(shown.frames("after"), "after 0 68 320 20");
    shown.tap(50, 20);
    EXPECT_EQ(shown.frames("after"), "after 0 48 320 20");
    shown.tap(50, 20);
    EXPECT_EQ(shown.frames("after"), "after 0 68 320 20") << "what the page hides stays hidden";
}

TEST_F(Elements, ALongCaptionOfABlockTakesSeveralLines) {
    ShownPage shown(
        page("<collapse caption='What happens if the last train is cancelled?' expand='false'>x</collapse>"
             "<div id='after'>x</div>"));
    EXPECT_EQ(shown.frames("after"), "after 0 56 320 20");
    shown.tap(50, 54);
    EXPECT_EQ(shown.frames("after"), "after 0 76 320 20");
}

TEST_F(Elements, APictureLeavesTheRoundLineAroundItsBlockInSight) {
    const NSData png = UIImage::imageWithColor(UIColor::redColor(), {40, 40})->pngData();
    ShownPage shown(
        page("<div style='border-size:10px;border-color:#0000FF;border-radius:40px'>"
             "<img style='width:100%;height:200px' src='data:image/png;base64," +
             Utils::base64Encode(png.bytes(), static_cast<int>(png.length()))->str() + "'/></div>"));
    // The line runs round (45, 45), from 45 to 35 pixels away.
    EXPECT_EQ(shown.colorAt(17, 17), 0xFF0000FFu);
    EXPECT_EQ(shown.colorAt(24, 24), 0xFFFF0000u);
}

TEST_F(Elements, AFrameWithAWideSideFollowsTheRoundCorners) {
    const std::string block =
        "<div style='height:80px;border-radius:20px;background-color:#FF0000;"
        "border-color:#0000FF;border-left-size:10px;";
    ShownPage shown(page(block + "border-size:2px'/>" + block + "'/>"));
    constexpr uint32_t red = 0xFFFF0000, blue = 0xFF0000FF;
    const uint32_t ground = shown.colorAt(160, 300);
    const std::tuple<int, int, uint32_t> places[] = {
        {2, 2, ground}, {8, 8, blue},  {16, 7, red},     {9, 42, blue},   {10, 42, red},  {1, 78, ground},
        {160, 1, blue}, {160, 2, red}, {317, 1, ground}, {318, 42, blue}, {317, 42, red}, {160, 79, blue}};
    for (const auto& [x, y, color] : places) EXPECT_EQ(shown.colorAt(x, y), color) << x << ", " << y;
    // Corners between sides without a line have none.
    for (int y = 80; y < 100; ++y) {
        for (int x = 300; x < 320; ++x) EXPECT_GE(shown.colorAt(x, y) >> 16 & 0xFF, ground >> 16 & 0xFF);
    }
}

TEST_F(Elements, ADialogOpensItsLinkAndGoes) {
    ShownPage shown(
        "<html><head><title show='false'/></head><body/><dialogset><dialog id='d' title='Sure?' oktext='Yes' "
        "canceltext='No' okhref=\"javascript:void('yes')\" "
        "style='width:200px'>text</dialog></dialogset></html>");
    auto& dialog = static_cast<DialogView&>(*shown.view("d"));
    dialog.show();
    EXPECT_EQ(shown.frames("d"), "d 60 172 200 116");
    EXPECT_EQ(shown.page().shownDialogs->length(), 1);
    shown.draw();
    shown.tap(210, 280);
    EXPECT_EQ(shown.openedScript(), "void('yes')");
    EXPECT_EQ(shown.page().shownDialogs->length(), 0);
    EXPECT_FALSE(dialog.isShowing());
    dialog.show();
    dialog.setShowFooter(false);
    EXPECT_EQ(shown.frames("d"), "d 60 196 200 68");
    dialog.hide(false);
    EXPECT_EQ(dialog.sysView->superview(), nullptr);
}

TEST_F(Elements, ALongDialogScrollsBetweenItsTitleAndItsButtons) {
    ShownPage shown(
        page("<dialog id='d' oktext='Yes' okhref=\"javascript:void('yes')\" style='width:200px'>"
             "<div href=\"javascript:void('content')\" style='height:2000px;background-color:#ff0000'/>"
             "</dialog>"));
    auto& dialog = static_cast<DialogView&>(*shown.view("d"));
    dialog.show();
    shown.draw();
    static_cast<UIScrollView&>(*dialog.sysView).setContentOffset({0, 500});
    shown.draw();
    const int top = dialog.rect.y + 20, bottom = dialog.rect.y + dialog.rect.height - 20;
    EXPECT_EQ(shown.colorAt(70, top), 0xFFF7F7F7u);
    EXPECT_EQ(shown.colorAt(70, 240), 0xFFFF0000u);
    EXPECT_EQ(shown.colorAt(70, bottom), 0xFFF7F7F7u);
    shown.tap(70, top);
    EXPECT_EQ(shown.openedScript(), "");
    shown.tap(160, bottom);
    EXPECT_EQ(shown.openedScript(), "void('yes')");
}

}  // namespace
