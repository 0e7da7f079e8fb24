#include "support/PageClient.h"

namespace {

using RichText = PageClient;

TEST_F(RichText, breaksAnywhereButWithinACharacter) {
    showPage("<body style='padding:0'><efont id='e' style='width:30px'/></body>");
    const struct {
        const char *markup, *painted, *frame;
    } cases[] = {{"abcde", "abc de", "0 0 30 40"},
                 {"a<br size=\"7px\"/><br/>b", "a b", "0 0 30 47"},
                 {"<tab/>ab", "a b", "0 0 30 40"},
                 {"<tab>ab</tab><div>c</div>", "a b", "0 0 30 40"},
                 {"abc😀", "abc 😀", "0 0 30 40"}};
    for (const auto& each : cases) {
        EXPECT_EQ(
            script(std::string("$('e').innerHTML = '") + each.markup + "'; $('e').innerHTML.length > 0"),
            "true");
        wait();
        EXPECT_EQ(painted(), each.painted);
        EXPECT_EQ(frames("e"), each.frame) << each.markup;
    }
}

TEST_F(RichText, aRunOpensItsLinkAndPlainTextLeavesTheTapToItsBlock) {
    showPage(
        "<body style='padding:0'><div href='hear(\"block\")'><efont id='e'>plain"
        "<subfont href='hear(\"run\"); $(\"e\").innerHTML = \"done\"'>link</subfont></efont></div></body>");
    tapAt(20, 10);
    tapAt(70, 10);
    EXPECT_EQ(heard(), "block run");
    EXPECT_EQ(painted(), "done");
}

TEST_F(RichText, anExtendedDivIsAsWideAsItsWidestLineWithinItsBounds) {
    const std::string box = "<div style='width:50px;height:10px'/>";
    const auto block = [&box](const std::string& id, const std::string& style,
                              const std::string& between = "") {
        return "<div><ediv id='" + id + "' style='" + style + "'>" + box + between + box + "</ediv></div>";
    };
    showPage("<body style='padding:0'>" + block("a", "padding:5px") + block("b", "min-width:200dp") +
             block("c", "max-width:80dp") + block("d", "width:150px") + block("e", "", "<br/>") + "</body>");
    EXPECT_EQ(frames("a b c d e"), "0 0 110 20; 0 20 200 10; 0 30 80 20; 0 50 150 10; 0 60 50 20");
    script("$('a').innerHTML = '<font id=\"n\">abc</font>'");
    wait();
    EXPECT_EQ(frames("a"), "0 0 40 30");
    for (const char* gone :
         {"$('n').style.display = 'none'", "$('n').style.display = ''; $('n').innerHTML = ''"}) {
        script(gone);
        wait();
        EXPECT_EQ(frames("a"), "0 0 0 0") << gone;
    }
}

}  // namespace
