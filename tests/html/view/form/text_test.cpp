// Text lines and text areas: typing, the links that it runs, checks, and what scripts do meanwhile.
#include "FormPage.h"
#include "html/view/core/native/SysblockView.h"
#include "html/view/form/text/Validation.h"
#include "platform/controls/EditorHost.h"
#include "platform/controls/UITextField.h"
#include "platform/controls/UITextView.h"
#include "platform/views/UIView.h"

class TextControls : public FormPage {};

TEST(Validation, eachWordChecksItsOwnRule) {
    const struct {
        const char *words, *text;
        bool passes;
    } cases[] = {{"", "", true},
                 {"Required", "   ", false},
                 {"required & email", "", true},
                 {"email", "", true},
                 {"required&email", "", false},
                 {"required&email", " a@b.c ", true},
                 {"email", "a+@b.c", false},
                 {"other&tel", "+86-1", true},
                 {"tel", "1 2", false},
                 {"num", "-1.2.3", true},
                 {"english", "中", false}};
    for (const auto& each : cases) {
        JRef<String*> text = newString(each.text);
        EXPECT_EQ(Validation(newString(each.words)).passes(text), each.passes)
            << each.words << ": " << each.text;
    }
}

// As it comes from a database, or from an indented file.
TEST_F(TextControls, aTextOfSeveralLinesIsReadWhereThereIsOne) {
    const struct {
        const char *text, *shown;
    } cases[] = {{"Main St 5\\n12345 Berlin", "Main St 5 12345 Berlin"},
                 {"\\r\\n\\t\\t  Berlin\\n  ", " Berlin "}};
    show(
        "<input id='a'/><eselect id='b'/><input type='autocompletetext' id='c'/><input type='button' id='d'/>"
        "<listitem type='oneline' id='e' caption='x' rcaption='x'/>",
        "", "<header><titlebar id='f' title='x'/></header>");
    for (const auto& [text, shown] : cases) {
        const auto write = [](const std::string& value) {
            return "['a', 'b', 'c', 'd'].forEach(function (id) { $(id).value = '" + value +
                   "' }); $('e').rcaption = $('f').title = '" + value + "'";
        };
        script(write(shown));
        wait();
        const std::string expected = paintedTexts();
        const int width = view("d").rect.width;
        script(write(text));
        wait();
        EXPECT_EQ(paintedTexts(), expected);
        EXPECT_EQ(view("d").rect.width, width);
        EXPECT_EQ(script("$('a').value === '" + std::string(text) + "'"), "true");
    }
}

TEST_F(TextControls, typingRunsTheLinksOfALine) {
    show(
        "<input id='a' name='a' value='x' prompt='Hint' ontextchanged='say($(\"a\").value)' "
        "onchange='say(\"changed\")'"
        " returnkeyhref='say(\"return\")'/><input id='b' name='b' inputlimit='digit' maxlength='3'/>");
    tapOn("a");
    type("y");
    type("中");
    EXPECT_EQ(posted(), "a=xy中 b= ") << "the value follows each key";
    key("Return");
    EXPECT_EQ(said(), "xy xy中 changed return");

    tapOn("a", 100);
    type("z");
    key("Backspace");
    tapOn("b");
    EXPECT_EQ(said(), "xy中z xy中") << "an edit that ends as it began has changed nothing";
    for (const char* typed : {"1", "q", "2345"}) type(typed);
    tapOn("below");
    type("9");
    EXPECT_EQ(posted(), "a=xy中 b=123 ");
    script("$('a').value = ''");
    EXPECT_TRUE(isPainted("Hint"));

    said();
    tapOn("a");
    EditorHost::composeText("好");
    tapOn("b");
    EXPECT_EQ(said(), "好 changed") << "of a word that the end of the edit has typed";
}

TEST_F(TextControls, aScriptSendsTheCaretOnBeforeTheNextKey) {
    std::string fields;
    for (const std::string way : {"ab", "bc", "ca"}) {
        const std::string field = way.substr(0, 1), next = way.substr(1);
        fields += "<input id='" + field + "' name='" + field + "' ontextchanged='if ($(\"" + field +
                  "\").value.length == 1) $(\"" + next + "\").setFocus()'/>";
    }
    show(fields);
    tapOn("a");
    type("78");
    EXPECT_EQ(posted(), "a=7 b=8 c= ");
    EditorHost::composeText("好");
    tapOn("b", 100);
    EXPECT_EQ(posted(), "a=7 b=8 c=好 ");
    key("Backspace");
    type("96");
    EXPECT_EQ(posted(), "a=7 b=9 c=好6 ");

    script("$('a').maxlength = 1");
    tapOn("a", 100);
    type("88");
    EXPECT_EQ(posted(), "a=7 b=9 c=好6 ") << "a full field refuses the keys and keeps the caret";
    key("Backspace");
    EXPECT_EQ(posted(), "a= b=9 c=好6 ");
    key("Undo");
    EXPECT_EQ(posted(), "a=7 b=9 c=好6 ");
}

TEST_F(TextControls, aLengthOfNoneEmptiesNoLine) {
    show("<input id='a' name='a' value='7' maxlength='0'/>");
    tapOn("a");
    tapOn("below");
    EXPECT_EQ(posted(), "a=7 ");
    tapOn("a");
    type("b");
    tapOn("below");
    EXPECT_EQ(posted(), "a=7b ");
}

TEST_F(TextControls, whoLooksIntoALineCutsNothingOff) {
    show("<input id='a' name='a' maxlength='3'/>");
    script("$('a').value = '1000'");
    tapOn("a");
    tapOn("below");
    EXPECT_EQ(posted(), "a=1000 ");
    tapOn("a");
    script("$('a').value = '1,000'");
    tapOn("below");
    EXPECT_EQ(posted(), "a=1,000 ");
    tapOn("a");
    key("End");
    for (int i = 0; i < 4; ++i) key("Backspace");
    type("2345");
    EXPECT_EQ(posted(), "a=123 ") << "which makes no room for more";
}

TEST_F(TextControls, aFullLineLosesNothingToWhatIsPutBeforeIt) {
    show("<input id='a' name='a' value='abc' maxlength='4'/>");
    tapOn("a");
    key("Home");
    type("xyz");
    EXPECT_EQ(posted(), "a=xabc ");
}

