// Lists: items from scripts, rows on the screen, and pulling at the ends.
#include "html/HtmlPage.h"
#include "html/view/core/ViewTree.h"
#include "html/view/lists/ListView.h"
#include "os/utils/Paths.h"
#include "platform/graphics/UIColor.h"
#include "platform/graphics/UIImage.h"
#include "platform/net/ImageLoader.h"
#include "platform/views/Display.h"
#include "server/StandInServer.h"
#include "support/PageOnScreen.h"

namespace {

const std::string Template =
    "<item data-role='listitem' style='padding:10px' href='javascript:log.push(data().getSelectedId())'>"
    "<font id='t'>-</font></item>";
const std::string Strips =
    "<div data-role='listtopdrag' style='height:40px'>pull</div>"
    "<div data-role='listtoprelease' style='height:40px'>release</div>"
    "<div data-role='listtoprefresh' style='height:40px'>busy</div>"
    "<div data-role='listbottomrefresh' style='height:40px'>more</div>";

class List : public PageOnScreen {
  protected:
    /// Items are "r0", "r1" ..., 40 high in the usual template.
    void showList(const std::string& inside, int items, const std::string& attributes = "") {
        show("<form id='f'><list id='l' " + attributes + ">" + inside + "</list></form><div id='other'/>",
             "function data() { return $('l').getDataProvider(); }"
             "function item(n, text) { return {listitem: {listid: 'i' + n}, t: {text: text || 'r' + n}}; }"
             "function add(count) { var all = [], n = data().getCount();"
             "  while (count--) all.push(item(n++));"
             "  data().appendItemObjs(all); data().refreshData(); }");
        script("add(" + std::to_string(items) + ")");
    }
    void showPullable(int items) {
        showList(
            Template + Strips, items,
            "onscrolltop=\"javascript:log.push('top')\" onscrollbottom=\"javascript:log.push('bottom')\"");
    }
    void letGo(int y) {
        touch("up", 100, y);
        wait(2000);
    }
    void tapText(const std::string& text) {
        const auto& shown = screenTexts();
        const auto found = std::ranges::find(shown, text, &PaintedText::text);
        ASSERT_NE(found, shown.end()) << painted();
        const CGRect& at = found->frame;
        tapAt(int(at.origin.x + at.size.width / 2), int(at.origin.y + at.size.height / 2) - Top);
    }
    void wheel(int way) {
        Display::main().wheel({100, 200}, {0, CGFloat(way)});
        wait();
    }
};

TEST_F(List, TheProviderAddsFindsChangesAndRefuses) {
    showList("<div data-role='listheader'>head</div>" + Template, 3);
    script(
        "var d = data(); function ids() { var all = [];"
        "for (var i = 0; i != d.getCount(); i++) all.push(d.getValue(i, 'listitem', 'listid')); return all; "
        "}");
    expectValues({
        {"[d.addItemObj(item(3), 99), d.addItems(JSON.stringify([item(9)]), 99), ids()]",
         "true,false,i0,i1,i2,i3"},
        {"[d.addItems(JSON.stringify([item(4), item(5)]), 1), ids()]", "true,i0,i4,i5,i1,i2,i3"},
        {"['', '{}', '[1]', '5', '{\"a\":'].map(function (text) { return d.appendItem(text); })",
         "false,false,false,false,false"},
        {"['[]', '[{\"a\":1},{}]', '[{\"a\":1},2]', '[{\"a\":1}],\"b\":1'].map(function (t) { return "
         "d.appendItems(t); })",
         "false,false,false,false"},
        {"[d.appendItemObjs([]), d.appendItemObj(null), d.getCount()]", "false,false,6"},
        {"[d.removeItemById('i4'), d.removeItemById('i4'), d.removeItem(5), d.removeItem(1), ids()]",
         "true,false,false,true,i0,i1,i2,i3"},
        {"d.setValue(0, 'listitem', 'listid', 'a\"b'); d.setValue(0, 'listitem', 'name', 'x');"
         "[d.getItemById('a\"b').id, d.getValue(0, 'listitem', 'name'), d.getValue(9, 't', 'id'), "
         "d.getItemById('')]",
         "a\"b,,,"},
        {"$('l').clickIndex = '2'; [d.getSelectedIndex(), d.getSelectedId(), d.getSelectedItem().objName]",
         "1,i1,item"},
        {"d.appendItemObj({checkid: {checked: true}}); d.getSelectedIndex()", "4"},
        {"json2str({n: 5, list: [true], none: undefined})", R"({"n":"5","list":{"0":true}})"},
        {"json2str = JsonArrayToString = function () { return 'own' }; [d.appendItemObjs([{t: {text: void "
         "0}}, item(7), {}]), "
         "d.getCount(), json2str() + JsonArrayToString()]",
         "true,8,ownown"},
    });
    EXPECT_EQ(painted(), "head r0 r1 r2");
    script("d.refreshData()");
    EXPECT_EQ(painted(), "head r0 r1 r2 r3 - - r7 -");
}

TEST_F(List, AnotherPriceLeavesWhatTheUserHasEntered) {
    showList(
        "<div data-role='listitem'><input type='Checkbox ' id='box' name='b' value='1'/><input id='note' "
        "value='-'/><input type='password' id='pin'/><font id='t'>-</font></div>",
        0);
    script(
        "data().appendItemObj({listitem: {listid: 'i'}, t: {text: '5'}, note: {value: 'a'}, box: {checked: "
        "'false'}}); data().refreshData()");
    script(
        "document.getElementById('box').checked = true; document.getElementById('note').value = 'mine'; "
        "$('pin').value = '12'");
    const struct {
        const char *change, *state;
    } steps[] = {
        {"data().setValue(0, 't', 'text', '6')", "true,mine"},
        {"data().setValue(0, 't', 'text', '7'); data().setValue(0, 't', 'text', '8')", "true,mine"},
        {"data().setValue(0, 'note', 'value', 'new')", "true,new"},
        {"data().setValue(0, 't', 'text', '9'); data().setValue(0, 'box', 'checked', 'false')", "false,new"},
    };
    for (const auto& each : steps) {
        script(std::string(each.change) + "; data().refreshData()");
        wait();
        EXPECT_EQ(script("[document.getElementById('box').checked, document.getElementById('note').value]"),
                  each.state)
            << each.change;
    }
    EXPECT_EQ(script("$('pin').value"), "12");

    script("data().setValue(0, 't', 'text', '10')");
    tapAt(15, 20);
    for (const char* refresh : {"", "data().refreshData();"})
        EXPECT_EQ(script(refresh + std::string("data().getItemById('i').checked")), "true")
            << "ticked before the new price was shown";

    script(
        "var all = []; for (var n = 0; n != 30; n++) all.push({note: {value: 'old'}});"
        "data().appendItemObjs(all); data().refreshData(); data().setValue(30, 'note', 'value', 'given')");
    for (int i = 0; i != 20; ++i) wheel(400);
    script("data().refreshData()");
    wait();
    EXPECT_NE(painted().find("given"), std::string::npos) << "its row was built in between";
}

TEST_F(List, FieldsWithAnIdOfTheirOwnTakeNewValuesToo) {
    showList(
        "<div data-role='listitem'><input id='note' name='n'/><input type='checkbox' id='box' name='b' "
        "value='1'/><input type='radio' id='yes' name='r' value='yes'/></div>",
        0);
    script(
        "data().appendItemObj({box: {id: 'box1', checked: 'false'}, note: {id: 'note1', value: '0'}, "
        "yes: {id: 'yes1', checked: 'false'}}); data().refreshData()");
    script("$('box1').checked = true; $('note1').value = '7'");
    script(
        "data().setValue(0, 'box', 'checked', 'false'); data().setValue(0, 'note', 'value', '0'); "
        "data().setValue(0, 'yes', 'checked', 'true'); data().refreshData()");
    EXPECT_EQ(script("[$('box1').checked, $('note1').value, $('yes1').checked]"), "false,0,true");

    // An author's mistake beside them changes nothing.
    script(
        "data().clear(); data().appendItemObj({note: {type: 'number'}, box: {id: 'box2', checked: 'false'}, "
        "yes: {id: 'yes2', checked: 'false'}}); data().refreshData()");
    script("$('box2').checked = true; data().setValue(0, 'box', 'checked', 'false')");
    script("data().setValue(0, 'yes', 'checked', 'true'); data().refreshData()");
    EXPECT_EQ(script("[$('box2').checked, $('yes2').checked]"), "false,true");

    // Nor one that is made of a field in which something stands.
    script("data().clear(); data().appendItemObj({note: {id: 'note3', type: 'text'}}); data().refreshData()");
    script("$('note3').value = '7'; data().setValue(0, 'note', 'type', 'number'); data().refreshData()");
    wait();
    EXPECT_EQ(script("data().getCount()"), "1");
}

TEST_F(List, AMarkInARowStaysWhereTheUserHasPutIt) {
    const std::string change = "data().setValue(0, 't', 'text', '6'); ", refresh = "data().refreshData(); ",
                      read = "marks(); ", note = "data().setValue(0, 'note', 'value', '10'); ";
    const struct {
        std::string link, changed, later, marks;
    } cases[] = {
        {"onclick", change + read + refresh, "", "010"},
        {"onclick", change + refresh + read, "", "010"},
        {"onclick", change + note + refresh, "", "010"},
        {"onchange", change + refresh + read, "", "010"},
        {"onclick", "", "data().setValue(0, 'here', 'checked', 'true')", "100"},
        {"onclick", change, "data().setValue(0, 'here', 'checked', 'true')", "100"},
        {"onclick", "",
         "['here', 'late', 'ill'].forEach(function (id) { data().setValue(0, id, 'checked', String(id == "
         "'here')); })",
         "100"},
        {"onclick", "", "data().setValue(0, 'ill', 'checked', 'false')", "010"},
        {"onclick", "", "data().setValue(0, 'late', 'checked', 'false')", "000"},
    };
    for (const auto& each : cases) {
        SCOPED_TRACE(each.link + " " + each.changed + each.later);
        const auto button = [&](const std::string& id) {
            return "<input type='radio' style='width:40px;height:40px' id='" + id + "' " + each.link +
                   "='javascript:changed()'/>";
        };
        showList("<div data-role='listitem'>" + button("here") + button("late") + button("ill") +
                     "<input type='text' id='note'/><font id='t'>-</font></div>",
                 0);
        script(
            "function marks() { return ['here', 'late', 'ill'].map(function (id) {"
            "  return data().getValue(0, id, 'checked') == 1 ? 1 : 0; }).join(''); }"
            "function changed() { " +
            each.changed +
            "}"
            "data().appendItemObj({t: {text: '5'}, note: {value: '0'}, here: {name: 's', checked: 'true'},"
            "  late: {name: 's', checked: 'false'}, ill: {name: 's', checked: 'false'}});"
            "data().refreshData()");
        wait();
        tapAt(60, 20);
        script(each.later);
        EXPECT_EQ(script("marks()"), each.marks);
        script(refresh);
        wait();
        EXPECT_EQ(script("marks()"), each.marks);

        // A timer may do the same while a finger is down.
        script("data().setValue(0, 'here', 'checked', 'true'); data().refreshData()");
        touch("down", 100, 20);
        script(change + read + refresh + read);
        wait();
        touch("up", 100, 20);
        script(refresh);
        wait();
        EXPECT_EQ(script("marks()"), "001");
    }
}

TEST_F(List, OfAllItsRowsTheOneThatWasTickedLastIsTheChosenOne) {
    showList(
        "<div data-role='listitem' style='height:40px'><input type='radio' name='one' id='box' "
        "style='width:40px;height:40px'/><font id='t'>-</font></div>",
        0);
    script(
        "function chosen() { var all = []; for (var i = 0; i != data().getCount(); ++i)"
        "  if (data().getValue(i, 'box', 'checked') == 1) all.push(i); return all; }"
        "function change() { for (var i = 0; i != data().getCount(); ++i) data().setValue(i, 't', 'text', "
        "'n' + "
        "i); data().refreshData(); }"
        "function fill(given) { data().clear(); for (var i = 0; i != 60; ++i)"
        "  data().appendItemObj({listitem: {listid: 'i' + i}, t: {text: 'r' + i}, box: {checked: String(i == "
        "given)}});"
        "  data().refreshData(); }");
    const auto scroll = [this](int way) {
        for (int i = 0; i != 10; ++i) wheel(way);
    };
    for (const char* given : {"0", "50"}) {
        SCOPED_TRACE(given);
        script(std::string("fill(") + given + ")");
        scroll(-400);
        tapAt(20, 60);
        script("change()");
        wait();
        scroll(400);
        EXPECT_EQ(script("chosen()"), "1") << "whatever is built later";
        script("change()");
        wait();
        tapAt(20, 440);
        const std::string last = script("chosen()");
        EXPECT_GT(std::atoi(last.c_str()), 50);
        scroll(-400);
        EXPECT_EQ(script("chosen()"), last);
        script("data().setValue(30, 'box', 'checked', 'true')");
        EXPECT_EQ(script("chosen()"), "30");
        script("data().refreshData()");
        wait();
        EXPECT_EQ(script("chosen()"), "30");
        script("data().appendItemObj({box: {checked: 'true'}}); data().refreshData()");
        scroll(400);
        EXPECT_EQ(script("chosen()"), "60");
    }
}

TEST_F(List, ATapIsToldToAllItsLinksAlsoWhenOneOfThemShowsTheRowsAnew) {
    const auto button = [](const std::string& id) {
        return "<input type='radio' style='width:40px;height:40px' id='" + id +
               "' onchange=\"javascript:put('" + id + "')\" onclick=\"javascript:put('" + id + "!')\"/>";
    };
    showList("<div data-role='listitem'>" + button("here") + button("late") +
                 "<font id='t'>-</font><font id='sum'>-</font></div>",
             0);
    script(
        "function put(what) { log.push(what); data().setValue(data().getSelectedIndex(), 't', 'text', what);"
        "  data().refreshData(); $('sum').innerHTML = what; $('l').style.backgroundColor = '#fefefe' }"
        "for (const s of ['s', 'r']) data().appendItemObj("
        "  {t: {text: '-'}, here: {name: s, checked: 'true'}, late: {name: s}});"
        "data().refreshData()");
    wait();
    tapAt(60, 20);
    wait();
    EXPECT_EQ(script("log"), "here,late,late!");
    EXPECT_EQ(painted(), "late! late! - -");
    EXPECT_EQ(
        script("[data().getValue(0, 'here', 'checked') == 1, data().getValue(0, 'late', 'checked') == 1]"),
        "false,true");
}

TEST_F(List, AScriptTicksAButtonInEveryRowOfALongList) {
    showList(
        "<div data-role='listitem'><input type='radio' id='here'/><input type='radio' id='late'/>"
        "<input type='checkbox' id='paid'/></div>",
        0);
    const std::string count =
        "['here', 'late', 'paid'].map(function (id) { var ticked = 0;"
        "  for (var i = 0; i != 300; ++i) if (data().getValue(i, id, 'checked') == 1) ++ticked;"
        "  return ticked; })";
    script(
        "var all = []; for (var i = 0; i != 300; ++i) all.push({here: {name: 's' + i, checked: 'false'},"
        "  late: {name: 's' + i, checked: 'true'}, paid: {checked: 'false'}});"
        "function tick(id, text) { for (var i = 0; i != 300; ++i) data().setValue(i, id, 'checked', text); }"
        "data().appendItemObjs(all); data().refreshData(); tick('here', 'true')");
    EXPECT_EQ(script(count), "300,0,0");
    script("data().refreshData(); tick('paid', 'true'); tick('late', 'false'); tick('here', 'false')");
    EXPECT_EQ(script(count), "0,0,300");
    script("tick('late', 'true'); data().refreshData()");
    EXPECT_EQ(script(count), "0,300,300");
}

TEST_F(List, ARowThatIsReadAndChangedBeforeItIsShownKeepsItsRadioButton) {
    showList("<div data-role='listitem'><font id='t'>-</font><input type='radio' id='here'/></div>", 0);
    const std::string read = "data().getValue(1, 't', 'text'); ";
    script(
        "for (var i = 0; i != 3; ++i) data().appendItemObj({t: {text: i}, here: {name: 's' + i, checked: "
        "'true'}}); " +
        read + "data().setValue(1, 't', 'text', 'new'); " + read + "data().refreshData()");
    EXPECT_EQ(script("[0, 1, 2].map(function (i) { return data().getValue(i, 'here', 'checked') == 1 })"),
              "true,true,true");
}

TEST_F(List, ATickThatHasLeftTheScreenIsKeptAndResetToo) {
    showList(
        "<div data-role='listitem' style='height:40px'><input type='checkbox' id='box' name='b'/><font "
        "id='t'>-</font></div>",
        60);
    auto* list = dynamic_cast<ListView*>(activePage()->getElementById(newString("l")).get());
    const auto ticked = [] { return activePage()->getPostParams(newString("f"))->size(); };
    const std::string newPrice = "data().setValue(2, 't', 'text', 'new'); ";
    for (const std::string refresh : {"data().refreshData()", ""}) {
        SCOPED_TRACE(refresh);
        list->setDefaultValue();
        const std::optional<KeptValue> without = list->getCacheValue();
        script("data().getItemById('i2').checked = true");
        for (int i = 0; !refresh.empty() && i != 10; ++i) wheel(400);
        script(newPrice + refresh);
        wait();
        const std::optional<KeptValue> with = list->getCacheValue();
        script(newPrice + refresh);
        list->setDefaultValue();
        EXPECT_EQ(ticked(), 0);
        list->setCacheValue(*with);
        EXPECT_EQ(ticked(), 1);
        script(newPrice + refresh + "; data().getItemById('i55').checked = true");
        list->setCacheValue(*without);
        EXPECT_EQ(ticked(), 0);
    }
}

TEST_F(List, ADraftKeepsWhatIsTypedIntoTheRows) {
    showList("<div data-role='listitem'><input id='note' style='height:40px'/></div>", 0);
    auto* list = dynamic_cast<ListView*>(activePage()->getElementById(newString("l")).get());
    const auto fill = [this](const std::string& given) {
        script(
            "data().clear(); for (var n = 0; n != 60; n++) data().appendItemObj({"
            "  listitem: n % 2 ? {listid: n} : {name: n}, note: {value: n == 3 ? '" +
            given + "' : ''}}); data().refreshData()");
        wait();
    };
    const auto notes = [this] {
        return script("[1, 2, 3, 57].map(n => data().getValue(n, 'note', 'value'))");
    };
    fill("old");
    for (const int row : {1, 2}) {
        tapAt(20, row * 40 + 20);
        Display::main().typeText(row == 1 ? "a" : "b");
        wheel(-400);  // the row that is typed into has gone to the top
    }
    const std::optional<KeptValue> kept = list->getCacheValue();
    ASSERT_TRUE(kept);
    fill("new");
    EXPECT_EQ(notes(), ",,new,");
    list->setCacheValue(*kept);
    EXPECT_EQ(notes(), "a,b,new,") << "what nobody has changed is the item's";

    script("data().clear(); data().refreshData()");
    list->setCacheValue(*kept);
    list->setCacheValue(*list->getCacheValue());
    fill("new");
    EXPECT_EQ(notes(), "a,b,new,") << "also in items that come later";

    script("data().setValue(57, 'note', 'value', 'written'); data().refreshData()");
    const std::optional<KeptValue> later = list->getCacheValue();
    fill("new");
    list->setCacheValue(*later);
    EXPECT_EQ(notes(), "a,b,new,") << "what a script has written is the page's, which may say something else";
}

TEST_F(List, ADraftBringsEachRowItsOwnAlsoWhenItemsAreAlike) {
    showList(
        "<div data-role='listitem'><input type='checkbox' id='box'/><input id='a'/><input id='b'/><input "
        "type='file' id='file'/></div>",
        0);
    auto* list = dynamic_cast<ListView*>(activePage()->getElementById(newString("l")).get());
    const auto fill = [this] {
        script(
            "data().clear(); for (var n = 0; n != 60; n++) data().appendItemObj({a: {value: ''}, b: {value: "
            "''}}); data().refreshData()");
        wait();
    };
    const auto rows = [this] {
        return script(
            "[0, 1, 2, 57].map(n => (data().getValue(n, 'box', 'checked') == 1 ? 'x' : '') +"
            "data().getValue(n, 'a', 'value') + data().getValue(n, 'b', 'value'))");
    };
    const auto enter = [&](int row, const char* id, const KeptValue& value) {
        std::vector<View*> fields = activePage()->viewsById.views(newString(id));
        std::erase_if(fields, [&](View* each) { return list->isTemplate(*viewAbove<ListRow>(*each)); });
        dynamic_cast<Field&>(*(row < 3 ? fields.at(row) : fields.back())).setCacheValue(value);
    };
    fill();
    enter(0, "a", {"A"});
    enter(1, "file", {.files = {"/gone"}});
    enter(2, "file", {.files = {Utils::rootPath() + "/apps/demo@kest/page/index.xhtml"}});
    enter(2, "a", {"scanned\x1E"});
    enter(2, "b", {"5"});
    enter(2, "box", {"true"});
    EXPECT_EQ(script("savePageData('one')"), "true");
    enter(1, "b", {"for another draft"});
    for (const bool comeLater : {false, true}) {
        if (comeLater) script("data().clear(); data().refreshData()");
        EXPECT_EQ(script("loadPageData('one')"), "true");
        if (comeLater) fill();
        EXPECT_EQ(list->getCacheValue()->files.size(), 1);
        EXPECT_EQ(rows(),
                  "A,,xscanned\x1E"
                  "5,")
            << comeLater;
    }

    fill();
    rows();  // builds them
    enter(57, "a", {"Z"});
    script("savePageData('two')");
    fill();
    script(
        "loadPageData('two'); data().setValue(57, 'b', 'value', 'given'); data().setValue(57, 'a', 'value', "
        "'later')");
    EXPECT_EQ(rows(), ",,,latergiven");
}

TEST_F(List, ADraftTellsRowsWithOneIdApart) {
    showList("<div data-role='listitem'><input id='n'/><font id='t'/></div>", 0);
    const auto fill = [this] {
        script(
            "data().clear(); [40, 10].forEach(function (n, i) {"
            "  data().appendItemObj({listitem: {listid: '4711'}, n: {value: n}, t: {text: ''}});"
            "  data().setValue(i, 't', 'text', 'nails'); }); data().refreshData()");
        wait();
    };
    fill();
    dynamic_cast<Field&>(*activePage()->viewsById.views(newString("n")).back()).setCacheValue({"8"});
    script("savePageData('slip')");
    for (const bool comeLater : {false, true}) {
        comeLater ? void(script("data().clear(); data().refreshData()")) : fill();
        script("loadPageData('slip')");
        if (comeLater) fill();
        EXPECT_EQ(script("[0, 1].map(n => data().getValue(n, 'n', 'value'))"), "40,8") << comeLater;
    }
}

TEST_F(List, ADraftAlsoFindsRowsThatAScriptFillsBitByBit) {
    showList("<div data-role='listitem'><font id='t'>-</font><input id='note'/></div>", 0);
    auto* list = dynamic_cast<ListView*>(activePage()->getElementById(newString("l")).get());
    const auto fill = [this] {
        script(
            "data().clear(); ['tea', 'milk'].forEach(function (name, n) {"
            "  data().appendItemObj({t: {text: ''}, note: {value: ''}}); data().setValue(n, 't', 'text', "
            "name);"
            "}); data().refreshData()");
        wait();
    };
    fill();
    dynamic_cast<Field&>(*activePage()->viewsById.views(newString("note")).back()).setCacheValue({"2 l"});
    const std::optional<KeptValue> kept = list->getCacheValue();
    script("data().clear(); data().refreshData()");
    list->setCacheValue(*kept);
    fill();
    EXPECT_EQ(script("[0, 1].map(n => data().getValue(n, 'note', 'value'))"), ",2 l");
}

TEST_F(List, ADraftLeavesNothingOfAnotherRecordInTheRows) {
    showList(
        "<div data-role='listitem'><input id='dose'/><input type='radio' id='yes' name='q' value='1' "
        "onchange=\"javascript:log.push('yes')\"/></div>",
        0);
    script(
        "function fill(ids) { data().clear(); ids.forEach(id => data().appendItemObj({listitem: {listid: id},"
        "  dose: {value: ''}, yes: {name: 'q' + id}})); data().refreshData() }"
        "function last() { var n = data().getCount() - 1;"
        "  return data().getValue(n, 'dose', 'value') + (data().getValue(n, 'yes', 'checked') == 1 ? ' yes' "
        ": '') }");
    const auto answerLast = [this] {
        script("last()");
        const auto field = [](const char* id) {
            return dynamic_cast<Field*>(activePage()->viewsById.views(newString(id)).back());
        };
        field("dose")->setCacheValue({"5"});
        field("yes")->setCacheValue({"true"});
    };
    const std::string empty = script("fill(['tea']); last()");
    answerLast();
    script("savePageData('ben'); fill(['tea', 'milk'])");
    answerLast();
    EXPECT_NE(script("last()"), empty);
    script("savePageData('ann'); loadPageData('ben')");
    EXPECT_EQ(script("last()"), empty) << "a row that Ben's draft doesn't know";

    script("fill(['loading']); loadPageData('ann'); fill(['tea', 'milk'])");
    EXPECT_NE(script("last()"), empty) << "the rows of the answer";
    script("loadPageData('ann'); fill(['milk']); loadPageData('new')");
    EXPECT_EQ(script("last()"), empty) << "what has waited for a row of Ann's";
    EXPECT_EQ(script("log.join()"), "");
}

TEST_F(List, ADraftGivesNoFieldOfANewVersionWhatAnotherOneHeld) {
    const std::string box = "<input type='checkbox' id='f' value='1'/>",
                      unnamed = "<input type='checkbox' value='1'/>",
                      other = "<input type='checkbox' id='other' value='1'/>", text = "<input id='f'/>",
                      slider = "<slider id='f' minvalue='0' maxvalue='9' value='2'/>", lastRelease;
    const struct {
        std::string before, entry, after, found;
    } cases[] = {{box, "true", other + box, "false true "},
                 {box, "true", unnamed + box, "false true "},
                 {box, "true", other, "false "},
                 {unnamed, "true", other + unnamed, "false true "},
                 {box, "true", "<switch id='f'/>", "true "},
                 {box, "true", text, " "},
                 {box, "false", "<object type='date' id='f'/>", " "},
                 {text, "x", "<textarea id='f'/>", "x "},
                 {text, "x", slider, "2 "},
                 {lastRelease, "true", box, "true "},
                 {lastRelease, "true", other + box, "false true "},
                 {lastRelease, "true", text, " "},
                 {lastRelease, "x", text, "x "}};
    for (const std::string id : {"", "listitem: {listid: 'a'}, "})
        for (const auto& [before, entry, after, found] : cases) {
            if (id.empty() && before == lastRelease) continue;
            SCOPED_TRACE(id + before + " and " + after);
            ListView* list = nullptr;
            const auto showRow = [&](const std::string& fields) {
                showList("<div data-role='listitem'><font id='t'/>" + fields + "</div>", 0);
                script("data().appendItemObj({" + id + "t: {text: 'Tea'}}); data().refreshData()");
                wait();
                list = dynamic_cast<ListView*>(activePage()->getElementById(newString("l")).get());
                return viewsBelow<Field>(*list->rowsInOrder().front());
            };
            KeptValue kept{.text = R"({"a":[["f",")" + entry + R"(","0"]]})", .details = {"a", entry}};
            if (before != lastRelease) {
                showRow(before).front()->setCacheValue({entry});
                kept = *list->getCacheValue();
            }
            const std::vector<Field*> fields = showRow(after);
            list->setCacheValue(kept);
            std::string values;
            for (Field* each : fields) values += each->getCacheValue()->text + " ";
            EXPECT_EQ(values, found);
        }
}

TEST_F(List, ADraftKeepsChoicesWithoutAValueInTheirRows) {
    showList(
        "<div data-role='listitem'><font id='t'>-</font><select "
        "id='s'><option>one</option><option>two</option>"
        "</select></div>",
        0);
    auto* list = dynamic_cast<ListView*>(activePage()->getElementById(newString("l")).get());
    const auto fill = [this] {
        script(
            "data().clear(); for (var n = 0; n != 3; n++) { data().appendItemObj({t: {text: 'x'}}); "
            "data().setValue(n, 't', 'text', 'x') } data().refreshData()");
        wait();
    };
    fill();
    dynamic_cast<Field&>(*activePage()->viewsById.views(newString("s")).back())
        .setCacheValue({.text = "", .details = {"two"}});
    const std::optional<KeptValue> kept = list->getCacheValue();
    script("data().clear(); data().refreshData()");
    list->setCacheValue(*kept);
    fill();
    EXPECT_EQ(painted(), "x one x one x two");
}

TEST_F(List, ScriptsFindWhatIsInTheRowsThatTheyHaveAskedFor) {
    showList("<div data-role='listitem' style='height:10px'><input type='checkbox' name='b'/></div>", 100);
    const std::string count = "document.getElementsByName('b').length";
    script("$('l').clickIndex = '97'");
    for (const std::string row :
         {"getItemById('i98')", "getValue(99, 'listitem', 'listid')", "getSelectedItem()"})
        EXPECT_EQ(script("-" + count + " + (data()." + row + ", " + count + ")"), "1") << row;
}

TEST_F(List, TextsStayTexts) {
    showList("<item data-role='listitem'><slidingitem></slidingitem><font id='t' class='a>b'/></item>", 0);
    script(
        R"(['<b>&', 'say "hi"', 'C:\\temp\\new', 'was \\"escaped\\"', 'two\nlines'].forEach(function (text, n) {
                data().appendItemObj(item(n, text)); }); data().refreshData())");
    EXPECT_EQ(painted(), R"(<b>& say "hi" C:\temp\new was "escaped" two lines)");
}

