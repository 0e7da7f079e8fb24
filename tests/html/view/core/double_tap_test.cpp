// The second tap of a double tap, on pages that change what lies under the finger.
#include "support/PageOnScreen.h"

namespace {

/// `draw` writes the page anew from `rows`, each 60 high, with what `row` makes of one.
constexpr char Code[] = R"(
    var rows, most, row, foot;
    function part(text, code) {
        return '\x3cdiv style="height:60px" href="javascript:' + code + '">' + text + '\x3c/div>'; }
    function draw() {
        var all = '';
        for (var i = 0; i != rows.length; i++) if (i != most) all += row(i); else break;
        $('stage').innerHTML = all + (foot ? foot() : ''); }
    function drop(i) { log.push(rows[i]); rows.splice(i, 1); draw(); }
    function byIndex(i) { return part(rows[i], 'drop(' + i + ')'); }
    function begin(list, how, limit, end) {
        log = []; rows = list; row = how; most = limit; foot = end; draw(); }
    function items(all) {
        var data = $('l').getDataProvider();
        data.clear();
        data.appendItemObjs(all.map(n => ({t: {text: n}})));
        data.refreshData(); }
    function listOf(tap) {
        rows = ['Ann', 'Bob', 'Cid', 'Dan']; log = [];
        $('stage').innerHTML = '\x3clist id="l">\x3cdiv data-role="listitem" style="height:60px" href="javascript:' +
            tap + '">\x3cfont id="t">\x3c/font>\x3c/div>\x3c/list>';
        items(rows); }
    function at() { return $('l').getDataProvider().getSelectedIndex(); })";

class DoubleTaps : public PageOnScreen {
  protected:
    struct Case {
        const char* name;
        std::string prepare;
        const char* heard;
    };
    void expectHeard(const std::vector<Case>& cases) {
        show("<div id='stage'/>", Code);
        for (const Case& each : cases) {
            script(each.prepare);
            wait();
            for (int i = 0; i < 2; ++i) {
                touch("down", 40, 80);
                wait(40);
                touch("up", 40, 80);
                wait(80);
            }
            EXPECT_EQ(script("log.join(' ')"), each.heard) << each.name << ": " << painted();
        }
    }
};

}  // namespace

TEST_F(DoubleTaps, DontReachWhatHasComeUnderTheFinger) {
    const std::string names = "['Ann', 'Bob', 'Cid', 'Dan']";
    expectHeard({
        {"a list is written anew", "begin(" + names + ", byIndex)", "Bob"},
        {"of which the last row went", "begin(['Ann', 'Bob'], byIndex)", "Bob"},
        {"whose records read alike", "begin(['New', 'New', 'New'], byIndex)", "New"},
        {"which shows some of many", "begin(" + names + ", byIndex, 2 + 1)", "Bob"},
        {"and whose next ones read alike", "begin(['Ann', 'Bob', 'New', 'New', 'New'], byIndex, 4)", "Bob"},
        {"a table loses a row",
         "log = []; rows = " + names +
             ";"
             "gone = () => { log.push(rows[1]); rows.splice(1, 1); $('t').deleteRow(1); };"
             "$('stage').innerHTML = '<table id=\"t\" cellpadding=\"0\">' +"
             "rows.map(n => '<tr><td>' + part(n, 'gone()') + '</td></tr>').join('') + '</table>'",
         "Bob"},
        {"an item leaves a list",
         "listOf('log.push(rows[at()]);rows.splice(at(),1);$(\\'l\\').getDataProvider().removeItem(at());"
         "$(\\'l\\').getDataProvider().refreshData()')",
         "Bob"},
        {"a list is filled anew", "listOf('log.push(rows[at()]);rows.splice(at(),1);items(rows)')", "Bob"},
        {"another element is shown there",
         "log = []; $('stage').innerHTML = '<div id=\"a\">' + part('x', '') + part('Send', 'log.push(1);"
         "$(\\'a\\').style.display=\\'none\\';$(\\'b\\').style.display=\\'block\\'') + '</div>' +"
         "'<div id=\"b\" style=\"display:none\">' + part('x', '') + part('Yes', 'log.push(2)') + '</div>'",
         "1"},
        {"the next question is asked",
         "log = []; ask = () => $('stage').innerHTML = part('Question ' + log.length, '') +"
         "'<input type=\"radio\" name=\"a' + log.length + '\" caption=\"No\" "
         "onclick=\"log.push(log.length);ask()\"/>'; ask()",
         "0"},
    });
}