TEST_F(TextControls, onchangeKnowsTheValueFromBeforeTheEdit) {
    const struct {
        const char *typed, *meanwhile, *after, *told;
    } cases[] = {{"a1", "$('a').value = $('a').value.replace(/[^0-9]/g, '')", "71", "changed"},
                 {"a", "$('a').value = $('a').value.replace(/[^0-9]/g, '')", "7", ""},
                 {"a", "$('a').style.display = 'none'", "7a", "changed"},
                 {"a", "$('box').style.display = 'none'", "7a", "changed"},
                 {"a", "$('form').reset()", "7", ""}};
    for (const std::string tag : {"input", "input type='autocompletetext'", "textarea"}) {
        for (const auto& each : cases) {
            SCOPED_TRACE(tag + each.meanwhile);
            show("<div id='box'><" + tag + " id='a' value='7' onchange='say(\"changed\")'/></div>");
            tapOn("a");
            type(each.typed);
            script(each.meanwhile);
            wait();
            tapOn("below");
            type("9");
            EXPECT_EQ(script("$('a').value") + " " + said(), std::string(each.after) + " " + each.told);
        }
    }
}

TEST_F(TextControls, aScriptThatClicksEndsNoWord) {
    show(
        "<input id='a' ontextchanged='$(\"go\").click()' onchange='$(\"a\").value = 0'/>"
        "<input type='button' id='go' onclick='say($(\"a\").value)'/>");
    tapOn("a");
    type("1");
    type("2");
    EXPECT_EQ(said(), "1 12");
}

TEST_F(TextControls, aTapIntoAnOpenEditDoesNotCallTheUserBack) {
    for (const std::string tag : {"input", "input type='autocompletetext'", "textarea", "eselect"}) {
        show("<" + tag + " id='a'/><input id='b'/>");
        tapOn("a", 30);
        const CGPoint text = view("a").sysView->convertPointToView({30, 15}, nullptr);
        command(R"({"do":"tap","x":)" + std::to_string(int(text.x)) + R"(,"y":)" +
                std::to_string(int(text.y)) + "}");
        wait(300);
        tapOn("b");
        type("x");
        EXPECT_EQ(script("$('a').value + ' ' + $('b').value"), " x") << tag;
    }
}

TEST_F(TextControls, aLineTakesPastedLinesAsOne) {
    for (const std::string kind : {"input", "eselect"}) {
        show("<textarea id='a' rows='3'/><" + kind + " id='b' value='x'/>");
        tapOn("a");
        type("Ann");
        key("Return");
        type("Lee");
        for (const char* name : {"SelectAll", "Cut"}) key(name);
        tapOn("b", 100);
        key("Paste");
        type("!");
        tapOn("below");
        EXPECT_EQ(script("$('b').value"), "xAnn Lee!") << kind;
    }
}

TEST_F(TextControls, anEmojiReplacesAnother) {
    for (const std::string tag : {"input", "input type='autocompletetext'", "textarea"}) {
        for (const std::string typed : {"😁", "🨀"}) {  // the codes begin or end alike
            SCOPED_TRACE(tag + typed);
            show("<" + tag + " id='a' value='😀'/>");
            tapOn("a");
            key("SelectAll");
            type(typed);
            EXPECT_EQ(script("$('a').value"), typed);
        }
    }
}

TEST_F(TextControls, theCursorGoesWhereTheTextIsTapped) {
    for (const char* tag : {"input", "input type='autocompletetext'", "textarea rows='3'", "eselect",
                            "input type='decode' isneededit='true'"}) {
        const std::string lines = std::string(tag).starts_with("textarea") ? "&#10;2&#10;3&#10;4&#10;5" : "";
        show("<" + std::string(tag) + " id='a' style='padding:5px' value='abcdef" + lines + "'/>");
        const CGPoint corner = view("a").sysView->convertPointToView({0, 0}, nullptr);
        for (const int x : {8, 150}) {
            tapAt(int(corner.x) + x, int(corner.y) + 15);
            type("-");
            tapOn("below");
        }
        EXPECT_EQ(script("$('a').value.split('\\n')[0]"), "-abcdef-") << tag;
        for (const int x : {150, 8}) {
            tapAt(int(corner.x) + x, int(corner.y) + 2);
            type("*");
        }
        EXPECT_EQ(script("$('a').value.split('\\n')[0]"), "*-abcdef-*") << tag << ", above its letters";
    }
}

TEST_F(TextControls, lowControlsShowTheirTexts) {
    for (const std::string control :
         {"input", "input type='autocompletetext'", "input type='button'", "textarea", "eselect"}) {
        show("<" + control + " style='height:24px' value='text'/>");
        EXPECT_EQ(paintedTexts(), "text") << control;
    }
}

TEST_F(TextControls, aFingerOpensAnEditOnlyWhereItStays) {
    for (const std::string tag : {"input", "input type='autocompletetext'", "textarea rows='3'"}) {
        show("<" + tag + " id='a'/><div style='height:2000px'/>");
        const CGPoint place = view("a").sysView->convertPointToView({50, 20}, nullptr);
        const std::string from = std::to_string(int(place.x)) + "," + std::to_string(int(place.y));
        command(R"({"do":"drag","ms":300,"from":[)" + from + R"(],"to":[100,10]})");
        wait();
        EXPECT_FALSE(UIResponder::firstResponder()) << tag;
        const CGPoint now = view("a").sysView->convertPointToView({50, 40}, nullptr);
        command(R"({"do":"press","ms":1200,"x":)" + std::to_string(int(now.x)) +
                ",\"y\":" + std::to_string(int(now.y)) + "}");
        type("x");
        EXPECT_EQ(script("$('a').value"), "x") << tag;
        tapOn("a");
    }
}