TEST_F(List, InlineElementsTakeTextsAndAttributes) {
    showList(
        "<div data-role='listitem'><b id='outer'><font id='t'>-</font></b> and "
        "<a id='a' href=\"javascript:log.push('template')\">link</a></div>",
        0);
    script(R"(data().appendItemObjs([
        {a: {href: 'javascript:log.push("own")'}, t: {text: 'one', style: 'background-color:#ff0000'}},
        {outer: {text: 'two'}, t: {text: 'lost'}, a: {text: 'go'}}]); data().refreshData())");
    EXPECT_EQ(painted(), "one and link two and go");
    EXPECT_EQ(placeOf("link"), "80,0");  // the blanks are still there
    EXPECT_EQ(screenColor({1, Top + 1}), "#FF0000");
    tapAt(90, 10);
    tapAt(90, 30);
    EXPECT_EQ(script("log"), "own,template");
}

TEST_F(List, ATapSelectsTheItemThatIsSeen) {
    showList("<div data-role='listheader' style='height:30px'>head</div>" + Template +
                 "<div data-role='listfooter' display='none'>foot</div>",
             3);
    tapAt(200, 90);
    script("data().removeItem(0)");  // not refreshed: r2 is still the third row
    tapAt(200, 130);
    EXPECT_EQ(script("[log, $('l').clickIndex]"), "i1,i2,1");
    tapAt(200, 10);
    EXPECT_EQ(script("$('l').clickIndex"), "-1");

    script("$('l').setHeaderShow(false); $('l').setFooterShow('TRUE'); data().refreshData()");
    EXPECT_EQ(painted(), "r1 r2 foot");
    EXPECT_EQ(placeOf("foot"), "0,80");
    script("$('l').setDisplay('FALSE')");
    EXPECT_EQ(painted(), "");
    script("$('l').setDisplay('no')");
    EXPECT_EQ(painted(), "r1 r2 foot");
}

