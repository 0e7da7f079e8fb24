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
                    {"remark", page("<!-- helpers -->\nvar a = 'ran'; function f() { return a }")},
                    {"pieces", page("<![CDATA[var a = 'r]]><![CDATA[an';]]> function f() { return a }")},
                    {"after", page("/* first */ <!-- // a note\n--> function f() { return 'ran' }")}});
    start();
    for (const char* name : {"cdata", "comment", "heading", "remark", "pieces", "after"}) {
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

TEST_F(Habits, theLogTellsWhatIsLeftOutBesideAHundredStrangeStyles) {
    std::string styles;
    for (int i = 0; i < 100; ++i) styles += "strange" + std::to_string(i) + ":1;";
    install("a@a",
            {{"p",
              "<html onpush='came'><head><script>window.onload = window.onbeforeunload = function () "
              "{}</script></head><body style='" +
                  styles + "'><h1>x</h1><table><tbody><tr><td>x</td></tr></tbody></table></body></html>"}});
    start();
    open("a@a", "p");
    const std::string log = read("kestclient.log");
    for (const char* line :
         {"no style \"strange1\"", "the tag <h1> is unknown", "a <tbody> shows nothing in a <table>",
          "The function onload runs only if", "Nothing runs onbeforeunload",
          "onpush needs the bare name of a function, not \"came\""})
        EXPECT_NE(log.find(line), std::string::npos) << line;
}

TEST_F(Habits, scriptsFillEmptyTexts) {
    install("a@a",
            {{"empty",
              "<body><div>Sum: <span id='a'></span> EUR</div><div>x<b id='b'/>y</div>"
              "<div><font id='c'> </font></div><div>end</div></body>"},
             {"without", "<body><div>Sum: <span>EUR</span></div><div>x<b>y</b></div><div>end</div></body>"},
             {"full",
              "<body><div>Sum: <span>12</span> EUR</div><div>x<b>12</b>y</div>"
              "<div><font>12</font></div><div>end</div></body>"}});
    start();
    const auto placesOf = [](std::initializer_list<const char*> words) {
        std::string places;
        for (const PaintedText& each : screenTexts())
            for (const char* word : words)
                if (each.text == word)
                    places += each.text + " " + std::to_string(std::lround(each.frame.origin.x)) + "," +
                              std::to_string(std::lround(each.frame.origin.y)) + " ";
        return places;
    };
    open("a@a", "without");
    const std::string without = placesOf({"EUR", "end"});
    open("a@a", "full");
    const std::string full = placesOf({"12", "EUR", "y", "end"});
    open("a@a", "empty");
    EXPECT_EQ(placesOf({"EUR", "end"}), without);
    script("for (const id of ['a', 'b', 'c']) document.getElementById(id).innerHTML = '12'");
    wait();
    EXPECT_EQ(placesOf({"12", "EUR", "y", "end"}), full);
}

TEST_F(Habits, moreMarkupLeavesWhatScriptsHaveWritten) {
    install("a@a",
            {{"p",
              "<body><div id='all'><div id='in'>old</div><b>a <span id='t'>old</span></b> "
              "<table><tr><td id='c'>old</td></tr></table><i>same &amp; <u>all</u></i></div></body>"}});
    start();
    open("a@a", "p");
    const std::string before = script("document.getElementById('all').innerHTML");
    script(
        "for (const id of ['in', 't', 'c']) document.getElementById(id).innerHTML = '1 < 2 & 3'"
        ".replace(/&/, id == 't' ? '&' : '&amp;').replace(/</, id == 't' ? '<' : '&lt;')");
    std::string after = before;
    for (size_t at; (at = after.find("old")) != std::string::npos;) after.replace(at, 3, "1 &lt; 2 &amp; 3");
    EXPECT_EQ(script("document.getElementById('all').innerHTML"), after);
    script("document.getElementById('all').innerHTML += '<div>more</div>'");
    wait();
    EXPECT_EQ(paintedTexts(), "1 < 2 & 3 | a | 1 < 2 & 3 | 1 < 2 & 3 | same & | all | more");
}

TEST_F(Habits, moreMarkupLeavesListsThatScriptsHaveFilled) {
    install("a@a", {{"p",
                     "<html><head><title show='false'/><script>function at(id) { return "
                     "document.getElementById(id) }</script></head><body><div id='all'>"
                     "<select id='s'><option value='0'>old</option></select><eselect id='es'/>"
                     "<grid id='g'><cell text='old'/></grid><efont id='e'>old</efont>"
                     "<slidingcontainer id='sc'><slidingitem>old</slidingitem></slidingcontainer>"
                     "</div></body></html>"}});
    start();
    open("a@a", "p");
    script(R"(for (const id of ['s', 'es']) {
                  const one = new Option(); one.text = 'A & B'; one.value = '7';
                  at(id).length = 0; at(id).add(one) }
              at('g').innerHTML = '<cell id="c" text="new"/>';
              at('e').innerHTML = 'a <subfont>b</subfont>';
              const item = new SlidingItem(); item.innerHTML = '<div>new</div>'; at('sc').addSlidingItem(item);
              at('all').innerHTML += '<div>more</div>')");
    wait();
    EXPECT_EQ(script("[at('s').value, at('s').length, at('es').options[0].text, at('g').getCell('c').index,"
                     " at('e').innerHTML, at('sc').getSlidingItems().length].join()"),
              "7,1,A & B,0,a <subfont>b</subfont>,2");
}