TEST_F(TextControls, aFingerGetsToTheEndOfALongText) {
    std::string lines = "a";
    for (int i = 0; i != 12; ++i) lines += "&#10;a";
    for (const auto& [tag, text, way] : {std::tuple{"input", std::string(60, 'a'), CGPoint(290, 0)},
                                         {"input type='autocompletetext'", std::string(60, 'a'), {290, 0}},
                                         {"textarea rows='3'", lines, {0, -55}}}) {
        show("<div style='height:100px'/><" + std::string(tag) + " id='a' value='" + text +
             "'/><div style='height:2000px'/>");
        tapOn("a");
        const CGPoint from = view("a").sysView->convertPointToView({20, way.x > 0 ? 15. : 55.}, nullptr);
        const auto place = [](double x, double y) {
            return std::to_string(int(x)) + "," + std::to_string(int(y));
        };
        for (int i = 0; i != (way.x > 0 ? 6 : 3); ++i) {
            command(R"({"do":"drag","ms":600,"from":[)" + place(from.x, from.y) + "],\"to\":[" +
                    place(from.x + way.x, from.y + way.y) + "]}");
            wait(2000);
            if (way.y < 0) tapAt(int(from.x), int(from.y));
        }
        type("!");
        EXPECT_EQ(script("$('a').value").back(), '!') << tag;
    }
}

TEST_F(TextControls, whatIsTypedComesBackIntoSight) {
    for (const std::string tag : {"input", "textarea rows='30'"}) {
        show("<" + tag + " id='a'/><div style='height:2000px'>tall</div>");
        tapOn("a");
        for (const int way : {300, 300, 300}) {
            command(R"({"do":"wheel","x":160,"y":300,"way":[0,)" + std::to_string(way) + "]}");
            wait();
        }
        EXPECT_FALSE(view("a").sysView->convertRectToView({0, 0, 1, 20}, nullptr).origin.y > 0) << tag;
        type("Q");
        EXPECT_TRUE(isPainted("Q")) << tag;
    }
}

TEST_F(TextControls, theCursorStaysWhereAScriptRewritesTheText) {
    const struct {
        const char *before, *script, *typed, *after;
    } cases[] = {{"ADEF", "toUpperCase()", "bc", "ABCDEF"},
                 {"ADEF", "replace(/[0-9]/g, \"\")", "b1c", "AbcDEF"},
                 {"1234", "replace(/-/g, \"\").replace(/(..)(?=.)/g, \"$1-\")", "56", "15-62-34"}};
    for (const char* type : {"text", "autocompletetext"}) {
        for (const auto& one : cases) {
            show(std::string("<input id='a' type='") + type + "' value='" + one.before +
                 "' ontextchanged='$(\"a\").value = $(\"a\").value." + one.script + "'/>");
            tapOn("a");
            key("Home");
            key("Right");
            for (const char letter : std::string(one.typed)) this->type(std::string(1, letter));
            EXPECT_EQ(script("$('a').value"), one.after) << type;
        }
    }
}

TEST_F(TextControls, aFieldMayGoAsItsEditEnds) {
    for (const char* next :
         {"<input id='b'/>", "<textarea id='b'/>", "<select id='b'><option>1</option></select>"}) {
        show(std::string("<div id='box'><input id='a' onchange='$(\"box\").innerHTML=\"done\"'/>") + next +
             "</div>");
        for (const char* target : {"b", "below"}) {
            if (!isPainted("done")) tapOn("a");
            type("x");
            if (!isPainted("done")) tapOn(target);
            command(R"({"do":"gc"})");
            EXPECT_TRUE(isPainted("done")) << next;
        }
    }
}

TEST_F(TextControls, aTapThatEndsAnEditMeansWhatItTouched) {
    const struct {
        std::string next, rewritten;
    } cases[] = {
        {"<div id='next' style='height:30px' onclick='say(\"next\")'>Next page</div>", "innerHTML"},
        {"<div onclick='say(\"next\")'>Pay <font id='next'>12.50</font></div>", "innerHTML"},
        {"<a id='next' href='say(\"next\")'>Next page</a>", "innerHTML"},
        {"<item id='next' caption='Next page' href='say(\"next\")'/>", "caption"},
        {"<efont id='next'><subfont href='say(\"first\")'>First page</subfont><br/>"
         "<subfont href='say(\"next\")'>Next page</subfont><br/>"
         "<subfont href='say(\"last\")'>Last page</subfont></efont>",
         ""},
    };
    for (const auto& [next, rewritten] : cases) {
        for (const std::string height : {"1px", "20px", "44px"}) {
            const std::string text = rewritten.empty() ? "" : "$(\"next\")." + rewritten + " = \"13.00\"; ";
            show("<input id='a' onchange='say(\"changed\"); " + text + "$(\"hint\").style.height = \"" +
                 height + "\"'/><div id='hint' style='height:1px'/>" + next);
            tapOn("a");
            type("x");
            tapOn("next");
            EXPECT_EQ(said(), "changed next") << height << " " << next;
        }
    }
}

TEST_F(TextControls, theHintStaysUntilSomethingIsTyped) {
    for (const char* tag : {"input", "input type='autocompletetext'", "textarea", "eselect",
                            "input type='decode' isneededit='true'"}) {
        show("<" + std::string(tag) + " id='a' prompt='Hint'/>");
        tapOn("a");
        EXPECT_TRUE(isPainted("Hint")) << tag;
        type("x");
        EXPECT_FALSE(isPainted("Hint")) << tag;
        key("Backspace");
        EXPECT_TRUE(isPainted("Hint")) << tag;
    }
}

TEST_F(TextControls, theTabKeyGoesRoundWhatCanBeTypedInto) {
    show(
        "<input id='a' name='a' onchange='say(\"a\")'/><input name='no' readonly='true'/>"
        "<div style='display:none'><input name='no'/></div><input type='decode'/>"
        "<textarea name='b' rows='1'/><div style='height:2000px'/><eselect name='c' value='old'/>"
        "<input type='decode' name='d' isneededit='true'/><input type='autocompletetext' name='e'/>",
        "", "<rightcontainer style='width:60dp'><textarea id='side'/></rightcontainer>");
    for (const char* typed : {"s", "1", "2", "3", "4", "5"}) {
        key("Tab");
        type(typed);
        EXPECT_TRUE(isPainted(typed)) << typed;
    }
    EXPECT_EQ(script("$('side').value"), "s");
    EXPECT_EQ(said() + " " + posted(), "a a=1 no= no= b=2 c=3 d=4 e=5 ");
    for (int i = 0; i != 2; ++i) key("Tab");
    type("6");
    for (int i = 0; i != 2; ++i) key("Backtab");
    type("7");
    EXPECT_EQ(posted(), "a=6 no= no= b=2 c=3 d=4 e=7 ");
}