TEST_F(List, AScriptSeesTheRowThatItRunsForAsTheSelectedOne) {
    const auto type = [](const char* text) { Display::main().typeText(text); };
    const auto tab = [this] {
        command(R"({"do":"key","name":"Tab"})");
        wait();
    };
    const std::string size = "style='width:200px;height:40px'";
    const std::string select = "<select id='n' onchange='told()' " + size +
                               "><option value='a'>A</option><option value='b'>Bee</option></select>";
    const auto openWhileARowComes = [this] {
        script("setTimeout(() => { data().addItemObj(item(9), 0); data().refreshData(); }, 600)");
        tapAt(50, 60);
        wait(1000);
    };
    const struct {
        const char* what;
        std::string field;
        std::function<void()> use;
        const char *rows, *selected;
    } cases[] = {
        {"another row's field is tapped", "<input type='text' id='n' onchange='told()' " + size + "/>",
         [&] { tapAt(50, 20), type("7"), tapAt(50, 100); }, "i0", "i2"},
        {"another row's button is tapped",
         "<input type='text' id='n' onchange='told()' style='width:100px;height:40px'/>"
         "<input type='button' onclick='told()' style='width:100px;height:40px'/>",
         [&] { tapAt(50, 20), type("7"), tapAt(150, 100); }, "i0,i2", "i2"},
        {"the footer is tapped", "<input type='text' id='n' onchange='told()' " + size + "/>",
         [&] { tapAt(50, 60), type("7"), tapAt(300, 130); }, "i1", ""},
        {"the tab key", "<input type='text' id='n' onchange='told()' " + size + "/>",
         [&] { tapAt(50, 20), type("5"), tab(), type("7"), tab(), type("9"), tab(); }, "i0,i1,i2", "i0"},
        {"each letter after the tab key", "<input type='text' id='n' ontextchanged='told()' " + size + "/>",
         [&] { tapAt(50, 20), tab(), type("7"); }, "i1", "i0"},
        {"a choice, while a row has come", select, [&] { openWhileARowComes(), tapText("Bee"); }, "i1", ""},
        {"a date, while a row has come", "<object type='date' id='n' onchange='told()' " + size + "/>",
         [&] { openWhileARowComes(), tapText("OK"); }, "i1", ""},
        {"a signature, while a row has come", "<handsign id='n' savedcallback='told' " + size + "/>",
         [&] {
             openWhileARowComes();
             command(R"({"do":"drag","from":[100,200],"to":[200,250],"ms":200})");
             command(R"({"do":"tap","x":281,"y":380})");
         },
         "i1", ""},
        {"a script that removes its row",
         "<input type='text' id='n' onchange='told(); remove()' " + size + "/>",
         [&] { tapAt(50, 20), type("7"), tapAt(50, 100); }, "i0,", ""},
    };
    for (const auto& each : cases) {
        SCOPED_TRACE(each.what);
        showList("<div data-role='listitem'>" + each.field + "</div>" +
                     "<div data-role='listfooter' style='height:40px'/>",
                 3);
        script(
            "function told() { log.push(data().getSelectedId()); }"
            "function remove() { data().removeItem(data().getSelectedIndex()); told(); }");
        each.use();
        wait(1000);
        EXPECT_EQ(script("log"), each.rows);
        EXPECT_EQ(script("data().getSelectedId()"), each.selected);
    }
}

