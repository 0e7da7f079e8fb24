// The text line that proposes texts.
#include "platform/controls/EditorHost.h"
#include "support/PageClient.h"

namespace {

class Proposals : public PageClient {
  protected:
    void showLine(const std::string& attributes) {
        showPage("<body style='padding:0' id='body'><input id='i' type='autocompletetext' " + attributes +
                 "><option>XABY</option><option>A B</option><option>cab</option><option>cab</option>"
                 "<option>last</option></input></body>");
        tapAt(100, 10);
    }
    void type(const std::string& text) {
        command(R"({"do":"type","text":")" + text + "\"}");
        wait();
    }
    void press(const std::string& key) {
        command(R"({"do":"key","name":")" + key + "\"}");
        wait();
    }
};

TEST_F(Proposals, followTheKeysAndFillTheLine) {
    showLine("ontextchanged='hear($(\"i\").value)' onchange='hear(\"changed\")'");
    EXPECT_EQ(painted(), "XABY A B cab");
    type("ab");
    EXPECT_EQ(painted(), "ab XABY cab");
    heard();
    tap("cab");
    EXPECT_EQ(painted(), "cab");
    EXPECT_EQ(heard(), "cab");
    command(R"({"do":"key","name":"Return"})");
    wait();
    EXPECT_EQ(heard(), "changed");
}

TEST_F(Proposals, areFoundInTheLettersOfAllLanguages) {
    for (const auto& [typed, name] : {std::pair<std::string, std::string>{"ερμού", "ΕΡΜΟΎ"},
                                      {"ist", "İstanbul"},
                                      {"ığ", "Iğdır"},
                                      {"e\u0301m", "ÉMILE"}}) {
        showPage("<body style='padding:0'><input type='autocompletetext'><option>" + name +
                 "</option></input></body>");
        tapAt(100, 10);
        type(typed);
        EXPECT_EQ(painted(), typed + " " + name);
    }
}

TEST_F(Proposals, canBeChosenWithTheKeysOfADesktop) {
    struct {
        std::vector<const char*> keys;
        const char *value, *seen;
    } cases[] = {
        {{"Down", "Return"}, "XABY", "XABY"},     {{"Down", "Down", "Up", "Down", "Return"}, "cab", "cab"},
        {{"Up", "Down", "Return"}, "cab", "cab"}, {{"Return"}, "ab", "ab"},
        {{"Down", "Escape"}, "ab", "ab"},         {{"Down", "Escape", "Return"}, "ab", "ab"},
        {{"Down", "Tab"}, "XABY", "XABY"}};
    for (const auto& [keys, value, seen] : cases) {
        showLine("");
        type("ab");
        for (const char* key : keys) press(key);
        EXPECT_EQ(painted(), seen) << keys.size();
        EXPECT_EQ(script("$('i').value"), value) << keys.size();
    }
}

TEST_F(Proposals, thatAServerBringsAgainKeepTheUsersMark) {
    showLine("isfilter='false'");
    const std::string again = "(() => { const i = $('i'); i.removeall(); i.add('cab'); i.add('cob') })()";
    script(again);
    type("c");
    press("Down");
    press("Down");
    script(again);
    wait();
    press("Return");
    EXPECT_EQ(script("$('i').value"), "cob");
    script("$('i').value = ''");
    type("c");
    press("Down");
    type("a");
    press("Return");
    EXPECT_EQ(script("$('i').value"), "ca") << "who types on has left it";
}

TEST_F(Proposals, showAboveALineThatSlidesUpForTheKeyboard) {
    showPage(
        "<body style='padding:0'><div style='height:400px'/><input type='autocompletetext'>"
        "<option>one</option><option>two</option></input></body>");
    feed("keyboard", "216");
    tapAt(100, 410);
    EXPECT_EQ(painted(), "one two");
}

TEST_F(Proposals, standBetweenStatusBarAndKeyboardWithTheirLine) {
    const std::string options = "<option>one</option><option>two</option><option>three</option></input>";
    for (const int above : {0, 100, 200, 380}) {
        showPage("<body style='padding:0'><div style='height:" + std::to_string(above) +
                 "px'/><input type='autocompletetext'>" + options + "<div style='height:900px'/></body>");
        feed("keyboard", "216");
        tapAt(100, above + 10);
        type("o");
        EXPECT_EQ(painted(), above < 200 ? "o one two" : "one two o") << above;
        for (const ScreenView& view : screenViews()) {
            if (view.className != "UITableView") continue;
            EXPECT_GE(view.frame.origin.y, 20) << above;
            EXPECT_LE(view.frame.bottom(), 480 - 216) << above;
        }
    }
}