TEST_F(TextControls, theTabKeyLeadsToNoFieldUnderABarOrAButton) {
    std::string fields;
    for (int i = 0; i != 12; ++i)
        fields += "<div style='height:60px'><input id='f" + std::to_string(i) + "'/></div>";
    const std::string bar = "<fixset><fix style='left:0;bottom:0;width:100%;height:60px'>bar</fix></fixset>",
                      dialog = "<dialogset><dialog id='d' title='Who' oktext='OK'>" + fields;
    for (const bool inDialog : {false, true}) {
        show(inDialog ? "" : fields, "", inDialog ? dialog + "</dialog></dialogset>" : bar);
        if (inDialog) script("$('d').show()");
        wait();
        script("$('f0').setFocus()");
        for (const char* way : {"Tab", "Backtab"})
            for (int i = 0; i != 9; ++i) {
                key(way);
                const std::string typed = way + std::to_string(i);
                type(typed);
                EXPECT_TRUE(isPainted(typed)) << inDialog << typed;
            }
    }
}

TEST_F(TextControls, theTabKeyShowsEachRowOfAListAboveABar) {
    show(
        "<list id='l'><div data-role='listitem'><div style='height:60px'><input id='f' "
        "value=''/></div></div></list>",
        "", "<fixset><fix style='left:0;bottom:0;width:100%;height:140px'>bar</fix></fixset>");
    script(
        "var rows = $('l').getDataProvider(); for (var n = 0; n != 12; n++) rows.appendItemObj({listitem: "
        "{listid: n}}); rows.refreshData()");
    wait();
    tapAt(60, 40);
    for (int i = 0; i != 10; ++i) {
        key("Tab");
        const std::string typed = "row" + std::to_string(i);
        type(typed);
        wait(500);
        EXPECT_TRUE(isPainted(typed)) << typed;
    }
}

TEST_F(TextControls, aFieldAboveABoxOverThePageKeepsItsPlace) {
    std::string fields;
    for (int i = 0; i != 12; ++i)
        fields += "<div style='height:60px'><input id='f" + std::to_string(i) + "'/></div>";
    show(fields, "", "<fixset><fix style='width:100%;height:100px'>box</fix></fixset>");
    script("$('f11').setFocus()");
    tapOn("f5");
    const int place = view("f5").GetScreenPoint().y;
    type("a");
    EXPECT_EQ(script("$('f5').value"), "a");
    EXPECT_EQ(view("f5").GetScreenPoint().y, place);
}

TEST_F(TextControls, theTabKeyEntersWhatAFingerGetsAt) {
    show("<input id='a'/><div style='height:2000px'/>", "",
         "<dialogset><dialog id='d' title='Who'><input id='b'/></dialog></dialogset>");
    script("$('d').show()");
    wait();
    key("Tab");
    type("x");
    script("$('d').hide(); scrollTo('bottom')");
    wait();
    key("Tab");
    type("y");
    EXPECT_EQ(script("$('b').value + $('a').value"), "xy");
}

TEST_F(TextControls, theTabKeyGoesOnFromWhatWasUsedLast) {
    const std::string fields = "<input id='a' value='Meier'/><input id='b' type='checkbox'/><input id='c'/>",
                      dialog =
                          "<dialogset><dialog id='d' title='Who'><input id='e' type='checkbox'/></dialog>"
                          "<dialog id='d2' title='When'><input id='e2' type='checkbox'/></dialog>";
    for (const std::string way : {"ticked", "typed", "chosen in a dialog", "chosen in two dialogs"}) {
        show(fields + "<input id='f'/>", "", dialog + "</dialogset>");
        if (way == "typed") {
            tapOn("a");
            key("Return");
        } else {
            tapOn("b");
        }
        if (way.starts_with("chosen")) {
            script("$('d').show()");
            wait();
            tapOn("e");
            if (way == "chosen in two dialogs") {  // that lead to each other
                script("$('d2').show(); $('d').hide()");
                wait();
                tapOn("e2");
                script("$('d').show(); $('d2').hide()");
                wait();
            }
            script("$('d').hide()");
            wait();
        }
        key("Tab");
        type("1");
        key("Return");
        key("Tab");
        type("2");
        tapOn("b");
        key("Backtab");
        type("x");
        EXPECT_EQ(script("[$('a').value, $('c').value, $('f').value].join()"), "x,1,2") << way;
    }
}

TEST_F(TextControls, theTabKeyEntersWhatCoversThePage) {
    show("<input id='tick' type='checkbox'/><input id='a' value='Meier'/>", "",
         "<fixset><fix id='over' style='display:none;width:100%;height:100%'><input id='b'/></fix></fixset>");
    tapOn("tick");
    script("$('over').style.display = 'block'");
    wait();
    key("Tab");
    type("5");
    key("Tab");
    type("6");
    EXPECT_EQ(script("$('a').value + $('b').value"), "Meier56") << "also while somebody types there";

    show("", "",
         "<fixset><fix style='top:0'><input id='search'/></fix>"
         "<fix style='bottom:0'><input id='count'/><input id='price'/></fix></fixset>");
    tapOn("count");
    key("Return");
    key("Tab");
    type("5");
    EXPECT_EQ(script("$('price').value"), "5") << "a bar covers nothing";
}

TEST_F(TextControls, aDialogTakesTheKeyboardFromTheFieldsBelow) {
    for (const std::string event : {"ontextchanged", "onchange"}) {
        show("<input id='a' " + event + "='$(\"d\").show()'/><input id='c'/>", "",
             "<dialogset><dialog id='d' title='Who'><input id='b'/></dialog></dialogset>");
        tapOn("a");
        type("x");
        if (event == "onchange") key("Tab");
        wait();
        EXPECT_FALSE(EditorHost::typeText("y")) << event;
        key("Tab");
        type("z");
        EXPECT_EQ(script("$('a').value + $('b').value + $('c').value"), "xz") << event;
    }
}