TEST_F(List, AnOptionOfARowsMenuRunsForThatRowWhateverComesMeanwhile) {
    const std::string go = "<option caption='go' onclick='told()'/>",
                      next = "<option caption='next' onclick=";
    const struct {
        const char* what;
        std::string inRow, menus;
        std::vector<const char*> taps;
    } menus[] = {
        {"a pop-up", "href='script:popmenu(m)'>", "<contextmenu id='m'>" + go, {"go"}},
        {"a sheet", "href='script:popmenu(m)'>", "<contextmenu id='m' showtype='list'>" + go, {"go"}},
        {"a small one", "href='script:popmenu(m)'>", "<contextmenu id='m' showtype='menu'>" + go, {"go"}},
        {"one that a script opens", "href='menu()'>", "<contextmenu id='m'>" + go, {"go"}},
        {"one of another's option",
         "href='script:popmenu(n)'>",
         "<contextmenu id='m' showtype='menu'>" + go + "</contextmenu><contextmenu id='n' showtype='list'>" +
             next + "'script:popmenu(m)'/>",
         {"next", "go"}},
        {"one of the next level",
         "href='script:popmenu(m)'>",
         "<contextmenu id='m'><option caption='next'>" + go + "</option>",
         {"next", "go"}},
        {"a button's own",
         "><menu caption='menu' style='width:100px;height:40px'>" + go + "</menu>",
         "<contextmenu>",
         {"go"}},
    };
    const struct {
        const char *change, *row;
    } changes[] = {
        {"data().setValue(1, 't', 'text', 'r1'); data().clear(); data().refreshData(); "
         "data().appendItemObjs([item(0), item(7), item(1)])",
         "i1,2"},
        {"data().addItemObj(item(9), 0)", "i1,2"},
        {"data().setValue(1, 't', 'text', 'new'); data().refreshData(); data().removeItem(0)", "i1,0"},
        {"data().clear(); data().appendItemObjs([item(0), item(1, 'other'), "
         "{listitem: {listid: 'c'}, checkid: {checked: true}}])",
         ",-1"},
    };
    for (const auto& menu : menus) {
        for (const auto& each : changes) {
            if (&menu != menus && &each != changes) continue;
            SCOPED_TRACE(std::string(menu.what) + ": " + each.change);
            showList("<div data-role='listitem' style='height:40px' " + menu.inRow + "<font id='t'/></div>",
                     3);
            script(
                "function told() { log.push(data().getSelectedId(), data().getSelectedIndex()) }"
                "function menu() { $('m').open() }"
                "document.getElementById('other').innerHTML = \"" +
                menu.menus + "</contextmenu>\"");
            script("setTimeout(() => { " + std::string(each.change) + "; data().refreshData(); }, 600)");
            tapAt(50, 60);
            wait(1000);
            for (const char* text : menu.taps) {
                tapText(text);
                wait(1000);
            }
            EXPECT_EQ(script("log"), each.row);
        }
    }
}

