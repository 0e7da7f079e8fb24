// Selects, their options in the hands of scripts, and the views that answer from a pop-up page.
#include "FormPage.h"
#include "event/EventManager.h"
#include "event/PopupPageEvent.h"
#include "html/view/form/FormControl.h"
#include "markup/HtmlIds.h"
#include "os/net/OaSetInfo.h"

class Selects : public FormPage {
  protected:
    static constexpr char Options[] =
        "<option value='1'>A &amp; \"B\"</option><option value='2' selected='true'>Bei; jing</option>"
        "<option value='3' id='x\" disabled=\"true'>C</option>";

    /// Shows the markup at the top of the screen, as a pop-up of the view.
    void popUp(const std::string& markup, View& opener) {
        auto* event = new PopupPageEvent;
        event->content =
            newString("<html><head><title show='false'/></head><body>" + markup + "</body></html>");
        event->style = newString("location:top;width:320px;height:200px");
        event->openerView = &opener;
        event->appId = opener.getAppId();
        event->scriptsInPageBelow = true;
        EventManager::getInstance()->postEvent(ModuleWindows, event);
        wait();
    }
};

TEST_F(Selects, aChoiceOnThePopUpChangesTheValue) {
    show("<select id='s' name='s' title='&lt;Cities&gt;' onchange='say($(\"s\").value)'>" +
         std::string(Options) + "</select>");
    EXPECT_EQ(posted(), "s=2 ");
    const auto choose = [this](const char* caption) {
        tapOn("s");
        tap(caption);
        wait();
    };
    choose("Bei; jing");
    choose("A & \"B\"");
    choose("C");
    EXPECT_EQ(said() + " " + posted(), "1 3 s=3 ");
    EXPECT_EQ(paintedTexts(), "C");
    script("$('form').reset(); $('s').readonly = true");
    tapOn("s");
    EXPECT_EQ(paintedTexts(), "Bei; jing");
    EXPECT_EQ(posted(), "s=2 ");
}

TEST_F(Selects, whatAFieldOrAMenuOpensAnswersAHeldFingerToo) {
    show(
        "<select id='s' name='s'><option value='1'>A</option><option value='2'>B</option></select>"
        "<object type='date' id='d'/><menu caption='Menu'><option caption='C' onclick='say(\"C\")'/></menu>"
        "<input type='skim' value='Look'/>");
    const auto hold = [this](const std::string& text) {
        CGRect place;
        for (const PaintedText& painted : screenTexts())
            if (painted.text == text) place = painted.frame;
        command(R"({"do":"press","ms":1500,"x":)" + std::to_string(int(place.center().x)) +
                ",\"y\":" + std::to_string(int(place.center().y)) + "}");
        wait();
    };
    tapOn("s");
    hold("B");
    tapOn("d");
    EXPECT_TRUE(isPainted("OK"));
    hold("OK");
    EXPECT_FALSE(isPainted("OK"));
    hold("Menu");
    hold("C");
    EXPECT_EQ(said() + " " + posted(), "C s=2 ");
    hold("Look");
    EXPECT_TRUE(isPainted("data")) << paintedTexts();
}

TEST_F(Selects, anOptionThatIsLockedWhileTheListIsOpenIsNotChosen) {
    show(
        "<select id='s' name='s'><option value='fish'>Fish</option><option value='soup' "
        "onclick='say(1)'>Soup</option></select>");
    script("setTimeout(function () { $('s').options[1].disabled = true }, 500)");
    tapOn("s");
    tap("Soup");
    wait();
    EXPECT_EQ(posted() + said(), "s=fish ");
}

TEST_F(Selects, aListShowsAtOnceThatItGoesOnWhereItsStyleSaysSo) {
    std::string options;
    for (int i = 0; i < 9; ++i) options += "<option>" + std::to_string(i) + "</option>";
    std::string edges[2];
    for (const bool isAsked : {false, true}) {
        show("<select id='s' style='initialshowscroll:" + std::string(isAsked ? "TRUE" : "false") + "'>" +
             options + "</select>");
        tapOn("s");
        wait(2000);
        const UIView& list = *WinManagerModule::instance()->getActivePage()->getSingleView(TagBody)->sysView;
        edges[isAsked] = screenColor(list.convertPointToView({list.bounds().right() - 4, 20}, nullptr));
    }
    EXPECT_NE(edges[0], edges[1]);
}