TEST_F(TextControls, theLinkOfATabMayRemoveWhereItLeads) {
    for (const std::string next : {"input", "textarea", "eselect"}) {
        for (const std::string link : {"$(\"box\").innerHTML = \"gone\"", "script:close"}) {
            show("<div id='box'><textarea id='a' onchange='" + link + "'/><" + next + "/></div>");
            tapOn("a");
            type("x");
            key("Tab");
            wait();
            command(R"({"do":"gc"})");
            EXPECT_FALSE(EditorHost::typeText("y")) << next << " " << link;
        }
    }
}

TEST_F(TextControls, anEditOutlivesWhatScriptsDoToThePage) {
    show("<div id='note'/><div id='box'><input id='a' name='a' ontextchanged='typed()'/></div>");
    script("function typed() { $('note').innerHTML += '<div>more</div>'; }");
    tapOn("a");
    type("a");
    command(R"({"do":"rotate","to":"landscape"})");
    wait();
    type("b");
    script("$('a').value += '!'; $('a').style.color = '#ff0000'");
    type("c");
    EXPECT_EQ(posted(), "a=ab!c ");

    script("function typed() { $('box').innerHTML = '<div>gone</div>'; }");
    type("d");
    type("e");
    command(R"({"do":"gc"})");
    EXPECT_EQ(posted(), "");
}

TEST_F(TextControls, whatIsTypedTakesTheStyleThatAScriptGivesIt) {
    const auto look = [] {
        const UIResponder* editor = UIResponder::firstResponder();
        const auto* line = dynamic_cast<const UITextField*>(editor);
        const auto* area = dynamic_cast<const UITextView*>(editor);
        if (!line && !area) return std::pair(UIColor(), CGFloat(0));
        return line ? std::pair(line->textColor(), line->font().pointSize())
                    : std::pair(area->textColor(), area->font().pointSize());
    };
    for (const std::string tag : {"input", "input type='autocompletetext'", "eselect", "textarea"}) {
        show("<" + tag + " id='a'/>");
        tapOn("a");
        type("95");
        const CGFloat size = look().second;
        script("$('a').style.color = '#ff0000'; $('a').style.fontSize = '31'");
        wait();
        EXPECT_EQ(look().first, UIColor(1, 0, 0)) << tag;
        EXPECT_GT(look().second, size) << tag;
        type("6");
        EXPECT_EQ(script("$('a').value"), "956") << tag;
    }
}

TEST_F(TextControls, whatWasTypedInAnotherColourCanBeUndone) {
    for (const std::string tag : {"input", "textarea"}) {
        show("<" + tag + " id='a'/>");
        tapOn("a");
        type("95");
        script("$('a').style.color = '#ff0000'");
        wait();
        key("Undo");
        EXPECT_EQ(script("$('a').value"), "") << tag;
    }
}

TEST_F(TextControls, aTapElsewhereEndsTheEditAlsoWhenAScriptHasPutTheFocusBack) {
    show("<input id='a' onchange=\"javascript:$('a').setFocus()\"/><input id='b'/>");
    tapOn("a");
    type("x");
    tapOn("b");
    type("y");
    tapOn("below");
    type("z");
    EXPECT_EQ(posted(), "");
    EXPECT_EQ(script("$('a').value + $('b').value"), "xy");
}

TEST_F(TextControls, aControlThatIsLockedTakesNoMoreKeys) {
    for (const std::string tag : {"input", "textarea", "eselect"}) {
        for (const std::string lock : {"disabled", "readonly"}) {
            show("<" + tag + " id='a'/>");
            tapOn("a");
            type("x");
            script("$('a')." + lock + " = true");
            type("y");
            EXPECT_EQ(script("$('a').value"), "x") << tag << " " << lock;

            // Also as it is entered: by the end of the edit before.
            for (const bool byTap : {true, false}) {
                show("<input id='a' onchange=\"javascript:$('b')." + lock + " = true\"/><" + tag +
                     " id='b'/><input id='c'/>");
                tapOn("a");
                type("x");
                byTap ? tapOn("b") : key("Tab");
                type("y");
                EXPECT_EQ(script("$('b').value + '|' + $('c').value"), byTap ? "|" : "|y")
                    << tag << " " << lock;
            }
        }
    }
}

TEST_F(TextControls, aLinkMayCloseThePageInTheMiddleOfAnEdit) {
    for (const char* control :
         {"<input id='a' ontextchanged='script:close'/>", "<input id='a' onchange='script:close'/>",
          "<textarea id='a' onchange='script:close'/>"}) {
        show(control + std::string("<input id='b'/>"));
        tapOn("a");
        type("x");
        if (page_) tapOn("b");
        wait();
        command(R"({"do":"gc"})");
        type("y");
        EXPECT_FALSE(page_) << control;
    }
}

TEST_F(TextControls, aKeyWhoseLinkRaisesAnAlertEndsTheEdit) {
    show("<input id='a' type='autocompletetext' ontextchanged='res:missing.xhtml'/>");
    tapOn("a");
    type("x");
    EXPECT_FALSE(EditorHost::typeText("y"));
}

TEST_F(TextControls, iconsOpenTheirLinksAndNoEdit) {
    show(
        "<input id='a' name='a' licon='bundle:date_icon.png' liconhref='say(\"left\")' "
        "ricon='bundle:time_icon.png'"
        " riconhref='say(\"right\")'/>");
    for (const int x : {20, -12, -38}) {
        tapOn("a", x);
        type("x");
    }
    EXPECT_EQ(said() + " " + posted(), "left right right a= ");
    tapOn("a", 100);
    type("x");
    EXPECT_EQ(said() + posted(), "a=x ");
}

TEST_F(TextControls, theRoomBesideTheTextOpensTheEditToo) {
    show("<input id='a' style='padding:0 40px 0 40px'/>");
    for (const int x : {20, -20}) {
        tapOn("a", x);
        type("x");
        tapOn("below");
    }
    EXPECT_EQ(script("$('a').value"), "xx");
}