TEST_F(List, ARowIsWrittenInWhileOthersComeAndGo) {
    showList(
        "<div data-role='listitem'><input type='text' id='field' style='width:200px;height:40px'/></div>", 0);
    script("data().appendItemObjs([{}, {}, {}]); data().refreshData()");
    tapAt(100, 60);
    command(R"({"do":"type","text":"a"})");
    for (const char* change : {"data().addItemObj(item(1), 0)", "data().removeItem(0); data().removeItem(0)",
                               "data().removeItem(1); data().appendItemObjs([{}, {}])"}) {
        script(std::string(change) + "; data().refreshData()");
        wait();
        command(R"({"do":"type","text":"b"})");
    }
    EXPECT_EQ(painted(), "abbb");
}

TEST_F(List, AnEditThatEndsOutOfSightMayChangeTheRows) {
    for (const auto& [change, left] : {std::pair{"data().refreshData()", "20"},
                                       {"data().removeItem(0); data().refreshData()", "19"},
                                       {"data().clear(); data().refreshData()", "0"},
                                       {"closeTopPage()", "undefined"}}) {
        showList(
            "<div data-role='listitem'><input type='text' id='t' style='width:200px;height:40px' "
            "onchange='changed()'/></div>",
            20);
        script(std::string("function changed() { ") + change + " }");
        tapAt(100, 60);
        command(R"({"do":"type","text":"a"})");
        wheel(300);
        command(R"({"do":"gc"})");
        EXPECT_EQ(script("window.data && data().getCount()"), left) << change;
    }
}

TEST_F(List, TheSumBesideAFieldFollowsEachKey) {
    for (const char* field : {"<input type='text' id='n' style='width:200px;height:40px' "
                              "ontextchanged='sum()'/>",
                              "<input type='autocompletetext' id='n' style='width:200px;height:40px'/>",
                              "<eselect id='n' style='width:200px;height:40px'/>",
                              "<textarea id='n' style='width:200px;height:40px'/>"}) {
        SCOPED_TRACE(field);
        showList("<div data-role='listitem'><div><font id='t'>-</font></div>" + std::string(field) + "</div>",
                 0);
        script(
            "data().appendItemObj({t: {text: 's'}, n: {value: '1'}}); data().refreshData();"
            "function sum() { data().setValue(0, 't', 'text', 's' + $('n').value); data().refreshData(); }");
        const auto type = [this](const char* command) {
            this->command(command);
            wait();
            script("sum()");
            wait();
        };
        tapAt(100, 40);
        type(R"({"do":"key","name":"End"})");
        type(R"({"do":"type","text":"4"})");
        type(R"({"do":"key","name":"Left"})");
        type(R"({"do":"type","text":"2"})");
        type(R"({"do":"type","text":"3"})");
        EXPECT_EQ(painted(), "s1234 1234");
        script("data().setValue(0, 'n', 'value', '7'); data().refreshData()");
        type(R"({"do":"type","text":"8"})");
        EXPECT_EQ(painted(), "s78 78");
    }
}

