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
                    {"heading", page("<!-- hide from old browsers\nfunction f() { return 'ran' }\n// -->")},
                    {"pieces", page("<![CDATA[var a = 'r]]><![CDATA[an';]]> function f() { return a }")},
                    {"after", page("/* first */ <!-- // a note\n--> function f() { return 'ran' }")}});
    start();
    for (const char* name : {"cdata", "comment", "heading", "pieces", "after"}) {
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

TEST_F(Habits, aControlIsTheSameInAnyLetters) {
    const std::pair<const char*, const char*> types[] = {
        {"<input type='text'", "<input type='Text'"},
        {"<input type='submit' value='Go'", "<input type='Submit' value='Go'"},
        {"<object type='date'", "<object type='DATE'"},
        {"<listitem type='oneline' caption='Row'", "<listitem type='OneLine' caption='Row'"}};
    std::string body;
    int count = 0;
    for (const auto& [small, large] : types) {
        body += std::string(small) + " id='s" + std::to_string(count) + "'/>" + large + " id='l" +
                std::to_string(count) + "'/>";
        ++count;
    }
    install("a@a", {{"p", "<body>" + body + "</body>"}});
    start();
    open("a@a", "p");
    const auto heightOf = [](const std::string& id) {
        for (const ScreenView& view : screenViews())
            if (view.id == id) return view.frame.size.height;
        return 0.0;
    };
    for (int i = 0; i < count; ++i) {
        const std::string number = std::to_string(i);
        EXPECT_GT(heightOf("s" + number), 30) << types[i].first;
        EXPECT_EQ(heightOf("l" + number), heightOf("s" + number)) << types[i].second;
    }
}

TEST_F(Habits, addressesOfPagesAndFilesMayHaveQueries) {
    install("a@a",
            {{"index",
              "<html><head><title show='false'/><script src='a.js?v=2'/></head><body>"
              "<div id='d'/><a href='?k=again'>again</a><a href='#' onclick='seen()'>look</a>"
              "<a href='next.xhtml#part'>next</a></body></html>"},
             {"next", "<body>arrived</body>"}},
            R"(<pagenoexist src="res:page/index.xhtml?k=http://h//x"/>)");
    write("apps/a@a/page/a.js",
          "function seen() { document.getElementById('d').innerHTML = getParameter('k') }");
    start();
    open("a@a", "index");
    for (const char* link : {"gone.xhtml", "index.xhtml?k=http://h//x"}) {
        script("open('" + std::string(link) + "')");
        wait();
        tap("look");
        EXPECT_EQ(texts(), "http://h//x | again | look | next") << link;
    }
    tap("again");
    tap("look");
    EXPECT_EQ(texts(), "again | again | look | next");
    tap("next");
    EXPECT_EQ(texts(), "arrived");
}