TEST_F(TextControls, aWordForNoColourMakesTheHintBlack) {
    show("<input id='a' prompt='■■■■' style='background-color:#ffffff'/>");
    const auto isBlack = [this] {
        const CGPoint corner = view("a").sysView->convertPointToView({0, 0}, nullptr);
        for (int at = 0; at < 40; ++at)
            if (screenColor({corner.x + 10 + at, corner.y + view("a").rect.height / 2}) == "#000000")
                return true;
        return false;
    };
    EXPECT_FALSE(isBlack());
    script("$('a').promptcolor = 'nocolour'");
    wait();
    EXPECT_TRUE(isBlack());
}

TEST_F(TextControls, iconsOfAFieldThatIsBeingEditedActAfterItsChange) {
    show(
        "<input id='a' name='a' onchange='say(\"counted\")' ricon='bundle:time_icon.png'"
        " riconhref='say(\"sent\")'/>");
    tapOn("a", 100);
    type("7");
    tapOn("a", -12);
    EXPECT_EQ(said(), "counted sent");
}

TEST_F(TextControls, aRefusedValueStopsTheFormAndGetsTheKeyboard) {
    show(
        "<input name='a' value='1'/><textarea id='b' name='b' validate='required' validatemsg='Say "
        "something'/>"
        "<input name='c' validate='email' value='no' validatemsg='No address'/><input type='submit' "
        "value='Send'/>",
        "action='res:page/next.xhtml'");
    script("$('form').submit()");
    wait(500);
    EXPECT_TRUE(isPainted("Say something"));
    EXPECT_FALSE(isPainted("No address"));
    type("one");
    key("Return");
    type("two");
    tap("Send");
    key("Backspace");
    type("@b.c");
    tap("Send");
    wait();
    EXPECT_EQ(script("getParameter('b') + ' ' + getParameter('c')"), "one\ntwo n@b.c");
}

TEST_F(TextControls, aRefusedFieldMayGoAsTheEditOfAnotherEnds) {
    const std::string needed = "<input id='b' name='b' validate='required'/><input name='c'/>";
    const std::pair<std::string, std::string> cases[] = {
        {"<div id='box'>" + needed + "</div>", "$(\"box\").innerHTML = \"gone\""},
        {"<table id='box'><tr><td>" + needed + "</td></tr><tr><td>next</td></tr></table>",
         "while ($(\"box\").deleteRow(0));"}};
    for (const auto& [box, removing] : cases) {
        // What is left is valid, but not the form that is being sent.
        show("<input id='a' name='a' onchange='" + removing +
                 "; $(\"form\").getSubmitData(); say(\"gone\")'/>" + box,
             "action='res:page/next.xhtml'");
        tapOn("a");
        type("x");
        script("$('form').submit()");
        wait();
        EXPECT_EQ(said(), "gone") << box;
        EXPECT_EQ(posted(), "a=x ");
    }
}

TEST_F(TextControls, aCommandThatTakesNoValuesDoesNotCheckTheForm) {
    show("<input name='a' validate='required' validatemsg='Your name'/><a href='script:refresh'>Again</a>");
    tap("Again");
    EXPECT_FALSE(isPainted("Your name"));
}

TEST_F(TextControls, aRefusedControlIsScrolledIntoSight) {
    show("<div style='height:2000px'/><input validate='required' prompt='Your name'/>");
    EXPECT_EQ(posted(), "refused");
    wait();
    type("Ann");
    EXPECT_TRUE(isPainted("Ann"));
}

TEST_F(TextControls, noKeyGoesIntoAFieldThatNobodySees) {
    const std::string field = "<input id='a' validate='required' validatemsg='Your name'/>";
    const struct {
        std::string markup;
        const char* leave;
    } cases[] = {
        {"<page id='one' show='true'>" + field + "</page><page id='two'>Two</page>", "$('two').show()"},
        {"<slidingcontainer id='s'><slidingitem>" + field +
             "</slidingitem><slidingitem>Two</slidingitem></"
             "slidingcontainer>",
         "$('s').selectedIndex = 1"},
        {"<div id='box'>" + field + "</div>", "$('box').style.display = 'none'"},
        {field, "$('a').style.visibility = 'hidden'"},
    };
    for (const auto& each : cases) {
        SCOPED_TRACE(each.leave);
        show(each.markup);
        tapOn("a");
        script(each.leave);
        type("x");
        wait();
        type("y");
        EXPECT_EQ(posted(), "refused") << "while it is edited";
        wait();
        type("z");
        script("$('a').setFocus()");
        type("z");
        EXPECT_EQ(script("$('a').value"), "");
        EXPECT_TRUE(isPainted("Your name"));
        wait(3000);
    }
}

TEST_F(TextControls, aKeyBringsAFieldIntoSightWhereverItIsScrolled) {
    const struct {
        const char* fields;
        CGPoint way;
    } contents[] = {
        {"<input id='a'/><div style='height:2000px'/><input id='b'/>", {0, 900}},
        {"<table style='width:1600px'><tr><td style='width:200px'><input id='a'/></td>"
         "<td style='width:1200px'>x</td><td style='width:200px'><input id='b'/></td></tr></table>",
         {900, 0}}};
    for (const auto& [fields, way] : contents)
        for (std::string markup : {"%", "<page>%</page><page>Two</page>",
                                   "<slidingcontainer><slidingitem><scroll style='height:200px'>%</scroll>"
                                   "</slidingitem><slidingitem>Two</slidingitem></slidingcontainer>"}) {
            SCOPED_TRACE(markup);
            show(markup.replace(markup.find('%'), 1, fields));
            tapOn("a");
            type("12");
            Display::main().wheel(placeOf("a", 30), way);
            wait();
            EXPECT_FALSE(isPainted("12"));
            type("3");
            EXPECT_TRUE(isPainted("123"));
            key("Tab");
            type("4");
            EXPECT_TRUE(isPainted("4"));
        }
}