TEST_F(Proposals, turnWithTheirLine) {
    showPage(
        "<body style='padding:0'><div style='height:400px'/><input type='autocompletetext'>"
        "<option>one</option><option>two</option></input></body>");
    tapAt(100, 410);
    command(R"({"do":"rotate","to":"landscape"})");
    wait();
    CGRect line, list;
    for (const ScreenView& view : screenViews()) {
        if (view.className == "UITableView") list = view.frame;
        if (view.tag == "input") line = view.frame;
    }
    EXPECT_LE(line.bottom(), 320);
    EXPECT_NEAR(list.bottom(), line.origin.y, 2);
}

TEST_F(Proposals, letTheUserScrollAwayFromTheirLine) {
    showPage(
        "<body style='padding:0'><div id='d' style='height:50px'/><input type='autocompletetext'>"
        "<option>one</option></input><div style='height:1500px'/></body>");
    tapAt(100, 60);
    const auto place = [this] {
        for (const ScreenView& view : screenViews())
            if (view.tag == "div") return view.frame.origin.y;
        return 0.0;
    };
    command(R"({"do":"wheel","x":100,"y":400,"way":[0,400]})");
    wait();
    const double before = place();
    EXPECT_LT(before, -300);
    script("$('d').style.height = '60px'");
    wait();
    EXPECT_EQ(place(), before);
}

TEST_F(Proposals, goOutOfSightWithTheirLineAndComeBackWithIt) {
    const std::string wheel = R"({"do":"wheel","x":100,"y":200,"way":[0,)";
    const std::string line =
        "<div id='d' style='height:50px'/><input id='i' type='autocompletetext' "
        "prompt='here'><option>one</option></input>";
    const std::string rows = "<div style='height:1500px'/>";
    const struct {
        std::string page, away, back;
    } cases[] = {
        {line + rows, wheel + "400]}", wheel + "-400]}"},
        {"<div style='height:100px'/><scroll style='height:200px'>" + line + rows + "</scroll>",
         wheel + "200]}", wheel + "-200]}"},
        {line + rows, "window.scrollTo('bottom')", "window.scrollTo('top')"},
        {line + rows, "$('d').style.height = '700px'", "$('d').style.height = '50px'"},
    };
    for (const auto& [page, away, back] : cases) {
        const auto run = [this](const std::string& step) {
            step[0] == '{' ? void(command(step)) : void(script(step));
            wait();
        };
        showPage("<body style='padding:0'>" + page + "</body>");
        tap("here");
        type("o");
        EXPECT_EQ(painted(), "o one") << away;
        run(away);
        EXPECT_EQ(painted(), "") << away;
        run(back);
        EXPECT_EQ(painted(), "o one") << away;
        run(away);
        type("n");
        tap("one");
        EXPECT_EQ(script("$('i').value"), "one") << away;
    }
}

TEST_F(Proposals, standOverTheDialogOfTheirLine) {
    showPage(
        "<body/><dialogset><dialog id='d' title='Where'><input id='i' type='autocompletetext' prompt='here'>"
        "<option>one</option><option>two</option></input></dialog></dialogset>");
    script("$('d').show()");
    tap("here");
    type("tw");
    tap("two");
    EXPECT_EQ(script("$('i').value"), "two");
    EXPECT_TRUE(painted().find("Where") != std::string::npos) << painted();
}

TEST_F(Proposals, mayComeLateAndGoWithTheirLine) {
    showLine("");
    type("q");
    EXPECT_EQ(painted(), "q");
    EXPECT_EQ(script("$('i').add('quince'); $('i').add('quark', 0); $('i').length"), "6");
    wait();
    EXPECT_EQ(painted(), "q quark quince");
    script("$('body').innerHTML = 'gone'");
    wait();
    EXPECT_EQ(painted(), "gone");
}

TEST_F(Proposals, thatComeUnderAFingerDontTakeItsTap) {
    for (const bool isComposing : {false, true}) {
        showLine("");
        type("ab");
        std::istringstream place(placeOf("cab"));
        int x = 0, y = 0;
        char comma = 0;
        place >> x >> comma >> y;
        if (isComposing) EditorHost::composeText("q");
        touch("down", x + 2, y + 2);
        isComposing ? EditorHost::acceptComposed() : void(script("$('i').add('abbey', 0)"));
        wait(100);
        touch("up", x + 2, y + 2);
        wait();
        EXPECT_EQ(script("$('i').value"), "cab") << isComposing;
        EXPECT_EQ(painted(), "cab") << isComposing;
    }
}

}  // namespace
