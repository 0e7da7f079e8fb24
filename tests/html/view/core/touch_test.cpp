// What is seen, touched and scrolled on a page.
#include <gtest/gtest.h>

#include "event/ScrollPageEvent.h"
#include "html/css/StyleCodes.h"
#include "html/view/core/BlockView.h"
#include "html/view/core/DivView.h"
#include "platform/loop/RunLoop.h"
#include "platform/scroll/UIScrollView.h"
#include "platform/views/Display.h"
#include "support/ShownPage.h"

namespace {

class Touch : public PageTest {
  protected:
    static std::string page(const std::string& sheet, const std::string& body) {
        return "<html><head><title show='false'/><style>" + sheet + "</style></head><body id='body'>" + body +
               "</body></html>";
    }
    /// The attribute of a link whose script does nothing.
    static std::string link(const std::string& mark) { return " href=\"javascript:void('" + mark + "')\""; }
    /// The mark of the link that was opened since the last call.
    static std::string opened(ShownPage& shown) {
        const std::string script = shown.openedScript();
        const size_t start = script.find('\''), end = script.rfind('\'');
        return start == end ? "" : script.substr(start + 1, end - start - 1);
    }
};

TEST_F(Touch, ATapOpensTheNearestLink) {
    ShownPage shown(
        page("div{height:40px}", "<div" + link("div") + ">text</div><div" + link("outer") +
                                     "><div>inner text</div></div><div" + link("div") + "><a" + link("a") +
                                     ">link</a></div><div>nothing</div><div style='width:100px'>one <a" +
                                     link("flowing") + ">two three</a></div>"));
    const struct {
        int x, y;
        const char* opened;
    } taps[] = {{5, 5, "div"}, {200, 20, "div"}, {5, 45, "outer"},     {5, 90, "a"},        {300, 90, "div"},
                {5, 130, ""},  {5, 165, ""},     {50, 165, "flowing"}, {5, 185, "flowing"}, {80, 185, ""}};
    for (const auto& tap : taps) {
        shown.tap(tap.x, tap.y);
        EXPECT_EQ(opened(shown), tap.opened) << "at " << tap.x << ", " << tap.y;
    }
}

TEST_F(Touch, AFingerThatLiftsOutsideOpensNothing) {
    const std::string size = " style='width:100px;height:40px'";
    const struct {
        std::string markup;
        CGPoint lifted;
        const char* opened;
    } cases[] = {
        {"<div" + link("x") + size + "/>", {200, 200}, ""},
        {"<div" + link("x") + size + ">ab</div>", {8, 24}, "x"},  // off the text, still in the div
        {"<a" + link("x") + ">link</a>", {200, 200}, ""},
        {"<img" + link("x") + size + "/>", {200, 200}, ""},
        {"<marquee" + link("x") + size + ">text</marquee>", {200, 200}, ""},
        {"<input type='button' onclick=\"void('x')\"" + size + "/>", {200, 200}, ""},
        {"<div" + link("x") + size + "><input type='button' value='b'/></div>", {8, 24}, "x"},
    };
    RunLoop::main().useManualClock();
    for (const auto& each : cases) {
        ShownPage shown(page("", each.markup));
        RunLoop::main().step(1);  // else it would be the second tap on the page before
        shown.tap(8, 8);
        EXPECT_EQ(opened(shown), "x") << each.markup;
        Display::main().touch(UITouchPhase::Began, {8, 8});
        Display::main().touch(UITouchPhase::Ended, each.lifted);
        EXPECT_EQ(opened(shown), each.opened) << each.markup;
    }
}

TEST_F(Touch, APressedDivShowsItUntilTheFingerLeaves) {
    ShownPage shown(page("div{height:40px;background-color:#112233;background-click-color:#445566}",
                         "<div" + link("x") + "/>"));
    EXPECT_EQ(shown.colorAt(100, 20), 0xFF112233u);
    Display::main().touch(UITouchPhase::Began, {100, 20});
    EXPECT_EQ(shown.colorAt(100, 20), 0xFF445566u);
    Display::main().touch(UITouchPhase::Cancelled, {100, 20});
    EXPECT_EQ(shown.colorAt(100, 20), 0xFF112233u);
    EXPECT_EQ(opened(shown), "") << "a cancelled touch opens nothing";
    RunLoop::main().useManualClock();
    Display::main().touch(UITouchPhase::Began, {100, 20});
    RunLoop::main().step(1);
    EXPECT_EQ(shown.colorAt(100, 20), 0xFF112233u) << "a long touch has no end of its own";
    Display::main().touch(UITouchPhase::Ended, {100, 20});
    RunLoop::main().step(1);
    Display::main().touch(UITouchPhase::Began, {100, 20}, 0, 100);
    Display::main().touch(UITouchPhase::Ended, {100, 20}, 0, 101);
    EXPECT_EQ(opened(shown), "") << "a long touch is one, too, when the client was busy meanwhile";
}

TEST_F(Touch, ALinkIsFollowedThoughItsTextChangesUnderTheFinger) {
    ShownPage shown(page("", "<div id='link'" + link("x") + "><div id='price'>12.50</div></div>"));
    for (const char* changed : {"price", "link"}) {
        Display::main().touch(UITouchPhase::Began, {8, 8});
        dynamic_cast<DivView&>(*shown.view(changed)).setInnerHtml(newString("12.60"));
        Display::main().touch(UITouchPhase::Ended, {8, 8});
        EXPECT_EQ(opened(shown), "x") << changed;
        EXPECT_FALSE(shown.view("link")->isPressed());
    }
}

TEST_F(Touch, AScrolledBodyShowsAndTouchesItsLaterRows) {
    std::string rows;
    for (int i = 0; i < 2000; ++i) {
        const std::string number = std::to_string(i);
        rows += "<div class='c" + std::to_string(i % 2) + "'" + link(number) + "/>";
    }
    // 80,000 pixels: more than 16 bits of a coordinate hold.
    ShownPage shown(page("div{height:40px}.c0{background-color:#000001}.c1{background-color:#000002}", rows));
    const JRef<View*> body = shown.view("body");
    const auto scroll = [&](int type, int position, int value) {
        ScrollPageEvent event;
        event.scrollType = type;
        event.scrollPosition = position;
        event.scrollValue = value;
        static_cast<BlockView*>(body.get())->handleScrollPageEvent(event);
        return body->GetContentOffSet().y;
    };
    EXPECT_EQ(scroll(ScrollToPosition, ScrollPageBottom, 0), 2000 * 40 - 480);
    EXPECT_EQ(shown.colorAt(100, 470), 0xFF000002u);
    shown.tap(100, 470);
    EXPECT_EQ(opened(shown), "1999");
    EXPECT_EQ(scroll(ScrollToPosition, -1, 60000), 60000);
    EXPECT_EQ(scroll(ScrollByAmount, -1, 40), 60040);
    EXPECT_EQ(shown.colorAt(100, 20), 0xFF000002u);
    EXPECT_EQ(scroll(ScrollByAmount, -1, 1000000), 2000 * 40 - 480) << "not beyond the end";
}

TEST_F(Touch, ABlockOfSetHeightScrollsWhatDoesNotFit) {
    ShownPage shown(page("#box{height:60px}.c{height:40px}",
                         "<p>above</p><div id='box'><div class='c' style='background-color:#000001'/>"
                         "<div class='c' style='background-color:#000002'/><div class='c' id='last' "
                         "style='background-color:#000003'" +
                             link("last") + "><a" + link("text") + ">text</a></div></div><p>below</p>"));
    EXPECT_EQ(shown.frames("box last"), "box 0 20 320 60; last 0 80 320 40");
    EXPECT_EQ(shown.colorAt(300, 70), 0xFF000002u);
    static_cast<UIScrollView&>(*shown.view("box")->sysView).setContentOffset({0, 60});
    EXPECT_EQ(shown.colorAt(300, 30), 0xFF000002u);
    EXPECT_EQ(shown.colorAt(300, 70), 0xFF000003u);
    for (const auto& [x, mark] : {std::pair{5, "text"}, {300, "last"}, {5, "text"}, {15, "text"}}) {
        shown.tap(x, 50);
        EXPECT_EQ(opened(shown), mark) << "at " << x;
    }
    EXPECT_EQ(shown.view("last")->GetScreenPoint(), PointExt(0, 40));
}

TEST_F(Touch, AScriptsStyleChangeShowsAtOnce) {
    ShownPage shown(
        page("#a{height:40px;background-color:#112233}", "<div id='a'/><div id='b' style='height:40px'/>"));
    const auto set = [&](const char* id, const char* name, const char* value, int code) {
        shown.view(id)->setCssStyleFromJS(newString(name), newString(value), code);
    };
    set("a", "background-color", "#445566", 0);
    EXPECT_EQ(shown.colorAt(10, 10), 0xFF445566u);
    set("a", "display", "none", StyleCodeDisplay);
    set("b", "background-color", "#778899", 0);
    EXPECT_EQ(shown.colorAt(10, 10), 0xFF778899u);
}

}  // namespace
