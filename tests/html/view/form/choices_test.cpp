// Radio buttons, check boxes, switches, dates and times; and what every control does on a reset and a
// restore.
#include "FormPage.h"
#include "html/css/SkinManager.h"
#include "html/css/ThemeInfo.h"

class Choices : public FormPage {};

TEST_F(Choices, radioButtonsOfOneNameAreAGroup) {
    const auto radio = [](const std::string& id, const std::string& more = "") {
        return "<input type='radio' name='r' id='" + id + "' value='" + id + "' onchange='say(\"" + id +
               "\" + $(\"" + id + "\").checked)' onclick='say(\"click\")' " + more + "/>";
    };
    show(radio("a", "checked='true'") + "<div id='box'>" + radio("b", "checked='true'") + "</div>" +
         radio("c") + radio("off", "disabled='true'") +
         "<label for='off'>Label</label><label for='a'>First</label>");
    EXPECT_EQ(posted(), "r=b ");
    tapOn("c");
    EXPECT_EQ(said() + " " + posted(), "bfalse cfalse click r=c ");
    tapOn("c");
    tapOn("off");
    EXPECT_EQ(said(), "click");
    tap("Label");
    EXPECT_EQ(script("$('off').checked + ' ' + $('c').checked"), "false true");
    tap("First");
    EXPECT_EQ(said(), "cfalse atrue");
    script("$('form').reset(); log = []");
    EXPECT_EQ(posted(), "r=b ");

    script("gone = $('b'); $('box').innerHTML = '<div/>'; $('a').click()");
    EXPECT_EQ(said() + " " + posted(), "afalse click r=a ") << "a removed button has left the group";
}

TEST_F(Choices, aRadioButtonMayCheckItselfInItsOwnLink) {
    show(
        "<input type='radio' name='r' value='a' id='a' onchange='$(\"a\").checked = true; $(\"b\").checked = "
        "true'/>"
        "<input type='radio' name='r' value='b' id='b'/>");
    tapOn("a");
    EXPECT_EQ(posted(), "r=a ");
}

TEST_F(Choices, aDraftThatIsSavedAtEachChangeHoldsTheNewChoice) {
    show(
        "<input type='radio' name='r' id='a' value='a' checked='true'/>"
        "<input type='radio' name='r' id='b' value='b' onchange='save()'/>");
    script("function save() { savePageData('k'); save = function () {}; }");
    tapOn("b");
    script("$('form').reset(); loadPageData('k')");
    EXPECT_EQ(posted(), "r=b ");

    show(
        "<input id='line' onchange='savePageData(\"k\")'/>"
        "<input type='checkbox' id='b' name='b' value='b'/>");
    tapOn("line");
    type("x");
    tapOn("b");  // which ends the edit
    script("$('form').reset(); loadPageData('k')");
    EXPECT_EQ(posted(), "b=b ");
}

TEST_F(Choices, checkBoxesPostByTheirNames) {
    const std::string boxes =
        "<input type='checkbox' name='x' value='1' checked='true'/><input type='checkbox' name='x' "
        "value='2'/>"
        "<input type='checkbox' name='x' value='3' checked='true'/><input type='checkbox' value='4' "
        "checked='true'/>"
        "<input type='checkbox' name='IsPush'/><input type='checkbox' name='push_channel' value='a' "
        "checked='true'/>"
        "<input type='checkbox' name='push_channel' value='b'/><input type='checkbox' name='push_channel' "
        "value='c'/>";
    show(boxes, "action='http://a.b/'");
    EXPECT_EQ(posted(), "x=1 x=3 IsPush=false push_channel=a unpush_channel=b unpush_channel=c ");
    show(boxes, "action='res:page/next.xhtml'");
    EXPECT_EQ(posted(), "x=1&3 IsPush=false push_channel=a unpush_channel=b&c ");
}

