// Toggles: the views that they open, their groups, and their parts.
#include "support/PageOnScreen.h"

namespace {

using Toggle = PageOnScreen;

/// Toggles "a" and "b" of one group, which open "A" and "B"; the markup selects both.
std::string group(const std::string& type) {
    return "<toggle id='a' caption='a' groupid='g' bindid='A' selected='true' showtype='" + type +
           "'/><div id='A'>A</div><toggle id='b' caption='b' groupid='g' bindid='B' selected='true'/><div "
           "id='B'>B</div>";
}

TEST_F(Toggle, OfASingleGroupAtMostOneIsOpen) {
    show(group("Multiple"));
    EXPECT_EQ(painted(), "a A b");
    tapAt(100, 90);
    EXPECT_EQ(painted(), "a b B");
    tapAt(100, 70);
    EXPECT_EQ(painted(), "a b");
    script("$('a').selected = 'TRUE'; $('b').selected = 'yes'");
    EXPECT_EQ(painted(), "a A b");
}

TEST_F(Toggle, TwoOfASingleGroupMayOpenTheSameView) {
    for (const std::string selected : {"a", "b"}) {
        std::string page;
        for (const std::string id : {"a", "b", "c"})
            page += "<toggle id='" + id + "' caption='" + id + "' groupid='g' bindid='" +
                    (id == "c" ? "" : "A") + "' selected='" + (id == selected ? "true" : "false") + "'/>";
        show(page + "<div id='A'>A</div>");
        EXPECT_EQ(painted(), "a b c A") << selected;
        const std::string other = selected == "a" ? "b" : "a";
        for (const std::string& next : {other, selected, std::string("c"), other}) {
            tap(next);
            EXPECT_EQ(painted(), next == "c" ? "a b c" : "a b c A") << selected << " " << next;
        }
    }
}

TEST_F(Toggle, ThoseOfAMultipleGroupFromAScriptAreBoundToo) {
    show("<div id='box'/>");
    script("$('box').innerHTML = \"" + group("multiple") + "\"");
    EXPECT_EQ(painted(), "a A b B");
    tapAt(100, 20);
    EXPECT_EQ(painted(), "a b B");
}

TEST_F(Toggle, IsBoundWhicheverWayItComes) {
    const std::pair<const char*, const char*> ways[] = {
        {"<div id='box'/>", "$('box').append(toggle)"},
        {"<table id='box'/>",
         "var row = new TableRow(), cell = new TableCell(); cell.innerHTML = toggle; row.insertCell(cell); "
         "$('box').insertRow(row)"},
        {"<slidingcontainer id='box' style='height:200'/>",
         "var item = new SlidingItem(); item.innerHTML = toggle; $('box').addSlidingItem(item)"},
    };
    for (const auto& [before, add] : ways) {
        show(before);
        script("var toggle = \"<toggle id='t' caption='t' bindid='T'/><div id='T'>T</div>\";" +
               std::string(add));
        EXPECT_EQ(painted(), "t") << add;
        script("$('t').selected = true");
        EXPECT_EQ(painted(), "t T") << add;
    }
}

TEST_F(Toggle, IconsWithLinksOpenThemAndTheRestFlips) {
    show(
        "<toggle id='t' caption='shut' currentcaption='open\\nwide\\napart' rcaption='r' icon='missing.png' "
        "ricon='missing.png' iconhref=\"javascript:log.push('icon')\"/><toggle id='off' disabled='true'/>");
    EXPECT_EQ(frames("t") + " / " + placeOf("shut") + " / " + placeOf("r"), "0 0 320 53 / 52,16 / 270,16");
    tapAt(20, 25);
    EXPECT_EQ(script("[log, $('t').selected]"), "icon,false");
    tapAt(300, 25);
    EXPECT_EQ(frames("t") + " / " + placeOf("apart") + " / " + placeOf("r"), "0 0 320 61 / 52,40 / 270,0");
    tapAt(100, 80);
    EXPECT_EQ(script("$('t').rcaption = 'new'; [$('off').selected, $('t').currentrcaption]"), "false,");
    EXPECT_EQ(placeOf("new"), "250,0");
    script("$('t').currentrcaption = ''");
    EXPECT_EQ(placeOf("new"), "none");
}

TEST_F(Toggle, WhatItOpensKnowsWhatWasTypedBefore) {
    show(
        "<toggle id='t' caption='sum' bindid='S'/><div id='S' style='display:none'>0</div>"
        "<input id='i' onchange=\"$('S').innerHTML = $('i').value\"/>");
    script("$('i').setFocus()");
    command(R"({"do":"type","text":"5"})");
    tapAt(100, 25);
    EXPECT_NE(painted().find("sum 5"), std::string::npos) << painted();
    script(
        "$('t').selected = false; $('i').onchange = function() { $('t').selected = true; }; "
        "$('i').setFocus()");
    command(R"({"do":"type","text":"6"})");
    tapAt(100, 25);
    EXPECT_EQ(script("$('t').selected"), "true") << "what the text has opened stays open";
}

}  // namespace