TEST_F(Selects, theKeysOfADesktopChooseOnThePopUpToo) {
    show("<select id='s' name='s'>" + std::string(Options) +
         "<option value='4' disabled='true'>D</option></select>");
    struct {
        std::vector<const char*> keys;
        const char* sent;
    } cases[] = {{{"Return"}, "s=2 "},
                 {{"Up", "Up", "Return"}, "s=1 "},
                 {{"Down", "Down", "Down", "Return"}, "s=3 "},
                 {{"Up", "Escape"}, "s=3 "}};
    for (const auto& [keys, sent] : cases) {
        tapOn("s");
        for (const char* each : keys) {
            key(each);
            wait();
        }
        EXPECT_EQ(posted(), sent);
    }
}

TEST_F(Selects, aListAnswersAsSoonAsItHasGrown) {
    show("<select id='s' name='s'>" + std::string(Options) + "</select>");
    const auto tapAt = [this](CGPoint at) {
        command(R"({"do":"tap","x":)" + std::to_string(int(at.x)) + R"(,"y":)" + std::to_string(int(at.y)) +
                "}");
    };
    tapOn("s");
    CGPoint first;
    for (const PaintedText& painted : screenTexts())
        if (painted.text == "A & \"B\"") first = painted.frame.center();
    key("Escape");
    wait();
    for (const bool byKey : {false, true})
        for (const int pause : {100, 300}) {
            script("$('s').value = '2'");
            tapAt(placeOf("s", 16));
            wait(pause);
            if (byKey) {
                key("Up");
                key("Return");
            } else {
                tapAt(first);
            }
            wait();
            EXPECT_EQ(posted(), pause == 100 ? "s=2 " : "s=1 ") << byKey << " after " << pause;
            if (pause == 100) key("Escape");
            wait();
        }
}

TEST_F(Selects, theValueIsAlwaysThatOfTheOneSelectedOption) {
    show("<select id='s' name='s'>" + std::string(Options) +
         "</select><select name='bare' value='a.@%#*A;b.@%#*B'/>");
    script(
        "s = $('s'); function make(value) { var o = document.createElement('OPTION'); o.value = o.text = "
        "value; return o; }"
        "function state() { return s.options.map(o => o.index + ':' + o.value + (o.selected ? '*' : "
        "'')).join(' ')"
        " + ' = ' + s.value + ' at ' + s.selectedIndex; }");
    expectAnswers({
        {"s.innerHTML = s.innerHTML; s.options[0].text + ' ' + state()", "A & \"B\" 0:1 1:2* 2:3 = 2 at 1"},
        {"s.add(make('n'), 0); s.add(make('x'), 'x'); s.add({}); state()", "0:n 1:1 2:2* 3:3 = 2 at 2"},
        {"s.options[3].selected = true; s.options[3].value = 'Z'; state()", "0:n 1:1 2:2 3:Z* = Z at 3"},
        {"held = s.options[3]; s.remove(3); held.selected = true; state()", "0:n* 1:1 2:2 = n at 0"},
        {"s.length = 1; s.adds([make('a'), 5, make('b')], 0); state()", "0:b 1:a 2:n* = n at 2"},
        {"s.value = 'A'; s.selectedIndex = 9; s.add(s.options[0]); state()", "0:b 1:a* 2:n 3:b = a at 1"},
        {"s.length = 2; s.append('<option value=\"f\"/>', 1) + ' ' + s.append('') + ' ' + state()",
         "true false 0:f 1:b 2:a* = a at 2"},
        {"s.removeAll(); state()",
         " = "
         " at 0"},
        {"s.innerHTML = '<option value=\"mg\"/><option value=\"Mg\"/>'; s.value = 'Mg'; state()",
         "0:mg 1:Mg* = Mg at 1"},
        {"s.value = 'MG'; state()", "0:mg* 1:Mg = mg at 0"},
        {"s.innerHTML = '<option value=\"p\"/><option value=\"q\" selected=\"true\"/>'; s.value = 'p'; "
         "$('form').reset(); state()",
         "0:p 1:q* = q at 1"},
    });
    EXPECT_EQ(posted(), "s=q bare=a;b ");
    script("setTimeout(function () { s.remove(99); say('goes on'); }, 1)");
    wait();
    EXPECT_EQ(said(), "");
}

