// What pages do with many things, by many and by ten times as many. Each row of the output is one case:
//   ms       for ten times as many
//   growth   how many times as long as for a tenth of them: at most 12 where nothing grows faster than its
//   work
// "bench/run growth options" runs the cases whose names begin so.
#include <cstdio>

#include "PageBench.h"
#include "html/js/engine/JScript.h"
#include "html/js/engine/ScriptValue.h"
#include "html/view/core/View.h"
#include "platform/device/NSFileManager.h"
#include "platform/dialogs/UIAlertView.h"

namespace {

struct Case {
    const char* name;
    int many;          // the tenth
    const char* open;  // markup around the items
    const char* item;  // "#" is its number
    const char* close;
    const char* script;  // "all" is how many there are; "x" is the element with that id
    int runs = 5;
    const char* prepare = "";  // runs before, and isn't measured
};

constexpr char Rows[] = "<list id='x'><div data-role='listitem'><font id='t'>-</font></div></list>";
constexpr char FillRows[] =
    "var rows = []; for (var i = 0; i != all; i++) rows.push({listitem: {listid: 'r' + i}, t: {text: "
    "'Row'}});"
    "var data = x.getDataProvider(); data.appendItemObjs(rows);";

constexpr char ChoiceRows[] =
    "<list id='x'><div data-role='listitem'><input type='radio' id='here'/><input type='radio' id='late'/>"
    "<input type='radio' id='ill'/></div></list>";
constexpr char FillChoices[] =
    "var rows = []; for (var i = 0; i != all; i++) rows.push({here: {name: 's' + i, checked: 'false'}, "
    "late: {name: 's' + i, checked: 'true'}, ill: {name: 's' + i, checked: 'false'}});"
    "var data = x.getDataProvider(); data.appendItemObjs(rows); data.refreshData()";

constexpr char XmlRoot[] =
    "var text = '<all>'; for (var i = 0; i != all; i++) text += '<one a=\"' + i + '\" id=\"' + i + '\"/>';"
    "var xml = new XMLDocument(); xml.parseXmlText(text + '</all>'); var root = xml.getRootElement()";

constexpr char FillMap[] =
    "var map = new HashMap(); for (var i = 0; i != all; i++) map.put('key ' + i, 'value')";

// Loops as pages write them: each step names the whole list again.
constexpr Case Cases[] = {
    {"options", 500, "<select id='x'>", "<option value='#'>#</option>", "</select>",
     "for (var i = 0; i < x.options.length; i++) sum += x.options[i].value.length"},
    {"option_removals", 500, "<select id='x'>", "<option value='#'>#</option>", "</select>",
     "while (x.options.length) x.remove(0)", 3},
    {"ticks", 500, "<div id='x'>", "<input type='checkbox' name='c' value='#'/>", "</div>",
     "for (var i = 0; i < all; i++) document.getElementsByName('c')[i].checked = true"},
    {"fills", 500, "<div id='x'>", "<div name='c'/>", "</div>",
     "for (var i = 0; i < all; i++) document.getElementsByName('c')[i].innerHTML = 'New'"},
    {"table_rows", 500, "<table id='x'>", "<tr><td>#</td></tr>", "</table>",
     "for (var i = 0; i < x.rows.length; i++) sum += x.rows[i].id.length"},
    {"appends", 500, "<div id='x'>", "", "</div>",
     "for (var i = 0; i < all; i++) { x.append('<div name=\"c\">New</div>');"
     " var list = document.getElementsByName('c'); list[list.length - 1].style.color = '#ff0000' }",
     3},
    {"table_ids", 500, "<table id='x'>", "<tr id='r#'><td>#</td></tr>", "</table>",
     "for (var i = 0; i < all; i++) sum += x.getRowById('r' + i).cells.length", 3},
    {"table_writes", 500, "<table id='x'>", "<tr><td>#</td></tr>", "</table>",
     "for (var i = 0; i < x.rows.length; i++) x.rows[i].cells[0].innerHTML = 'New'", 3},
    {"grid_cells", 500, "<grid id='x'>", "<cell text='#'/>", "</grid>",
     "for (var i = 0; i < x.getCells().length; i++) sum += x.getCells()[i].index"},
    {"album_photos", 500, "<album id='x'>", "<photo caption='#' icon='i' src='s'/>", "</album>",
     "for (var i = 0; i < x.getPhotos().length; i++) sum += x.getPhotos()[i].src.length"},
    {"files", 500, "<fileset id='x'>", "<item text='#'/>", "</fileset>",
     "for (var i = 0; i < x.items.length; i++) sum += x.items[i].text.length"},
    {"menu_options", 500, "<contextmenu id='x'>", "<option caption='#'/>", "</contextmenu>",
     "for (var i = 0; i < x.options.length; i++) sum += x.options[i].text.length"},
    {"tree_items", 500, "<tree id='x'>", "<item caption='#'/>", "</tree>",
     "for (var i = 0; i < x.childNodes.length; i++) sum += x.childNodes[i].text.length"},
    {"xml_nodes", 500, "<div id='x'>", "", "</div>",
     "for (var i = 0; i < root.childNodes.length; i++) sum += root.childNodes[i].getAttribute('a').length", 5,
     XmlRoot},
    {"xml_writes", 500, "<div id='x'>", "", "</div>",
     "for (var i = 0; i < root.childNodes.length; i++) root.childNodes[i].setAttribute('a', i)", 3, XmlRoot},
    {"xml_ids", 500, "<div id='x'>", "", "</div>",
     "for (var i = 0; i < all; i++) sum += xml.getElementById(i).name.length", 3, XmlRoot},
    {"xml_names", 500, "<div id='x'>", "", "</div>",
     "for (var i = 0; i < all; i++) xml.getElementsByName('one')[i].setText('new')", 3, XmlRoot},
    {"xml_appends", 500, "<div id='x'>", "", "</div>",
     "for (var i = 0; i < all; i++) { if (xml.getElementById(0)) xml.getElementById(1).setText(i);"
     " root.appendChild(xml.createElement('new')) }",
     3, XmlRoot},
    {"xml_removals", 500, "<div id='x'>", "", "</div>",
     "while (root.childNodes.length) root.removeChild(root.childNodes[0])", 3, XmlRoot},
    {"map_keys", 500, "<div id='x'>", "", "</div>",
     "for (var i = 0; i < map.keys().length; i++) sum += map.get(map.keys()[i]).length", 3, FillMap},
    {"map_writes", 500, "<div id='x'>", "", "</div>",
     "for (var i = 0; i < map.keys().length; i++) map.put(map.keys()[i], 'new')", 3, FillMap},
    {"map_removals", 500, "<div id='x'>", "", "</div>", "while (map.keys().length) map.remove(map.keys()[0])",
     3, FillMap},
    {"proposal_removals", 500, "<input id='x' type='autocompletetext'>", "<option>Proposal #</option>",
     "</input>", "while (x.options.length) x.remove(0)", 3},
    {"list_ids", 500, Rows, "", "",
     "for (var i = 0; i != all; i++) sum += data.getItemById('r' + i).id.length", 3, FillRows},
    {"list_removals", 500, Rows, "", "", "for (var i = 0; i != all; i++) data.removeItemById('r' + i)", 3,
     FillRows},
    {"list_appends", 500, Rows, "", "",
     "for (var i = 0; i != all; i++) { data.appendItem('{\"t\":{\"text\":\"Row\"}}'); data.refreshData() }",
     3, "var data = x.getDataProvider()"},
    {"list_choices", 100, ChoiceRows, "", "",
     "for (var i = 0; i != all; i++) ['here', 'late', 'ill'].forEach(function (id) {"
     " data.setValue(i, id, 'checked', String(id == 'here')) }); data.refreshData()",
     3, FillChoices},
    {"radio_buttons", 200, "<div id='x'>", "<input type='radio' name='r' id='r#' value='#'/>", "</div>",
     "for (var i = 0; i != all; i++) document.getElementById('r' + i).checked = true", 3},
    {"grid_ids", 500, "<grid id='x'>", "<cell id='c#' text='#'/>", "</grid>",
     "for (var i = 0; i != all; i++) sum += x.getCell('c' + i).index", 3},
    {"measures", 200, "<div id='x'>", "<div id='d#'>#</div>", "</div>",
     "for (var i = 0; i != all; i++) { document.getElementById('d' + i).style.height = '30px';"
     " sum += x.style.height.length }",
     3},
    {"draft", 300, "<div id='x'>", "<input type='text' name='f#' value='#'/>", "</div>",
     "if (!savePageData('draft')) throw 'not saved'", 3},
    {"text_area", 20'000, "<textarea id='x'></textarea>", "", "", "x.value = text", 3,
     "var text = ''; for (var i = 0; i != all; i++) text += 'A line\\n'"},
};

std::string numbered(std::string item, int number) {
    for (size_t at = 0; (at = item.find('#', at)) != std::string::npos;)
        item.replace(at, 1, std::to_string(number));
    return item;
}

void run(HtmlPage& page, const std::string& script) {
    if (page.script->callFunction(newString(script))) return;
    std::fprintf(stderr, "The script has failed: %s\n", script.c_str());
    std::exit(1);
}

/// From the script's start to the next frame.
double timeOf(UIWindow& window, const Case& one, int all) {
    std::string markup = std::string("<html><head><script>var sum = 0</script></head><body>") + one.open;
    for (int i = 0; *one.item && i < all; ++i) markup += numbered(one.item, i);
    const JRef<String*> text = newString(markup + one.close + "</body></html>");
    std::vector<double> times;
    for (int time = 0; time < one.runs; ++time) {
        const JRef<HtmlPage*> page = new HtmlPage();
        page->loadFromXhtml(text, true);
        show(window, *page);
        run(*page, "var all = " + std::to_string(all) + ", x = document.getElementById('x');" + one.prepare);
        times.push_back(millisecondsOf([&] {
            run(*page, one.script);
            Display::main().drawIfNeeded();
        }));
        page->getSysView()->removeFromSuperview();
    }
    return middle(times);
}

/// One long line, to the frame that shows it.
double timeOfAlert(int length) {
    std::string text;
    while (static_cast<int>(text.size()) < length) text += "some words ";
    const auto alert = std::make_shared<UIAlertView>("Note", text, nullptr, "OK");
    const double time = millisecondsOf([&] {
        alert->show();
        Display::main().drawIfNeeded();
    });
    alert->dismissWithClickedButtonIndex(0, false);
    return time;
}

/// From a finger in a text area with that many lines to the caret there.
double timeOfTap(UIWindow& window, int lines) {
    const JRef<HtmlPage*> page = new HtmlPage();
    page->loadFromXhtml(newString("<html><head><script>function fill(lines) {"
                                  "document.getElementById('x').value = 'A line\\n'.repeat(lines) }</script>"
                                  "</head><body><textarea id='x' rows='10'/></body></html>"),
                        true);
    show(window, *page);
    run(*page, "fill(" + std::to_string(lines) + ")");
    const CGPoint place =
        page->getElementById(newString("x"))->sysView->convertPointToView({30, 30}, nullptr);
    const double time = millisecondsOf([&] {
        Display::main().touch(UITouchPhase::Began, place);
        Display::main().touch(UITouchPhase::Ended, place);
        Display::main().drawIfNeeded();
    });
    page->getSysView()->removeFromSuperview();
    return time;
}

void print(const char* name, int items, double few, double many) {
    std::printf("{\"case\":\"%s\",\"items\":%d,\"ms\":%.2f,\"growth\":%.1f}\n", name, items, many,
                many / few);
    std::fflush(stdout);
}

}  // namespace

int main(int argc, char** argv) {
    std::string folder = NSFileManager::temporaryFolder() + "/kest-growth-XXXXXX";
    if (!mkdtemp(folder.data())) return 1;
    NSFileManager::setDocumentsFolder(folder);
    const auto window = openWindow();
    const auto isWanted = [&](const char* name) {
        return argc < 2 || std::string_view(name).starts_with(argv[1]);
    };
    if (isWanted("alert")) {
        const double few = timeOfAlert(30'000);
        print("alert", 300'000, few, timeOfAlert(300'000));
    }
    if (isWanted("text_area_tap")) {
        const double few = timeOfTap(*window, 20'000);
        print("text_area_tap", 200'000, few, timeOfTap(*window, 200'000));
    }
    for (const Case& one : Cases) {
        if (!isWanted(one.name)) continue;
        const double few = timeOf(*window, one, one.many), many = timeOf(*window, one, one.many * 10);
        print(one.name, one.many * 10, few, many);
    }
    NSFileManager::removeItem(folder);
}
