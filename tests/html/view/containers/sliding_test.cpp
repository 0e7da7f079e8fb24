// The sliding container.
#include "html/view/containers/sliding/SlidingContainerScrollView.h"
#include "support/PageClient.h"

namespace {

class Sliding : public PageClient {
  protected:
    void showItems(const std::string& attributes, const std::string& names) {
        std::string items = "stray text";
        for (const char name : names)
            items += std::string("<slidingitem id='") + name + "'>" + name + "</slidingitem>";
        showPage("<body><slidingcontainer id='box' " + attributes + ">" + items +
                 "</slidingcontainer></body>");
        script(
            "var box = $('box'); box.onCallback = function () { hear(box.selectedIndex) };"
            "function ids() { return box.getSlidingItems().map(item => item.id).join('') }"
            "function item(id, markup) {"
            "  var made = new SlidingItem(); made.id = id; made.innerHTML = markup; return made }");
        command(R"({"do":"gc"})");
    }
    static SlidingContainerScrollView& scroll() {
        return dynamic_cast<SlidingContainerScrollView&>(*view("box").sysView);
    }
};

TEST_F(Sliding, RestsOnTheNearestItemAtMostOneStepAway) {
    showItems("style='width:300;height:100' childwidth='20%'", "abcde");
    EXPECT_EQ(placeOf("a"), "100,0") << "an item is at least a third as wide";
    const struct {
        int way, selected;
        const char* heard;  // what springs back has changed nothing
    } cases[] = {{50, 0, ""}, {52, 1, "1"}, {250, 2, "2"}, {-30, 2, ""}, {-200, 1, "1"}, {-100, 0, "0"}};
    for (const auto& one : cases) {
        const int from = one.way > 0 ? 280 : 20;
        drag(from, 50, from - one.way, 50);
        EXPECT_EQ(heard(), one.heard) << one.way;
        EXPECT_EQ(scroll().contentOffset().x, one.selected * 100) << one.way;
    }
    swipe(280, 200, 50);
    EXPECT_EQ(heard(), "1") << "a fling";
    EXPECT_EQ(describe(scroll().marksView().frame().offset(-100, 0)), "119 84 62 6");
}

TEST_F(Sliding, ItsMarksStandStillWhileAScriptTurnsToTheNextItem) {
    showItems("style='height:100'", "abc");
    script("box.selectedIndex = 1");
    wait(250);
    EXPECT_EQ(colorAt(160, 87), "#FFFFFF");
}

TEST_F(Sliding, StaysWhereTheEndOfAnEditTakesTheNextItemAway) {
    showItems("", "abc");
    script("$('a').innerHTML = '<input id=\"line\" onchange=\"while (box.removeSlidingItemAt(1));\"/>'");
    wait();
    script("$('line').setFocus()");
    command(R"({"do":"type","text":"x"})");
    wait();
    script("box.selectedIndex = 2");
    wait();
    expectValues({{"[ids(), box.selectedIndex]", "a,0"}});
    EXPECT_EQ(heard(), "");
}

TEST_F(Sliding, EndsTheEditInAnItemWhenAnotherTakesItsPlace) {
    showItems("", "abc");
    script("$('b').innerHTML = '<input id=\"line\" type=\"text\"/>'");
    const struct {
        const char *change, *typed;
    } cases[] = {{"box.addSlidingItem(item('x', 'new'))", "a"},
                 {"box.removeSlidingItemAt(2)", "aa"},
                 {"box.removeSlidingItemAt(0)", "aaab"}};  // the item with the line is the first one now
    for (const auto& one : cases) {
        script("box.selectedIndex = 1");
        wait();
        script("$('line').setFocus()");
        wait();
        Display::main().typeText("a");
        wait();
        script(one.change);
        wait();
        Display::main().typeText("b");
        wait();
        EXPECT_EQ(script("$('line').value"), one.typed) << one.change;
        EXPECT_EQ(scroll().contentOffset().x, 0) << one.change;
    }
}

TEST_F(Sliding, KeepsItsItemWhenTheDeviceTurns) {
    showItems("", "abc");
    script("box.selectedIndex = 2; box.selectedIndex = 2; box.selectedIndex = 3; box.onCallback = 'text'");
    EXPECT_TRUE(UIView::areAnimationsEnabled());
    rotate("landscape");
    EXPECT_EQ(paintedTexts(), "c");
    script("box.selectedIndex = 1");
    wait();
    EXPECT_EQ(placeOf("b"), "0,0");
    EXPECT_EQ(heard(), "2 1");

    script("$('a').innerHTML = '<div style=\"height:70\"/>'");
    wait();
    EXPECT_EQ(view("b").rect.height, 70);
    script("$('a').innerHTML = 'low'");
    wait();
    EXPECT_EQ(view("box").rect.height, 20);
}

TEST_F(Sliding, ShowsWhatIsSelectedWhenTheDeviceTurnsDuringASwipe) {
    showItems("", "abc");
    touch("down", 280, 10);
    touch("move", 200, 10);
    wait(20);
    touch("move", 100, 10);
    touch("up", 100, 10);
    wait(100);
    EXPECT_TRUE(scroll().isDecelerating());
    for (const char* way : {"landscape", "portrait"}) rotate(way);
    EXPECT_EQ(paintedTexts(), std::string(1, "abc"[std::stoi(script("box.selectedIndex"))]));
}

TEST_F(Sliding, AShareOfTheHeightIsOneOfTheContainersOwn) {
    showPage(
        "<body><slidingcontainer id='box' style='height:160'><slidingitem id='item'>"
        "<div id='whole' style='height:100%'/></slidingitem><slidingitem>b</slidingitem></slidingcontainer>"
        "</body>");
    EXPECT_EQ(view("whole").rect.height, 160);
    script("$('box').style.height = '90'");
    EXPECT_EQ(view("whole").rect.height, 90);
    script("$('item').innerHTML = '<div id=\"half\" style=\"height:50%\"/>'");
    EXPECT_EQ(view("half").rect.height, 45);
}

TEST_F(Sliding, ScriptsAddAndRemoveItems) {
    showItems("", "abcdefghijk");
    expectValues({
        {"[ids(), box.addSlidingItem(item('x', 'full'))]", "abcdefghij,true"},
        {"var gone = box.getSlidingItem('b'); [box.removeSlidingItemAt(10), "
         "box.removeSlidingItemAt(gone.index), "
         "box.removeSlidingItemAt(gone.index), box.removeSlidingItemAt(0), ids()]",
         "false,true,false,true,cdefghijk"},
        {"[box.addSlidingItem(item('x', '')), box.addSlidingItem({}), box.addSlidingItem()]",
         "true,true,true"},
        {"(box.selectedIndex = 3, box.addSlidingItem(item('\"X', 'new'), 0))", "true"},
        {"[ids(), box.selectedIndex, box.getSlidingItem('\"x').index, box.getSlidingItem('a'), $('a')]",
         "\"Xcdefghijk,0,0,,"},
    });
    wait();
    EXPECT_EQ(paintedTexts(), "new");
    EXPECT_EQ(scroll().marksView().subviewCount(), 10);
    expectValues({{"(() => { while (box.removeSlidingItemAt(0)); return box.selectedIndex })()", "-1"}});
    EXPECT_EQ(paintedTexts(), "");
}

}  // namespace