TEST_F(Choices, aFingerThatLeavesHasTickedTheBoxAndFlippedTheSwitch) {
    show(
        "<input type='checkbox' id='box' name='box' value='1' onclick='say(\"box\")'/>"
        "<switch id='switch' name='switch' value='2' onclick='say(\"switch\")'/>"
        "<input type='radio' name='radio' value='3' onclick='say(\"radio\")'/>");
    const auto touch = [this](int fromX, int toX, int toY) {
        command(R"({"do":"touch","phase":"down","y":36,"x":)" + std::to_string(fromX) + "}");
        wait(200);
        command(R"({"do":"touch","phase":"up","x":)" + std::to_string(toX) + R"(,"y":)" +
                std::to_string(toY) + "}");
    };
    touch(28, 36, 36);  // near a box is on it
    EXPECT_EQ(said() + " " + posted(), "box box=1 ");
    touch(28, 36, 36);
    said();
    touch(28, 28, 100);
    touch(36, 28, 36);
    touch(100, 92, 36);
    EXPECT_EQ(said() + " " + posted(), "switch radio box=1 switch=2 radio=3 ");
    page_->onStop();
    script("savePageData('k')");
    page_->onResume();
    script("$('form').reset(); loadPageData('k')");
    EXPECT_EQ(posted(), "box=1 switch=2 radio=3 ");
    expectAnswers(
        {{"b = $('box'); b.checked = 'yes'; b.checked", "false"},
         {"b.disabled = true; b.click(); b.checked + log.pop()", "falsebox"},
         {"s = $('switch'); $('form').reset(); s.checked + s.objName + s.type", "falseswitchundefined"},
         {"s.checked = true; s.disabled = true; s.click(); s.target = 'x'; s.checked + s.target",
          "true_blank"},
         {"n = new switchctrl(); n.click(); n.checked + ''", "undefined"}});
    EXPECT_EQ(posted(), "");
}

TEST_F(Choices, aFingerThatScrollsThePageChoosesNothing) {
    for (const std::string control : {"input type='checkbox'", "input type='radio'", "switch"}) {
        show("<div style='height:200px'/><" + control +
             " id='c' name='c' onclick='say(1)' onchange='say(2)'/>"
             "<div style='height:2000px'/>");
        const int y = int(view("c").sysView->convertPointToView({0, 16}, nullptr).y);
        command(R"({"do":"drag","ms":200,"to":[16,60],"from":[16,)" + std::to_string(y) + "]}");
        wait(2000);
        EXPECT_EQ(said() + posted(), "") << control;
    }
}

TEST_F(Choices, aBoxThatAScriptFillsUnderAFingerHearsBoth) {
    const struct {
        const char *meanwhile, *afterScroll;
    } cases[] = {{"", ""},
                 {"$('c').checked = true", "c=1 "},
                 {"loadPageData('ticked')", "c=1 "},
                 {"savePageData('k'); loadPageData('k')", ""},  // as an answer of the server builds more
                 {"savePageData('k'); $('form').reset(); loadPageData('k')", ""}};
    for (const std::string control :
         {"input type='checkbox'", "item checkbox='true'", "listitem type='oneline' checkbox='true'"}) {
        for (const auto& [meanwhile, afterScroll] : cases) {
            for (const int way : {0, 100}) {
                SCOPED_TRACE(control + " " + meanwhile + " " + std::to_string(way));
                show("<div style='height:200px'/><" + control + " id='c' name='c' value='1'/>" +
                     "<div style='height:2000px'/>");
                script("$('c').checked = true; savePageData('ticked'); $('c').checked = false");
                const CGPoint at = placeOf("c", 16);
                Display::main().touch(UITouchPhase::Began, at);
                wait(200);
                script(meanwhile);
                for (int moved = 20; moved <= way; moved += 20)
                    Display::main().touch(UITouchPhase::Moved, {at.x, at.y - moved});
                Display::main().touch(UITouchPhase::Ended, {at.x, at.y - way});
                wait(2000);
                EXPECT_EQ(posted(), way > 0 ? afterScroll : "c=1 ");
            }
        }
    }
}

TEST_F(Choices, aSwitchFlipsOnceHoweverFarItIsPushed) {
    for (const int to : {24, 40, 200}) {
        show("<switch id='s' onclick='say(1)'/>");
        command(R"({"do":"drag","ms":200,"from":[16,36],"to":[)" + std::to_string(to) + ",38]}");
        wait(700);
        EXPECT_EQ(said(), "1") << to;
    }
}

TEST_F(Choices, onlyAButtonKnowsALongClick) {
    const struct {
        const char *control, *result;
    } cases[] = {{"input type='button'", "long"},
                 {"input type='button' usesystemcontrol='true'", "long"},
                 {"input type='button' disabled='true'", ""},
                 {"input type='checkbox'", "clickc=1 "},
                 {"input type='radio'", "clickc=1 "},
                 {"switch", "clickc=1 "},
                 {"label for='b'>Label</label><input type='checkbox' id='b'", "c=1 "}};
    for (const auto& each : cases) {
        show("<" + std::string(each.control) +
             " name='c' value='1' onclick='say(\"click\")' onlongclick='say(\"long\")'/>");
        command(R"({"do":"press","x":16,"y":36,"ms":1500})");
        wait();
        EXPECT_EQ(said() + posted(), each.result) << each.control;
    }
}