TEST_F(Selects, theSettingsPageChoosesTheStartApp) {
    show("<input type='button' value='Settings' onclick='script:gosetting'/>");
    tap("Settings");
    wait();
    page_ = WinManagerModule::instance()->getActivePage().get();
    dynamic_cast<FormControl&>(view("ip")).setValue(newString("127.0.0.1"));
    tapOn("applist");
    tap("Postcards");
    tapAt(300, 44);
    EXPECT_EQ(Global::getGlobal()->getOaSetInfo()->home_->str(), "postcards@lumenwise");
}

TEST_F(Selects, anEditableOneIsTypedIntoAgainAndAgain) {
    show(
        "<eselect id='e' name='e' prompt='Where?' target='_TOP'><option value='1'>Lima</option><option "
        "value='2'>Oslo</option></eselect>");
    EXPECT_TRUE(isPainted("Where?"));
    for (const char* typed : {"Ro", "me"}) {
        tapOn("e", 150);  // behind what is there
        type(typed);
        key("Return");
    }
    EXPECT_EQ(posted(), "e=Rome ");
    tapOn("e");
    tapOn("e", -10);
    tap("Oslo");
    wait();
    EXPECT_EQ(posted(), "e=Oslo ");
    expectAnswers({{"e = $('e'); e.target + (e.selectedIndex + e.length)", "_top3"},
                   {"o = new Option(); o.text = 'Bern'; e.add(o, 'x'); e.remove(0); o.selected = true; "
                    "e.value + e.selectedIndex",
                    "Bern1"},
                   {"$('form').reset(); e.value + e.selectedIndex", "-1"},
                   {"e.selectedIndex = 1; e.value", "Bern"}});
    tapOn("e", 150);
    type("e");
    EXPECT_EQ(script("e.remove(0); e.value + e.selectedIndex"), "Berne0") << "what was typed stays";
}

TEST_F(Selects, optionLinesAndTheNumberPadAnswerTheirOpener) {
    std::string options;
    for (int i = 0; i <= 12; ++i) options += "<option value='" + std::to_string(i) + "'/>";
    show("<select id='s' name='s'>" + options + "</select>");
    const std::string lines =
        "<option><item caption='Off' disabled='true'/><item caption='-'/><item caption='Plain'/>"
        "<item caption='More'><item caption='a'/><item caption='b &amp; c'/></item></option>";
    popUp(lines, view("s"));
    tap("Plain");
    EXPECT_EQ(posted(), "s=2 ");
    popUp(lines, view("s"));
    tap("More");
    tap("b & c");
    EXPECT_EQ(posted(), "s=1 ");
    popUp(lines, view("s"));
    tap("Off");
    EXPECT_FALSE(isPainted("Plain"));

    popUp("<numberpanel id='pad'/>", view("s"));
    const auto pad = WinManagerModule::instance()->getActivePage()->getElementById(newString("pad"))->sysView;
    const CGPoint origin = pad->convertPointToView({0, 0}, nullptr);
    const struct {
        int x, y;
        const char* posted;
    } taps[] = {{160, 85, "s=7 "}, {106, 20, "s=7 "}, {300, 160, "s=12 "}};
    for (const auto& each : taps) {
        tapAt(int(origin.x) + each.x, int(origin.y) + each.y);
        EXPECT_EQ(posted(), each.posted);
    }
}

TEST_F(Selects, thePageOfAnOptionLineStays) {
    show(
        "<option><item caption='Plain'/><item caption='Locked' disabled='true'/>"
        "<item caption='More'><item caption='a' onclick=\"say('a')\"/></item></option>");
    const auto page = WinManagerModule::instance()->getActivePage();
    tap("More");
    tap("a");
    EXPECT_EQ(script("log.join()"), "a");
    for (const char* line : {"Plain", "Locked"}) {
        tap(line);
        wait();
        EXPECT_EQ(WinManagerModule::instance()->getActivePage(), page) << line;
    }
}