TEST_F(List, AFieldThatIsSeenStaysUnderTheFingerThatTapsItAgain) {
    showList(
        "<div data-role='listitem'><input type='text' id='n' ontextchanged='told()' "
        "style='width:200px;height:40px'/></div>",
        40);
    script("function told() { log.push(data().getSelectedId()); }");
    tapAt(50, 100);
    wait(600);
    tapAt(50, 100);
    Display::main().typeText("7");
    wait();
    EXPECT_EQ(script("log"), "i2");
}

TEST_F(List, AFieldThatAScriptHasPutIntoARowTakesNoPlaceOfAnotherKind) {
    showList(
        "<div data-role='listitem'><div><font id='t'>-</font></div><div id='n'><input type='text' "
        "style='width:200px;height:40px'/></div></div>",
        0);
    script("data().appendItemObj({t: {text: 'old'}}); data().refreshData()");
    script("$('n').innerHTML = \"<textarea style='width:200px;height:40px'/>\"");
    tapAt(60, 40);
    command(R"({"do":"type","text":"mine"})");
    script("data().setValue(0, 't', 'text', 'new'); data().refreshData()");
    wait();
    EXPECT_EQ(painted(), "new");
    script("data().clear(); data().refreshData()");
    wait();
    EXPECT_EQ(script("document.getElementsByTagName('textarea').length"), "0");
}

TEST_F(List, WhateverAScriptMakesOfARowItsFieldsKeepTheirOwnValues) {
    const std::string remark = "<input type='text' name='remark' value='5 bags'/>";
    for (const std::string& now :
         {std::string(), remark, remark + remark, remark + remark + remark,
          std::string("<input type='checkbox' name='urgent' checked='true'/>"), std::string("none")}) {
        showList(
            "<div data-role='listitem'><font id='t'>-</font><div id='more' name='more'><input type='text' "
            "id='why'/></div><input type='text' id='n' style='width:200px;height:40px'/></div>",
            0);
        script("data().appendItemObj({t: {text: 'old'}}); data().refreshData()");
        script("$('more').innerHTML = \"" + now + "\"; $('n').value = '12'");
        script("data().setValue(0, 't', 'text', 'new'); data().refreshData()");
        wait();
        EXPECT_EQ(painted(), "new 12") << now;
        script(
            "document.getElementsByName('more').forEach(each => each.innerHTML = ''); $('n').value = '13'");
        script("data().setValue(0, 't', 'text', 'last'); data().refreshData()");
        wait();
        EXPECT_EQ(painted(), "last 13") << "though the template has lost it, too";
    }
}

TEST_F(List, AChoiceArrivesThoughItsRowHasChangedMeanwhile) {
    const struct {
        const char *control, *choice, *outcome;
    } cases[] = {
        {"<select id='n' onchange=\"javascript:log.push($('n').value)\" style='width:200px;height:40px'>"
         "<option value='a'>A</option><option value='b'>Bee</option></select>",
         "Bee", "b,b"},
        {"<object type='date' id='n' onchange=\"javascript:log.push('set')\" "
         "style='width:200px;height:40px'/>",
         "OK", "2014-03-05,set"},
        {"<handsign id='n' savedcallback='signed' style='width:200px;height:40px'/>", "", ",signed"},
        {"<button onclick=\"javascript:$('n').click()\" style='width:200px;height:40px'/>"
         "<input type='file' id='n' style='display:none'/>",
         "index.xhtml", "index.xhtml,"},
    };
    for (const auto& each : cases) {
        SCOPED_TRACE(each.control);
        showList("<div data-role='listitem'><div><font id='t'>-</font></div>" + std::string(each.control) +
                     "</div>",
                 0);
        command(R"({"do":"feed","date":"2014-03-05T12:00:00"})");
        script(
            "data().appendItemObj({t: {text: '0'}}); data().refreshData();"
            "function signed() { log.push('signed'); } var price = 0;"
            "function change() { data().setValue(0, 't', 'text', ++price); data().refreshData(); }"
            "setTimeout(change, 600); setTimeout(change, 800)");
        tapAt(60, 40);
        wait(1000);
        if (*each.choice) {
            tapText(each.choice);
        } else {
            command(R"({"do":"drag","from":[100,200],"to":[200,250],"ms":200})");
            command(R"({"do":"tap","x":281,"y":380})");
        }
        wait(1000);
        EXPECT_EQ(script("[String($('n').value || '').split('/').pop(), log, price]"),
                  std::string(each.outcome) + ",2");
    }
}

TEST_F(List, ATappedRowShowsItsNewTexts) {
    for (const char* row : {"<listitem type='oneline' id='n'/>", "<div><item id='n'/></div>",
                            "<input type='checkbox' id='n'/>", "<tree id='n'/>"}) {
        showList("<div data-role='listitem'>" + std::string(row) + "</div>", 0);
        script("data().appendItemObj({n: {caption: 'old'}}); data().refreshData()");
        tapText("old");
        wait();
        script("data().setValue(0, 'n', 'caption', 'new'); data().refreshData()");
        EXPECT_EQ(painted(), "new") << row;
    }
}

TEST_F(List, ATapMeansTheItemThatItBeganOn) {
    const struct {
        const char *change, *tapped, *shown;
    } cases[] = {{"data().setValue(1, 't', 'text', 'new')", "i1", "r0 new r2"},
                 {"data().clear(); data().appendItemObjs([item(0), item(1)])", "i1", "r0 r1"},
                 {"data().clear(); data().appendItemObjs([item(0), item(1, 'other')])", "", "r0 other"},
                 {"data().addItemObj(item(9), 0)", "i1", "r9 r0 r1 r2"},
                 {"data().removeItem(1)", "", "r0 r2"}};
    for (const auto& each : cases) {
        showList(Template, 3);
        touch("down", 20, 60);
        script(each.change);
        script("data().refreshData()");
        wait(60);
        touch("up", 20, 60);
        wait();
        EXPECT_EQ(script("log"), each.tapped) << each.change;
        EXPECT_EQ(painted(), each.shown);
    }
}

TEST_F(List, ASearchFieldInTheHeaderKeepsTheKeyboard) {
    showList(
        "<div data-role='listheader'><input type='text' style='width:200px;height:40px'/></div>" + Template,
        3);
    tapAt(100, 20);
    command(R"({"do":"type","text":"a"})");
    script("data().clear(); add(1)");
    command(R"({"do":"type","text":"b"})");
    EXPECT_EQ(painted(), "ab r0");
    script("add(1)");
    EXPECT_EQ(painted(), "ab r0 r1");
}

TEST_F(List, AFieldInARowIsSeenAboveTheKeyboard) {
    const auto tableTop = [] {
        const auto views = screenViews();
        return std::ranges::find(views, "UITableView", &ScreenView::className)->frame.origin.y;
    };
    const struct {
        int rows;
        std::string attributes;
    } lists[] = {{30, ""}, {11, ""}, {30, "style='margin-top:250px;height:200px'"}};
    for (const std::string field : {"input type='text'", "input type='autocompletetext'", "eselect",
                                    "input type='decode' isneededit='true'", "textarea"}) {
        for (const auto& [rows, attributes] : lists) {
            SCOPED_TRACE(field + " " + std::to_string(rows) + attributes);
            showList("<div data-role='listitem'><" + field + " style='width:200px;height:40px'/></div>", rows,
                     attributes);
            feed("keyboard", "216");
            const CGFloat home = tableTop();
            tapAt(100, 430);
            command(R"({"do":"type","text":"typed"})");
            wait();
            const auto& shown = screenTexts();
            const auto typed = std::ranges::find(shown, "typed", &PaintedText::text);
            ASSERT_NE(typed, shown.end());
            EXPECT_LE(typed->frame.bottom(), 480 - 216);
            script("util.hideSip()");
            EXPECT_EQ(tableTop(), home);
        }
    }
}