TEST_F(Choices, aControlThatIsHeldAnswersAsTheFingerLiftsUnlessThatScrolls) {
    const struct {
        std::string control;
        const char* answer;
    } cases[] = {{"select id='f'><option value='1'/></select", "open"},
                 {"object type='date' id='f'/", "open"},
                 {"input type='file' id='f'/", "open"},
                 {"input id='f'/", "open"},
                 {"input type='checkbox' id='f' name='f' value='1' onclick='say(\"click\")'/", "clickf=1 "},
                 {"input type='radio' id='f' name='f' value='1' onclick='say(\"click\")'/", "clickf=1 "},
                 {"switch id='f' name='f' value='1' onclick='say(\"click\")'/", "clickf=1 "},
                 {"item id='f' name='f' value='1' checkbox='true'/", "f=1 "},
                 {"listitem type='oneline' id='f' name='f' value='1' checkbox='true'/", "f=1 "}};
    for (const auto& each : cases) {
        SCOPED_TRACE(each.control);
        show("<div style='height:100px'/><div onlongclick='say(\"card\")'><" + each.control +
             "></div><div style='height:2000px'/>");
        const auto hold = [this](int way) {
            const CGPoint at = placeOf("f", 16);
            const auto finger = [this, at](const char* phase, int moved) {
                command(std::string(R"({"do":"touch","phase":")") + phase + R"(","x":)" +
                        std::to_string(int(at.x)) + ",\"y\":" + std::to_string(int(at.y) - moved) + "}");
            };
            finger("down", 0);
            wait(1000);
            for (int moved = 5; moved <= way; moved += 5) finger("move", moved);
            finger("up", way);
            wait();
            const bool isOpen = WinManagerModule::instance()->getActivePage().get() != page_.get() ||
                                UIResponder::firstResponder();
            return isOpen ? "open" : said() + posted();
        };
        view("f").setDisabled(true);
        EXPECT_EQ(hold(0), "card");
        view("f").setDisabled(false);
        EXPECT_EQ(hold(40), "");
        EXPECT_EQ(hold(0), each.answer);
    }
}

TEST_F(Choices, wrongDatesAndTimesBecomeThePresent) {
    show("<div/>");
    feed("date", R"("2014-03-05T12:34:00")");
    show(
        "<object type='date' id='d' format='YYYY/MM/DD'/><object type='DATE' id='m' format='YYYY-MM' "
        "value='abc'/>"
        "<object type='date' id='u' format='DD.MM.YYYY' value='2012-02-29'/>"
        "<object type='time' id='t' value='25:00'/><object type='time' id='s' format='HH:MM:SS'/>");
    script("function set(id, text) { $(id).value = text; return $(id).value; }");
    expectAnswers({{"$('m').value + ' ' + $('t').value + ' ' + $('m').objName", "2014-03 12:34 date"},
                   {"set('d', ' 2012-02-29 ')", "2012/02/29"},
                   {"set('d', '2013-02-29')", "2014/03/05"},
                   {"set('d', '')", ""},
                   {"set('m', '2014-13')", "2014-03-05"},
                   {"set('t', '09:30:45')", "09:30"},
                   {"set('t', '9:30')", "12:34"},
                   {"$('u').value + ' ' + set('u', '2029/05/12')", "2012-02-29 2029-05-12"},
                   {"set('s', '09:30')", "09:30:00"}});
}

TEST_F(Choices, datesAndTimesOfTheMarkupAreBroughtIntoTheirFormat) {
    const struct {
        const char *attributes, *value;
    } cases[] = {{"type='date' value='1949/12/01'", "1949-12-01"},
                 {"type='date' format='YYYY/MM/DD' value=' 1949-12-01 '", "1949/12/01"},
                 {"type='date' format='YYYY-MM' value='1949/12'", "1949-12"},
                 {"type='time' format='HH:mm:ss' value='11:11'", "11:11:00"},
                 {"type='time' value='11:11:59'", "11:11"}};
    for (const auto& each : cases) {
        show("<object id='p' name='p' onchange='say(\"changed\")' " + std::string(each.attributes) + "/>");
        script("$('form').reset()");
        EXPECT_EQ(posted(), "p=" + std::string(each.value) + " ");
        tapOn("p");
        tap("OK");
        wait();
        EXPECT_EQ(said(), "") << each.attributes;
    }
}

TEST_F(Choices, aPageGetsAllTickedBoxesOfOneName) {
    for (const std::string box : {"input type='checkbox'", "switch", "item checkbox='true'",
                                  "listitem type='oneline' checkbox='true'"}) {
        std::string boxes;
        for (const std::string id : {"1", "2", "3"})
            boxes += "<" + box + " id='" + id + "' name='b' value='" + id + "'/>";
        show(boxes, "action='res:page/next.xhtml'");
        script("$('1').checked = $('3').checked = true");
        script("$('form').submit()");
        wait();
        EXPECT_EQ(script("getParameter('b')"), "1&3") << box;
    }
}

TEST_F(Choices, aPickedDateRunsOnchangeOnlyWhenItIsAnother) {
    show(
        "<object type='date' id='d' name='d' value='2020-05-17' isshowclear='true' "
        "onchange='say($(\"d\").value)'"
        " validate='required' validatemsg='Which day?'/>");
    const auto pick = [this] {
        tapOn("d");
        tap("OK");
        wait();
    };
    pick();
    EXPECT_EQ(said() + posted(), "d=2020-05-17 ");
    tapOn("d", -73);  // the cross is smaller than a fingertip
    EXPECT_EQ(posted(), "refused");
    wait(500);
    EXPECT_TRUE(isPainted("Which day?"));
    wait(2500);
    EXPECT_FALSE(isPainted("Which day?")) << "told once";
    feed("date", R"("2021-01-02T08:00:00")");
    pick();
    EXPECT_EQ(said() + " " + posted(), "2021-01-02 d=2021-01-02 ");
    tapOn("d", -42);
    pick();
    EXPECT_EQ(said(), "2021-01-02") << "the same once more, for the next record";
}

TEST_F(Choices, aPickedTimeRunsOnchangeWhenAScriptHasWrittenAnotherMeanwhile) {
    show("<object type='time' id='t' value='07:30' onchange='say($(\"t\").value)'/>");
    script("setTimeout(function () { $('t').value = '08:05' }, 500)");
    for (const char* heard : {"07:30", ""}) {  // the second time it is the same again
        tapOn("t");
        tap("OK");
        wait();
        EXPECT_EQ(said(), heard);
    }
}

TEST_F(Choices, aFieldThatIsLockedMeanwhileStaysAsItIs) {
    for (const char* field : {"<select id='f'><option>A</option><option>OK</option></select>",
                              "<eselect id='f'><option>A</option><option>OK</option></eselect>",
                              "<object type='date' id='f'/>", "<object type='time' id='f'/>"}) {
        show(field);
        const std::string before = script("$('f').value");
        tapOn("f", -16);
        view("f").setDisabled(true);
        tap("OK");
        wait();
        EXPECT_EQ(script("$('f').value"), before) << field;
    }
}

TEST_F(Choices, theWheelsOpenAtTheValueOfTheField) {
    const struct {
        const char *attributes, *picked;
    } cases[] = {{"type='time' value='09:30'", "p=09:30 "},
                 {"type='time' format='HH:mm:ss' value='09:30:00'", "p=09:30:00 "},
                 {"type='date' format='YYYY/MM' value='2001/05/07'", "p=2001/05 "}};
    for (const auto& each : cases) {
        show("<object id='p' name='p' " + std::string(each.attributes) + "/>");
        tapOn("p");
        tap("OK");
        wait();
        EXPECT_EQ(posted(), each.picked);
    }
}

TEST_F(Choices, aThemesClassCountsHoweverTheClassesAreParted) {
    show("<input type='button' id='b' value='Send' class='big\n\twarn'/>");
    page_->theme = SkinManager::getInstance()->getGlobalThemeInfo();
    page_->theme->get(SkinButton)->classStyles["warn"].put("color", "#ff0000");
    view("b").resetAllAttrsAndStyle(true);
    EXPECT_STREQ(cText(view("b").style.get("color")), "#ff0000");
}

TEST_F(Choices, savedValuesComeBackButNoPassword) {
    show(
        "<input id='t' name='t'/><input id='p' name='p' type='Password '/><textarea id='a' name='a' "
        "rows='1'/>"
        "<input type='radio' id='r1' name='r' value='1' checked='true'/><input type='radio' id='r2' name='r' "
        "value='2'/>"
        "<input type='checkbox' id='c' name='c' value='1'/><object type='time' id='h' name='h'/>"
        "<select id='s' name='s'><option value='1'>A</option><option value='2'>B</option></select>"
        "<eselect id='e' name='e'><option selected='true'>A</option></eselect><switch id='w' name='w' "
        "value='1'/><slider id='l' name='l'/>");
    const std::string ofMarkup = posted();
    script(
        "for (c of 'tpae') $(c).value = 'x'; for (c of ['r2', 'c', 'w']) $(c).checked = true;"
        "$('h').value = '08:15'; $('s').value = 2; $('l').value = '0.5'");
    page_->savePageData(newString("key"));
    EXPECT_FALSE(page_->saveCtrlData(newString("key"), newString("p")));
    script("$('form').reset(); $('w').checked = false");
    EXPECT_EQ(posted(), ofMarkup);
    page_->loadPageData(newString("key"));
    EXPECT_EQ(posted(), "t=x p= a=x r=2 c=1 h=08:15 s=2 e=x w=1 l=0.5 ");
    script("$('r1').click()");
    EXPECT_NE(posted().find(" r=1 c"), std::string::npos);
}