TEST_F(TextControls, theFirstTabKeyGoesByTheMarkupHoweverAScriptHasMadeTheForm) {
    const std::string fields = "<input id=\"a\"/><table><tr><td><input id=\"b\"/></td></tr></table>";
    const struct {
        std::string markup, script;
    } cases[] = {
        {"<div id='box'/>", "$('box').innerHTML = '" + fields + "'"},
        {"<div id='box' style='display:none'><input id='a'/></div><input id='b'/>",
         "$('box').style.display = 'block'"},
    };
    for (const auto& each : cases)
        for (const std::string way : {"Tab", "Backtab"}) {
            show(each.markup);
            script(each.script);
            wait();
            key(way.c_str());
            type("x");
            EXPECT_EQ(script("$('a').value + '|' + $('b').value"), way == "Tab" ? "x|" : "|x") << each.script;
        }
}

TEST_F(TextControls, chineseLettersAreWholeWhileALineIsEdited) {
    std::vector<int> ink;  // how many dots two fields show, of which one is far higher than its letters
    for (const char* height : {"", "height:80dp"}) {
        show("<input id='a' value='宋完' style='color:#000000;" + std::string(height) + "'/>");
        tapOn("a");
        key("End");
        const CGRect field = view("a").sysView->convertRectToView(view("a").sysView->bounds(), nullptr);
        int dark = 0;
        for (int x = 4; x < 18; ++x)
            for (int y = 4; y < field.size.height - 4; ++y)
                dark += screenColor({field.origin.x + x, field.origin.y + y}) < "#888888";
        ink.push_back(dark);
    }
    EXPECT_NEAR(ink[0], ink[1], 2);
}

// Else a double click marks another word than the one under the mouse.
TEST_F(TextControls, lettersStayWhereTheyAreAsALineIsEdited) {
    show("<br/>");
    UIFont::useTestFont(false);
    const std::string tooLong = std::string(80, ' ') + ".";
    for (const std::string tag :
         {"input", "input type='autocompletetext'", "eselect", "input type='decode' isneededit='true'"})
        for (const std::string& rest : {std::string(), tooLong}) {
            show("<" + tag + " id='a' value='0049 171 555 12 34" + rest + "' style='color:#000000'/>");
            const CGPoint middle = placeOf("a", 0);
            const auto end = [&middle] {
                int last = 0;
                for (int x = 10; x < 250; ++x)
                    for (const int y : {-4, 0, 4})
                        if (screenColor({middle.x + x, middle.y + y}) < "#666666") last = x;
                return last;
            };
            const int atRest = end();
            tapOn("a");
            key("Home");
            EXPECT_GT(atRest, 100) << tag;
            EXPECT_NEAR(end(), atRest, 1) << tag << rest;
        }
    UIFont::useTestFont(true);
}

TEST_F(TextControls, theSunShinesInALineAtRest) {
    show("<input id='a' value='☀️' style='color:#000000'/>");
    const CGPoint middle = placeOf("a", 0);
    int dark = 0;
    for (int x = 5; x < 40; ++x)
        for (int y = -10; y <= 10; ++y) dark += screenColor({middle.x + x, middle.y + y}) < "#666666";
    EXPECT_EQ(dark, 0) << "it is an emoji, not a black letter";
}

TEST_F(TextControls, pastedLinesStandWhereTypedOnesDid) {
    show("<textarea id='a' rows='3'/>");
    const CGPoint corner = view("a").sysView->convertPointToView({0, 0}, nullptr);
    const auto ink = [&] {
        std::string colors;
        for (int at = 0; at < 15 * 60; ++at) colors += screenColor({corner.x + at % 15, corner.y + at / 15});
        return colors;
    };
    tapOn("a");
    for (int line = 0; line < 3; ++line) {
        if (line) key("Return");
        type("中中中");
    }
    const std::string typed = ink();
    for (const char* name : {"SelectAll", "Cut", "Paste"}) key(name);
    EXPECT_EQ(ink(), typed);
}

TEST_F(TextControls, theLinesOfAnAreaEndAtTheSameWordsOnceItIsEdited) {
    for (int width = 150; width < 300; width += 10) {
        const std::string area =
            " style='width:" + std::to_string(width) +
            "px' value='Tuesday: AV, Moss on all of the east wall, ill. 屋顶有两片瓦松动。'/>";
        show("<textarea id='a'" + area + "<textarea readonly='true'" + area);
        const std::string lines = paintedTexts();
        const size_t start = lines.find("Tuesday");
        tapOn("a");
        key("Home");
        for (int line = 0; line < 9; ++line) key("Up");
        key("End");
        type("|");
        const std::string first = script("$('a').value.split('|')[0]");
        EXPECT_EQ(lines.substr(start, first.size() + 4), first + "  | ") << width;
        EXPECT_NE(lines.find(first + "  | ", start + 1), std::string::npos) << "of one that is only read";
    }
}

TEST_F(TextControls, anAreaShowsWhatFollowsManyBlanks) {
    for (const char* way : {"", "readonly='true'"}) {
        show("<textarea id='a' rows='9' " + std::string(way) + "/>");
        script("$('a').value = ('A' + ' '.repeat(3000) + '\\n').repeat(3) + 'end'");
        EXPECT_TRUE(isPainted("end")) << way;
    }
}

TEST_F(TextControls, areasShareOneEditorAndTheLastOneWithFocusStarts) {
    show(
        "<textarea id='a' name='a' rows='2' focus='true' onchange='say(\"a\")'/>"
        "<textarea id='b' name='b' rows='2' focus='true' onchange='say(\"b\")'/><input focus='true' "
        "readonly='true'/>");
    type("second");
    script("$('a').value = 'set'; $('a').setFocus()");
    key("End");
    type(" on");
    tapOn("below");
    EXPECT_EQ(said() + " " + posted(), "b a a=set on b=second ");
}

TEST_F(TextControls, aPageThatIsNotShownTakesTheFocusFromNobody) {
    show(
        "<page show='true'><input type='text' id='a' focus='true'/></page>"
        "<page><input type='text' focus='true'/></page>");
    type("x");
    EXPECT_EQ(script("$('a').value"), "x");
}

TEST_F(TextControls, aPageAmongOtherThingsIsABlockWhoseFieldsTakeKeys) {
    show("<div>Above</div><page><input id='a'/></page>");
    tapOn("a");
    type("x");
    EXPECT_EQ(script("$('a').value"), "x");
}