TEST_F(List, ALabelTicksTheBoxOfItsOwnRow) {
    showList(
        "<div data-role='listitem'><input type='checkbox' id='box' style='width:100px;height:40px'/><label "
        "for='box'>-</label><label for='all'>all</label></div>",
        0);
    script("$('other').innerHTML = \"<input type='checkbox' id='all'/>\"");
    script("data().appendItemObjs([1, 2, 3].map(n => ({listitem: {listid: n}}))); data().refreshData()");
    wait();
    tapText("-");
    EXPECT_EQ(script("[0, 1, 2].map(n => data().getValue(n, 'box', 'checked'))"), "1,,");
    tapText("all");
    EXPECT_EQ(script("$('all').checked"), "true");
}

TEST_F(List, AScriptReadsTheTicksOfItsRows) {
    for (const std::string tag : {"<listitem type='oneline' ", "<item ", "<input type='checkbox' "}) {
        showList("<div data-role='listitem'>" + tag + "id='box' checkbox='true' caption='-'/></div>", 0);
        script("data().appendItemObjs([1, 2].map(n => ({listitem: {listid: n}}))); data().refreshData()");
        wait();
        tapAt(tag[1] == 'l' ? 44 : 16, 20);
        const char ticks[] = "[0, 1].map(n => Number(data().getValue(n, 'box', 'checked')))";
        EXPECT_EQ(script(ticks), "1,0") << tag;
        script("$('box').checked = true");  // the last row's
        EXPECT_EQ(script(ticks), "1,1") << tag;
    }
}

TEST_F(List, TheTabKeyGoesFromRowToRow) {
    showList(
        "<div data-role='listheader'><input id='search'/></div><div data-role='listitem'><input id='a' "
        "value=''/><input id='b' value=''/></div>",
        0);
    script(
        "for (var n = 0; n != 30; n++) data().appendItemObj({listitem: {listid: n}}); data().refreshData()");
    wait();
    const auto typeAfter = [this](const std::string& key, const std::string& text) {
        command(R"({"do":"key","name":")" + key + "\"}");
        wait();
        Display::main().typeText(text);
        wait();
    };
    tapAt(20, 20);
    for (int i = 0; i != 40; ++i) typeAfter("Tab", std::to_string(i % 10));
    for (const char* text : {"x", "y", "z"}) typeAfter("Backtab", text);
    EXPECT_EQ(
        script("[0, 1, 17, 18, 19, 20].map(n => data().getValue(n, 'a', 'value') + data().getValue(n, 'b', "
               "'value'))"),
        "01,23,45,zy,x9,");
    EXPECT_EQ(script("$('search').value"), "");
}

TEST_F(List, TheTabKeyLeavesOutNoFieldOfAHighRow) {
    showList(
        "<div data-role='listitem'><input id='a' value=''/><div style='height:700px'/><input id='b' "
        "value=''/></div>",
        0);
    script(
        "for (var n = 0; n != 3; n++) data().appendItemObj({listitem: {listid: n}}); data().refreshData()");
    wait();
    tapAt(20, 20);
    for (const char* key : {"Tab", "Tab", "Tab", "Backtab", "Backtab"}) {
        command(R"({"do":"key","name":")" + std::string(key) + "\"}");
        wait();
        Display::main().typeText(key);
        wait();
    }
    EXPECT_EQ(
        script("[0, 1].map(n => data().getValue(n, 'a', 'value') + '|' + data().getValue(n, 'b', 'value'))"),
        "|Backtab,Backtab|Tab");
}

TEST_F(List, ItsTemplateTakesNoKeysAndNeverStarts) {
    show(
        "<input type='text' id='q' focus='true'/><list id='l'><div data-role='listitem'>"
        "<input type='text' focus='true'/><nativecomponent id='c' factoryname='sample' type='counter'/>"
        "</div></list>");
    command(R"({"do":"type","text":"tea"})");
    EXPECT_EQ(script("$('q').value"), "tea");
    EXPECT_EQ(script("$('c').get('log')"), "init;");
}

TEST_F(List, RowsHaveTheirOwnHeightsAndFollowChanges) {
    showList(Template, 0);
    script(
        "data().appendItemObjs([item(0, new Array(41).join('x')), item(1), item(2)]); data().refreshData()");
    EXPECT_EQ(placeOf("r1"), "10,70");
    command(R"({"do":"rotate","to":"landscape"})");
    wait();
    EXPECT_EQ(placeOf("r1"), "10,50");
    script(
        "document.getElementsByTagName('div').filter(function (v) { return v.id != 'other'; })"
        "  .forEach(function (row) { row.style.height = '100px'; })");
    EXPECT_EQ(placeOf("r2"), "10,210");
}

TEST_F(List, ABubbleTakesItsShareOfTheWidthAtOnce) {
    showList("<ediv id='bubble' data-role='listitem' style='max-width:50%'><font id='t'>-</font></ediv>", 0);
    script("data().appendItemObj(item(0, new Array(9).join('words '))); data().refreshData()");
    wait();
    EXPECT_TRUE(frames("bubble").ends_with("; 0 0 160 80")) << frames("bubble");
}

TEST_F(List, OnlyRowsNearTheScreenExist) {
    showList(Template, 5000);
    const std::string built = "document.getElementsByTagName('font').length";
    EXPECT_LT(std::stoi(script(built)), 20);
    script("document.getElementsByTagName('font')[1].innerHTML = 'done'");
    for (int i = 0; i < 20; ++i) wheel(4000);
    EXPECT_EQ(placeOf("r2000"), "10,10");
    EXPECT_LT(std::stoi(script(built)), 230);
    wheel(1000000);
    EXPECT_EQ(placeOf("r4999"), "10,420");  // the last row has 10 more
    wheel(-1000000);
    EXPECT_EQ(painted().substr(0, 7), "done r1") << "what a script has written stays";
    script("data().clear(); data().refreshData()");
    EXPECT_EQ(script(built), "1");
}

TEST_F(List, RowsThatTurnOutHigherMoveNothingThatIsSeen) {
    showList(Template, 0);
    script(
        "for (var n = 0; n != 100; n++) data().appendItemObj(item(n, n % 2 ? '' : new Array(41).join('x')));"
        "data().refreshData()");
    wheel(2040);
    const int before = std::stoi(placeOf("r51").substr(3));
    wheel(-250);
    EXPECT_EQ(placeOf("r51"), "10," + std::to_string(before + 250));
}

TEST_F(List, AFormGetsTheBoxesOfRowsThatWereNeverSeen) {
    show(
        "<form id='f'><list id='l'><div data-role='listitem' style='height:40px'>"
        "<input id='checkid' type='checkbox'/></div></list></form>",
        "function data() { return $('l').getDataProvider(); }");
    script(
        "for (var n = 0; n != 400; n++) data().appendItemObj("
        "  {listitem: {listid: n}, checkid: {name: 'c' + n, value: n, checked: n == 399}}); "
        "data().refreshData()");
    tapAt(10, 50);
    script("var row = data().getItemById('7'); row.checked = true; row.value = 'seven'");
    EXPECT_EQ(script("[row.checked, data().getItemById('8').checked]"), "true,false");
    const JRef<LinkerHashMap*> posted = activePage()->getPostParams(newString("f"));
    ASSERT_EQ(posted->size(), 3);
    for (const char* name : {"c1", "c7", "c399"}) EXPECT_TRUE(posted->get(name)) << name;
}

TEST_F(List, FilledAnewItStaysWhereItsReaderIs) {
    showList(
        "<div data-role='listitem'><div><font id='t'>-</font></div><div><font "
        "id='words'>-</font></div></div>",
        0);
    script(
        "function fill(first, last) { data().clear(); for (var i = first; i < last; i++)"
        "  data().appendItemObj({listitem: {listid: i}, t: {text: 'r' + i},"
        "    words: {text: i % 3 ? 'They were wilted, and we sent half of them back at noon.' : 'ok'}});"
        "  data().refreshData(); } fill(0, 60)");
    for (const int way : {500, 460, 9000}) {
        wheel(way);
        const std::string before = painted();
        const size_t start = before.find(" r") + 1;
        const std::string row = before.substr(start, before.find(' ', start) - start);
        const std::string place = placeOf(row);
        for (const char* change : {"fill(0, 60)", "data().clear(); data().refreshData(); fill(0, 60)",
                                   "data().setValue(0, 't', 'text', 'new'); data().refreshData()"}) {
            script(change);
            wait();
            EXPECT_EQ(painted(), before) << change;
            EXPECT_EQ(placeOf(row), place) << row;
        }
    }
    // Other records, and fewer of them.
    script("fill(100, 103)");
    EXPECT_TRUE(painted().starts_with("r100 ")) << painted();
}