TEST_F(DoubleTaps, AnswerNoQuestionHoweverOftenTheyAreRepeated) {
    show("<div style='height:400px' onclick=\"confirm('Delete it?', function() { log.push('gone') })\"/>");
    script("log = []");
    tapAt(160, 200);
    const std::string place = placeOf("OK");
    const int x = std::stoi(place), y = std::stoi(place.substr(place.find(',') + 1));
    tap("Cancel");
    for (const int pause : {150, 250, 330}) {
        wait();
        for (int i = 0; i < 4; ++i) {
            touch("down", x, y);
            wait(40);
            touch("up", x, y);
            wait(pause - 40);
        }
        wait();
        EXPECT_EQ(script("log.length"), "0") << pause;
        tap("Cancel");
    }
    wait();
    tapAt(x, y);
    tapAt(x, y);
    wait();
    EXPECT_EQ(script("log.length"), "1") << "who has seen it means it";
}

TEST_F(DoubleTaps, ReachTheSameThingHoweverItHasChanged) {
    expectHeard({
        {"a stepper is written anew",
         "count = 1; add = () => { log.push(++count); draw(); };"
         "begin(['Tea', 'Nuts', 'Rice'], i => part(rows[i] + (i == 1 ? count : 3), 'add()'))",
         "2 3"},
        {"a number pad grows its display",
         "typed = ''; type = n => { log.push(n); typed += n; draw(); };"
         "begin([1, 2, 3], i => part(rows[i], 'type(' + rows[i] + ')'), 9, () => typed && part(typed, ''))",
         "2 2"},
        {"a key gets another word",
         "log = []; $('stage').innerHTML = part('x', '') + part('<font id=\"k\">On</font>',"
         "'log.push(1);$(\\'k\\').innerHTML=\\'Off\\'')",
         "1 1"},
        {"a number comes to read as the one beside it",
         "count = 2; add = () => { log.push(++count); $('n').innerHTML = count; };"
         "$('stage').innerHTML = (log = [], part('x', '')) +"
         "'<div id=\"n\" style=\"height:60px\" onclick=\"add()\">2</div>' + part('3', '')",
         "3 4"},
        {"the next page comes",
         "page = 1; next = n => { log.push(n); page = n; draw(); };"
         "begin(['a'], i => part('Row ' + page, ''), 9, () => part('Next', 'next(' + (page + 1) + ')') +"
         " part('End', ''))",
         "2 3"},
        {"a row is added",
         "more = () => { log.push(1); rows.push('new'); draw(); };"
         "begin(['Ann'], i => '<div>' + rows[i] + '</div>', 9, () => '')"
         ";$('stage').innerHTML = part('x', '') + part('Add', 'log.push(1);$(\\'into\\').innerHTML+=1') +"
         "'<div id=\"into\"/>'",
         "1 1"},
        {"a radio button stays",
         "log = []; $('stage').innerHTML = part('x', '') + '<input type=\"radio\" name=\"a\" caption=\"No\" "
         "onclick=\"log.push(1)\"/>'",
         "1 1"},
        {"an item of a list gets another value",
         "count = 1; listOf('log.push(++count);rows[1]=count;items(rows)')", "2 3"},
    });
}

TEST_F(DoubleTaps, DontEmptyTheLineThatTheyOpen) {
    show("<input id='i' value='back door' style='width:300px;height:60px'/>");
    for (int i = 0; i < 2; ++i) {
        touch("down", 285, 30);
        wait(40);
        touch("up", 285, 30);
        wait(80);
    }
    EXPECT_EQ(script("$('i').value"), "back door");
}
