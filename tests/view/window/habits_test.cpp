// Markup as authors write it by habit, and as other programs write it.
#include "support/RunningClient.h"

namespace {

class Habits : public RunningClient {};

}  // namespace

TEST_F(Habits, scriptsMayStandInCdataAndComments) {
    const auto page = [](const std::string& script) {
        return "<html><head><script>" + script + "</script></head><body>x</body></html>";
    };
    install("a@a", {{"cdata", page("//<![CDATA[\nfunction f() { return 1 < 2 ? 'ran' : '' }\n//]]>")},
                    {"comment", page("<!--\nfunction f() { return 'ran' }\n//-->")},
                    {"pieces", page("<![CDATA[var a = 'r]]><![CDATA[an';]]> function f() { return a }")},
                    {"after", page("/* first */ <!-- // a note\n--> function f() { return 'ran' }")}});
    start();
    for (const char* name : {"cdata", "comment", "pieces", "after"}) {
        open("a@a", name);
        EXPECT_EQ(script("f()"), "ran") << name;
    }
}

TEST_F(Habits, pagesTurnBesideThingsWithoutAPlace) {
    install("a@a", {{"p",
                     "<body><input type='hidden' name='n' value='1'/><contextmenu id='m'/>"
                     "<page id='one'>One</page><page id='two'>Two</page></body>"}});
    start();
    open("a@a", "p");
    EXPECT_EQ(texts(), "One");
    script("document.getElementById('two').show()");
    wait();
    EXPECT_EQ(texts(), "Two");
}

TEST_F(Habits, theLogTellsWhatATableLeavesOut) {
    install("a@a", {{"p", "<body><table><tbody><tr><td>x</td></tr></tbody></table></body>"}});
    start();
    open("a@a", "p");
    EXPECT_NE(read("kestclient.log").find("a <tbody> shows nothing in a <table>"), std::string::npos);
}