TEST_F(TextControls, aTallAreaStaysBetweenHeaderAndKeyboard) {
    show("<textarea id='a' name='a' style='height:380px'/><div id='count'/>", "",
         "<header id='top'><div style='height:44px'>Top</div></header>");
    feed("keyboard", "216");
    const auto onScreen = [this](const char* id = "a") {
        return view(id).sysView->convertRectToView(view(id).sysView->bounds(), nullptr);
    };
    const CGRect atRest = onScreen();
    tapOn("a");
    EXPECT_GE(onScreen().origin.y, onScreen("top").bottom());
    EXPECT_TRUE(isPainted("Top"));
    EXPECT_LE(onScreen().bottom(), 480 - 216);
    const CGRect whileTyping = onScreen();
    script("$('count').innerHTML = '5 letters'");
    EXPECT_EQ(onScreen(), whileTyping);
    script("$('count').innerHTML = ''");
    script("$('a').blur()");
    EXPECT_EQ(onScreen(), atRest);
    feed("keyboard", "0");
}

TEST_F(TextControls, anAreaKeepsTheEmptyLinesThatAreTyped) {
    show("<textarea id='a' rows='4'/>");
    tapOn("a");
    for (const char* typed : {"", "Dear Ann,", "", "thank you"}) {
        type(typed);
        key("Return");
    }
    const auto value = [this] { return script("$('a').value.split('\\n').join('|')"); };
    EXPECT_EQ(value(), "|Dear Ann,||thank you|");
    for (const char* name : {"Backspace", "Up", "Backspace"}) key(name);
    EXPECT_EQ(value(), "|Dear Ann,|thank you");
    for (const char* name : {"Down", "End", "Return", "Up"}) key(name);
    type("I ");
    EXPECT_EQ(value(), "|Dear Ann,|I thank you|") << "the caret went up from the start of a line";
}

TEST_F(TextControls, aFieldThatTheScreensEdgeCutsIsScrolledIntoSight) {
    for (const char* field : {"input", "textarea rows='4'", "textarea rows='10'"}) {
        show("<div id='top' style='height:430px'/><" + std::string(field) +
             " id='a'/><div style='height:500px'/>");
        const auto onScreen = [this] {
            return view("a").sysView->convertRectToView(view("a").sysView->bounds(), nullptr);
        };
        command(R"({"do":"tap","x":100,"y":472})");
        wait();
        EXPECT_LE(onScreen().bottom(), 480) << field;
        EXPECT_EQ(view("a").getPage()->nativeView->frame().origin.y, 0)
            << "nor is there anything white below it";
    }
    show("<div style='height:380px'/><input id='a'/><div style='height:500px'/>", "",
         "<fixset><fix style='left:0;bottom:0;width:320;height:50'>bar</fix></fixset>");
    command(R"({"do":"tap","x":100,"y":426})");
    wait();
    const View& field = view("a");
    EXPECT_LE(field.sysView->convertRectToView(field.sysView->bounds(), nullptr).bottom(), 430);
}

TEST_F(TextControls, anESelectIsTypedIntoAllOverBesideItsButton) {
    show("<eselect id='a' style='height:60dp'><option value='1'>One</option></eselect>");
    const CGRect field = view("a").sysView->convertRectToView(view("a").sysView->bounds(), nullptr);
    for (const int y : {3, 30, 57}) {
        tapAt(int(field.origin.x) + 40, int(field.origin.y) + y);
        type("x");
        tapOn("below");
    }
    EXPECT_EQ(script("$('a').value"), "xxx");
}

TEST_F(TextControls, anAreaHigherThanTheScreenLeavesThePageInSight) {
    show("<font>Above</font><textarea id='a' name='a' style='height:1200px'/>");
    script("$('a').setFocus()");
    type("typed");
    expectAnswers({{"$('a').value", "typed"}});
    EXPECT_TRUE(isPainted("Above"));
}

TEST_F(TextControls, scriptsReadAndWriteThem) {
    show(
        "<input id='t' value='abcdef' maxlength='3'/><input id='p' type='password' value='中文' "
        "maxlength='12px'/>"
        "<textarea id='a' rows='0'/>");
    EXPECT_TRUE(isPainted("••"));
    expectAnswers(
        {{"t = $('t'); t.value + t.defaultValue", "abcabcdef"},
         {"$('form').reset(); t.value", "abcdef"},
         {"t.maxlength = 'x'; t.maxlength + t.value", "-65565abcdef"},
         {"t.maxlength = 2; typeof t.maxlength + t.value", "stringab"},
         {"t.size = '12px'; t.size = 7; t.size = 'big'; t.size", "7"},
         {"t.inputlimit = 'DIGIT'; s = t.inputlimit; t.inputlimit = 'x'; s + t.inputlimit", "digit"},
         {"s = t.siptype; t.siptype = 'NUM'; s + t.siptype", "默认键盘！数字键盘！"},
         {"t.promptcolor = '#ff0000'; t.promptcolor = 'transparent'; t.promptcolor", "#ff0000"},
         {"t.disabled = 0; t.id = 'x'; t.onchange = 'f()'; [t.disabled, t.id, t.onchange, $('t').onchange] + "
          "''",
          "true,t,f(),"},
         {"$('p').objName + $('p').maxlength", "password10000"},
         {"a = $('a'); a.name + a.rows + a.cols + a.form", "null520null"}});
    const int fiveRows = view("a").rect.height;
    script("a.rows = 3");
    EXPECT_EQ(view("a").rect.height, fiveRows - 2 * 20);
}

TEST_F(TextControls, aScriptGetsTheValuesOfItsFormAsTexts) {
    show("<input id='a' name='say\"'/><eselect value='nameless'/>");
    expectAnswers(
        {{R"js($('a').value = 'c:\\new\n"+say(1)+"'; field = $('form').getSubmitData()[0]; field.value)js",
          "c:\\new\n&quot;+say(1)+&quot;"},
         {"field.name + field.type + log.length + $('form').getSubmitData().length", "say\"001"},
         {"$('form').mine = 1; $('form').isHideProcess = true; $('form').mine + '' + $('form').isHideProcess",
          "1true"}});
}