TEST_F(Habits, markupThatIsWrittenBackBeginsAnew) {
    install("a@a", {{"p",
                     "<html><head><title show='false'/><script>function at(id) { return "
                     "document.getElementById(id) }</script></head><body><div id='all'>"
                     "<list id='l' style='height:100'><div data-role='listitem'><font id='t'/></div></list>"
                     "<input id='i'/></div></body></html>"}});
    start();
    open("a@a", "p");
    script(R"(fill = () => { const rows = at('l').getDataProvider();
                             rows.appendItem('{"t":{"text":"row"}}'); rows.refreshData() };
              fill(); blank = at('all').innerHTML; at('i').value = 'first')");
    script("at('all').innerHTML = blank + '<div>second entry</div>'; fill()");
    EXPECT_EQ(script("at('i').value + at('l').getDataProvider().getCount()"), "1")
        << "the next entry holds nothing of the one before";
    script("at('all').innerHTML += '<div>saved</div>'; fill()");
    EXPECT_EQ(script("at('l').getDataProvider().getCount()"), "1") << "no row is there twice";
}

TEST_F(Habits, anEmptyStyleLeavesItToTheStyleSheet) {
    install("a@a", {{"p",
                     "<html><head><title show='false'/><style>.row { background-color:#00ff00 } "
                     ".on { background-color:#0000ff } .gone { display:none }</style></head><body>"
                     "<div id='d' class='row' style='height:50px'>row</div><div id='own' class='row' "
                     "style='display:none;height:50px;background-color:#ff0000'>own</div></body></html>"}});
    start();
    open("a@a", "p");
    const std::tuple<const char*, const char*, const char*> steps[] = {
        {"style.backgroundColor = '#ff0000'", "#FF0000", "row"},
        {"style.backgroundColor = ''", "#00FF00", "row"},
        {"className = 'on'", "#0000FF", "row"},
        {"style.display = 'none'", "", ""},
        {"style.display = ''", "#0000FF", "row"},
        {"className = 'gone'", "", ""},
        {"style.display = ''", "", "row"}};
    for (const auto& [step, color, shown] : steps) {
        script(std::string("document.getElementById('d').") + step);
        wait();
        EXPECT_EQ(paintedTexts(), shown) << step;
        if (*color) {
            EXPECT_EQ(screenColor({200, 40}), color) << step;
        }
    }
    script("var own = document.getElementById('own').style; own.display = ''; own.backgroundColor = ''");
    wait();
    EXPECT_EQ(paintedTexts(), "row | own");
    EXPECT_EQ(screenColor({200, 90}), "#00FF00");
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