TEST_F(List, HiddenRowsCanBeShown) {
    const char* const changes[] = {
        "data().setValue(0, 'listitem', 'style', 'display:block')",
        "data().clear(); data().appendItemObj({t: {text: 'here'}}); data().appendItemObj({t: {text: "
        "'there'}})",
    };
    for (const char* change : changes) {
        showList("<div data-role='listitem'><font id='t'>-</font></div>", 0);
        script(
            "for (const t of ['here', 'there'])"
            "  data().appendItemObj({listitem: {style: 'display:none'}, t: {text: t}}); "
            "data().refreshData()");
        wait();
        EXPECT_EQ(painted(), "");
        script(std::string(change) + "; data().refreshData()");
        wait();
        EXPECT_TRUE(painted().starts_with("here")) << change;
    }
}

TEST_F(List, AnEmptyHeaderOrFooterIsSeenAsSoonAsAScriptFillsIt) {
    const struct {
        const char* role;
        int items;
        const char* shown;
    } cases[] = {{"listheader", 2, "3 chosen r0 r1"}, {"listfooter", 0, "3 chosen"}};
    for (const auto& [role, items, shown] : cases) {
        showList("<div data-role='" + std::string(role) + "'><font id='b'></font></div>" + Template, items);
        script("$('b').innerHTML = '3 chosen'");
        EXPECT_EQ(painted(), shown) << role;
    }
}

TEST_F(List, WhatAScriptWritesWhileItIsHiddenIsSeenWithIt) {
    showList(
        "<div data-role='listheader' id='head'>-</div><div data-role='listitem'><div id='cell'>-</div></div>",
        1);
    script("$('l').style.display = 'none'");
    script(
        "for (const id of ['head', 'cell'])"
        "  $(id).innerHTML = '<tabbar><tab text=\\'in ' + id + '\\'/></tabbar>'");
    script("$('l').style.display = 'block'");
    EXPECT_EQ(painted(), "in head in cell");
}

TEST_F(List, IsWhereItWasWhenItWasHiddenOnTheRun) {
    showList("<div data-role='listitem'><font id='t'>-</font></div>", 0);
    script(
        "for (var i = 0; i < 90; i++)"
        "  data().appendItemObj({t: {text: 'row ' + i + ' with some words of which each makes it higher'}});"
        "data().refreshData()");
    command(R"({"do":"drag","from":[100,400],"to":[100,200],"ms":60})");
    const std::string seen = painted();
    script("$('l').style.display = 'none'");
    wait(2000);
    script("$('l').style.display = 'block'");
    wait();
    EXPECT_EQ(painted(), seen);
}

TEST_F(List, HiddenRowsAboveDontMoveTheReader) {
    showList("<div data-role='listitem'><font id='t'>-</font></div>", 0);
    script(
        "for (var i = 0; i < 400; i++)"
        "  data().appendItemObj({listitem: {style: i % 4 ? 'display:none' : ''}, t: {text: 'r' + i}});"
        "data().refreshData()");
    for (int i = 0; i < 12; ++i) wheel(100);
    const std::string row = painted().substr(1, painted().find(' ') - 1);
    const std::string place = placeOf("r" + row);
    script("for (var i = 0; i < 400; i++) data().setValue(i, 't', 'text', 's' + i); data().refreshData()");
    wait();
    EXPECT_EQ(placeOf("s" + row), place);
}

TEST_F(List, APullAtTheTopRefreshesUntilTheDataIsThere) {
    for (const int rows : {30, 3, 0}) {
        SCOPED_TRACE(rows);
        const std::string first = rows ? "10,10" : "none";
        showPullable(rows);
        pull(100, 130);
        EXPECT_FALSE(painted().starts_with("release")) << painted();
        letGo(130);
        EXPECT_EQ(script("log"), "");
        EXPECT_EQ(placeOf("r0"), first);

        pull(100, 200);
        EXPECT_TRUE(painted().starts_with("release")) << painted();
        letGo(200);
        EXPECT_EQ(placeOf("busy"), "0,0");
        pull(100, 200);
        letGo(200);
        EXPECT_EQ(script("log"), "top");
        script("data().refreshData()");
        EXPECT_EQ(placeOf("r0"), first);
    }
}

TEST_F(List, ARefreshEndsByItself) {
    showPullable(0);
    script("data().setTimeout(5000)");
    pull(100, 200);
    letGo(200);
    EXPECT_EQ(painted(), "busy");
    wait(3100);
    EXPECT_EQ(painted(), "");

    script("$('l').onscrolltop = 'javascript:add(1)'");
    pull(100, 200);
    letGo(200);
    EXPECT_EQ(painted(), "r0");
    EXPECT_EQ(placeOf("r0"), "10,10");
}

TEST_F(List, TheBottomLoadsMoreByFingerAndByWheel) {
    showPullable(12);
    pull(400, 250);
    letGo(250);
    EXPECT_EQ(placeOf("more"), "0,420");
    script("add(12)");
    EXPECT_EQ(placeOf("r12"), "10,430");
    wheel(100);
    EXPECT_EQ(script("log"), "bottom");
    wheel(1000);
    EXPECT_EQ(script("log"), "bottom,bottom");
    EXPECT_EQ(placeOf("more"), "0,420");
}

TEST_F(List, OneThatEndsAboveTheScreensEndLoadsMoreToo) {
    showPullable(3);
    for (const int way : {-40, 40, 40}) wheel(way);
    EXPECT_EQ(script("log"), "bottom") << "once, until the data has come";
    script("add(12)");
    EXPECT_EQ(placeOf("r0"), "10,10");

    showPullable(3);
    script("$('other').innerHTML = '<div style=\"height:100px\">below</div>'");
    wheel(100);
    EXPECT_EQ(script("log"), "") << "the page around it scrolls first";
    EXPECT_NE(placeOf("below"), "none");
    wheel(40);
    EXPECT_EQ(script("log"), "bottom");
}

TEST_F(List, ScriptsMayTakeItAwayUnderTheFinger) {
    for (const char* code :
         {"$('box').innerHTML = ''", "window.open('script:close')", "d.clear(); d.refreshData()"}) {
        SCOPED_TRACE(code);
        for (const bool pulls : {false, true}) {
            show(
                "<div id='box'><list id='l' onscrolltop='javascript:go()'>"
                "<div data-role='listitem' style='height:40px' href='javascript:go()'/></list></div>",
                std::string("var d; function go() {") + code + "}");
            script("d = $('l').getDataProvider(); d.appendItem('{\"a\":1}'); d.refreshData()");
            if (pulls) pull(20, 120);
            if (!pulls) touch("down", 100, 20);
            letGo(pulls ? 120 : 20);
            command(R"({"do":"gc"})");
            wait(40000);
        }
    }
}

TEST_F(List, RowsAndTogglesGrowWhenTheirPicturesArrive) {
    write("site/pages/logo.png",
          std::string(UIImage::imageWithColor(UIColor::blueColor(), {60, 80})->pngData().view()));
    standin::StandInServer server(file("site"));
    LaunchArguments options;
    options.server = server.address();
    options.testFont = true;
    install("demo@kest",
            {{"index",
              "<body style='padding:0'><toggle id='t' caption='a' icon='http://intranet.acme/logo.png' "
              "ricon='http://intranet.acme/lost.png'/><list id='l'><div data-role='listitem'><img id='i'/>"
              "<font id='f'>-</font></div></list></body>"}});
    ImageLoader::clearMemory();
    start(options);
    open("demo@kest", "index");
    script(
        "function item(text) { return {i: {src: 'http://intranet.acme/logo.png'}, f: {text: text}}; }"
        "var d = document.getElementById('l').getDataProvider();"
        "d.appendItemObjs([item('one'), item('two')]); d.refreshData()");
    wait();
    command(R"({"do":"settle","ms":120000})");
    wait();
    EXPECT_EQ(frames("t") + " / " + placeOf("a"), "0 0 320 97 / 76,38");
    EXPECT_EQ(placeOf("one") + " / " + placeOf("two"), "60,127 / 60,207");
}

}  // namespace
