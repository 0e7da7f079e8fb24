// Scripts in the running client: errors, alerts with callbacks, timers, pages that open one another, requests
// that nobody holds, and what the garbage collector may and may not take.
#include "event/EventManager.h"
#include "event/OpenPageEvent.h"
#include "html/AlertPage.h"
#include "html/js/ScriptPage.h"
#include "html/js/engine/ScriptClass.h"
#include "html/js/net/AjaxManager.h"
#include "html/js/net/JSAjaxValue.h"
#include "html/view/core/View.h"
#include "kestclient/KestClientMain.h"
#include "os/global/AttributeLink.h"
#include "os/global/Global.h"
#include "platform/loop/RunLoop.h"
#include "view/window/WinManagerModule.h"

class Runtime : public ScriptPage {
  public:
    Runtime() {
        RunLoop::main().useManualClock();
        KestClientMain::getInstance();
        RunLoop::main().runUntilIdle();
    }
    ~Runtime() override {
        page = nullptr;
        KestClientMain::release();
    }

    static ArrayList& alerts() { return WinManagerModule::instance()->getPopPages(); }
    static AlertPage* alert() { return alerts().at<AlertPage*>(alerts().length() - 1); }
    /// The last alert, as "kind title: message", each line break as "|".
    static std::string alertText() {
        if (!alert()) return "none";
        std::string text = std::to_string(alert()->alertType) + " " + alert()->title->str() + ": ";
        for (const char c : alert()->message->str())
            text += c == '\n' ? "|" : c == '\r' ? "" : std::string(1, c);
        return text;
    }
    static void answerAlert(const char* button) {
        const JRef<AlertPage*> kept = alert();
        kept->handleLinkOpen(new AttributeLink(newString(button), LinkTargetBlank), nullptr, false);
        RunLoop::main().step(1);
    }

    /// Opens a page of the app in its window, as a link would.
    void open(const std::string& name, const std::string& script) {
        const std::string markup =
            "<html id='" + name + "'><head><script>" + script + "</script></head><body/></html>";
        auto* event = new OpenPageEvent;
        event->appId = newString("demo@kest");
        event->isNewPage = true;
        event->content = newString(markup);
        event->pageUrl = newString(write("apps/demo@kest/" + name + ".xhtml", markup));
        event->url = newString(file("apps/demo@kest/"));
        EventManager::getInstance()->postEvent(ModuleWindows, event);
        RunLoop::main().step(1);
        page = WinManagerModule::instance()->getActivePage();
        ASSERT_EQ(page->pageId->str(), name);
    }
};

TEST_F(Runtime, aHandlerDeclaresAnewWithEachTap) {
    open("index", "var n = 0");
    for (int tap = 0; tap < 2; ++tap)
        EXPECT_EQ(
            page->script->callFunction(newString("const two = 2; n += two; var left = n // for others")), 1);
    EXPECT_EQ(run("n + ',' + left + ',' + typeof two"), "4,4,undefined");
}

TEST_F(Runtime, errorsNameFileLineAndFunction) {
    open("index", "var x = 1;\nfunction broken() {\n  missing();\n}");
    const std::string start = "3 Javascript error: ReferenceError: ";
    struct {
        const char* handler;
        const char* report;
    } const cases[] = {
        {"broken()",
         "missing is not defined!|File: /Vantro/apps/demo@kest/index.xhtml|Line: 3|Function: broken||"},
        // An error of the handler itself has no line in the page.
        {"\n\nnone()", "none is not defined!|File: /Vantro/apps/demo@kest/index.xhtml|Line: unknown"},
    };
    for (const auto& [handler, report] : cases) {
        EXPECT_EQ(page->script->callFunction(newString(handler)), 0);
        EXPECT_EQ(alertText().substr(0, start.size() + strlen(report)), start + report);
    }
    EXPECT_EQ(page->script->parseScript(newString("var ok = 1;\nvar = 2;")), 0);
    EXPECT_NE(alertText().find("SyntaxError"), std::string::npos) << alertText();
    EXPECT_EQ(page->script->parseScript(nullptr), 1);
}

TEST_F(Runtime, aPageThatNeedsTooMuchMemoryGetsAnAlert) {
    load("");
    EXPECT_EQ(run("(function() { for (var all = [];;) all.push({x: 'y' + all.length}) })()"), "failed");
    EXPECT_NE(alertText().find("out of memory"), std::string::npos) << alertText();
    EXPECT_EQ(run("[1, 2, 3].map(function(x) { return x * 2 })"), "2,4,6") << alertText();
}

TEST_F(Runtime, callTexts) {
    load("",
         "function show() { return arguments.length + [].join.call(arguments, '|') + typeof arguments[0] }"
         "var o = {f: function(x) { return x }}; const fixed = function(x) { return 'const' + x };"
         "function 选(x) { return x }");
    const struct {
        const char* text;
        const char* result;
    } cases[] = {
        {"show()", "1string"},
        {"show('a','b')", "2a|bstring"},
        {"show(\"a\", 1)", "2a|1string"},
        {"show('it''s')", "1it''sstring"},
        {"show('it's red, too', \"C:\\new.txt\")", "2it's red, too|C:\\new.txtstring"},
        {R"(show('O\'Brien','4'))", "2O'Brien|4string"},
        {R"(show("No \"hotel\", no taxi"))", "1No \"hotel\", no taxistring"},
        {R"(show('{"n":"19\" x"}'))", R"(1{"n":"19\" x"}string)"},
        {R"(show("{\"n\":\"19\\\" x\"}"))", R"(1{"n":"19\" x"}string)"},
        {R"(show('C:\dir\', 'x'))", "2C:\\dir\\|xstring"},
        {"show(it's red, 2.5 m)", "2it's red|2.5 mstring"},
        {"show(draft, 2.5)", "2draft|2.5string"},
        {"show(2.5, o.x, [1, 2])", "32.5||1,2number"},
        {"o.f('member')", "member"},
        {"fixed(1)", "const1"},
        {"选('3')", "3"},
        {"show('1.5') + ''", "11.5string"},
    };
    for (const auto& [text, result] : cases) {
        ScriptValue value;
        EXPECT_EQ(page->script->callFunction(newString(text), value), 1) << text;
        EXPECT_EQ(value.text(), result) << text;
    }
    // A failed call by text ends the script that made it.
    EXPECT_EQ(run("(callFunction('missing()'), 'went on')"), "failed");
}

TEST_F(Runtime, alertsCallBack) {
    load("", "var said = '';");
    run("alert('hello')");
    EXPECT_EQ(alertText(), "1 Note: hello");
    answerAlert("script:ok");
    run("confirm('sure?', function() { said += 'yes' }, function() { said += 'no' })");
    EXPECT_EQ(alert()->alertType, AlertAsk);
    JScript::collectGarbage();
    answerAlert("script:cancel");
    run("alert('again', function() { said += 'ok' })");
    answerAlert("script:ok");
    EXPECT_EQ(run("said"), "nook");
    run("alert(1, 2, 3)");
    EXPECT_EQ(alertText().substr(0, 14), "3 Note: alert ");
}

TEST_F(Runtime, timers) {
    load("", "var log = ''; var n = 0;");
    EXPECT_EQ(
        run("setTimeout('log += 1', 1500) + ',' + setInterval(function() { log += 'i' + arguments.length;"
            "if (++n == 2) clearInterval(2) }, 1000)"),
        "1,2");
    JScript::collectGarbage();
    RunLoop::main().step(1.4);
    EXPECT_EQ(run("log"), "i0");
    RunLoop::main().step(5);
    EXPECT_EQ(run("log"), "i01i0");
    EXPECT_EQ(run("clearTimeout(1) + ',' + clearTimeout('x')"), "1,undefined");
    EXPECT_TRUE(page->timers->isEmpty());
    run("setTimeout('missing()', 10)");
    RunLoop::main().step(1);
    EXPECT_EQ(alertText(), "1 tips: execute script error");
    EXPECT_EQ(alerts().length(), 2);
    run("setTimeout(function() { log = 'late' }, 10)");
    const JRef<JScript*> script = page->script;
    page = nullptr;
    RunLoop::main().step(1);  // the page has gone: nothing fires
}

TEST_F(Runtime, errorsInPromisesAreToldUnlessTheyAreCaught) {
    open("index", "async function save() {\n  await null;\n  missing();\n}\nfunction fail() { throw 'no' }");
    struct {
        const char* code;
        const char* report;
    } const cases[] = {
        {"save()",
         "ReferenceError: missing is not defined!|File: /Vantro/apps/demo@kest/index.xhtml|Line: 3"},
        {"Promise.resolve().then(fail)", "uncaught exception: no!"},
        {"new Promise((done, failed) => failed(new Error('late')))", "Error: late!"},
        {"save().catch(() => 0)", ""},
        {"Promise.reject(1).catch(() => 0)", ""},
        {"Promise.all([save(), save()]).then(null, () => 0)", ""},
        {"(async () => { try { await save() } catch (e) {} })()", ""},
    };
    for (const auto& [code, report] : cases) {
        alerts().clear();
        page->script->callFunction(newString(code));
        if (*report)
            EXPECT_NE(alertText().find(report), std::string::npos) << code << ": " << alertText();
        else
            EXPECT_EQ(alertText(), "none") << code;
    }
}

TEST_F(Runtime, aTimerThatFailsLetsTheUserGo) {
    for (const char* start : {"setInterval(function() { missing() }, 100)", "setInterval('missing()', 100)",
                              "(function next() { setTimeout(next, 100); missing() })()"}) {
        load("", "function go() { try { " + std::string(start) + " } catch (e) {} }");
        run("go()");
        RunLoop::main().step(1);
        EXPECT_EQ(alerts().length(), 2) << start;  // the error, and that the script has failed
        while (!alerts().isEmpty()) answerAlert("script:ok");
        RunLoop::main().step(1);
        EXPECT_EQ(alertText(), "none") << start;
    }
    // Also when the words of the error differ each time.
    load("", "var n = 0; function go() { setInterval(function() { throw new Error('no ' + n++) }, 100) }");
    run("go()");
    int answered = 0;
    for (; answered < 20; ++answered) {
        RunLoop::main().step(1);
        if (alerts().isEmpty()) break;
        answerAlert("script:ok");
    }
    EXPECT_LT(answered, 6);
    // In any other way a page may repeat itself, one alert is enough as long as it stands.
    run("(alert('a'), alert('b'), alert('a'), alert('a', function() {}))");
    EXPECT_EQ(alerts().length(), 3) << alertText();
}

TEST_F(Runtime, aPageReachesItsOpener) {
    open("first", "var mark = 'first'; function tell(x) { mark += x; return mark }");
    const JRef<HtmlPage*> first = page;
    EXPECT_EQ(run("openner"), "null");
    open("second", "var mark = 'second';");
    EXPECT_EQ(run("openner.id + openner.mark + openner.callFunction('tell(!)') + openner.document.objName"),
              "firstundefinedfirst!document");
    // Timers of the opener count on their own, and the later of two with one id takes the earlier one's
    // place.
    run("setTimeout('1', 1)");
    first->script->parseScript(newString("setTimeout(\"mark += 'lost'\", 100);"));
    run("openner.setTimeout(\"mark += ',timer'\", 100)");
    JScript::collectGarbage();
    RunLoop::main().step(1);
    ScriptValue mark;
    first->script->callFunction(newString("tell()"), mark);
    EXPECT_EQ(mark.text(), "first!,timer");
    // An error in a call to another page lies where it was made.
    page->script->parseScript(newString("\n\n\n\nopenner.callFunction('missing()');"));
    EXPECT_NE(alertText().find("/second.xhtml|Line: 5|"), std::string::npos) << alertText();
    run("(setStringSession('s', 1), setArraySession('a', [1, null]))");
    EXPECT_EQ(run("getStringSession('s') + getArraySession('a') + getStringSession('x') + "
                  "getArraySession('x').length"),
              "11,nullnull0");
    run("close()");
    RunLoop::main().step(1);
    EXPECT_EQ(WinManagerModule::instance()->getActivePage(), first);
}

TEST_F(Runtime, aPageMayCloseInTheMiddleOfItsScript) {
    open("first", "var ended = 0; function note() { ended++ }");
    const JRef<HtmlPage*> first = page;
    open("second",
         "function end() { openner.setInterval(function() {}, 100); closeTopPage();"
         "document.title = 'gone'; openner.callFunction('note()') }");
    JRef<JScript*> script = page->script;
    page = nullptr;
    script->callFunction(newString("end()"));
    script = nullptr;
    page = WinManagerModule::instance()->getActivePage();
    EXPECT_EQ(page, first);
    EXPECT_EQ(run("ended"), "1");
    // Its function in a timer of the other page ends with it.
    RunLoop::main().step(1);
    EXPECT_TRUE(first->timers->isEmpty());
    EXPECT_EQ(alertText(), "none");
}

TEST_F(Runtime, openingPages) {
    open("first", "var x;");
    write("apps/demo@kest/next.xhtml",
          "<html id='next'><head><script>var p = getParameter('a') + getParameter('b') + "
          "getPushParameters().a;</script></head><body/></html>");
    run("window.open('next.xhtml', true, false, '', \"a=it's&b=base64:aGk=\")");
    RunLoop::main().step(1);
    page = WinManagerModule::instance()->getActivePage();
    ASSERT_EQ(page->pageId->str(), "next");
    EXPECT_EQ(run("p"), "it'shiit's");
    run("openData(\"<html id='data'><body/></html>\", false)");
    RunLoop::main().step(1);
    EXPECT_EQ(WinManagerModule::instance()->getActivePage()->pageId->str(), "data");
    EXPECT_EQ(WinManagerModule::instance()->getActiveWindow()->pages->length(), 2);
}

TEST_F(Runtime, aListIsTheScriptsOwnAndShowsWhatHasChanged) {
    std::string options, boxes;
    for (int i = 0; i < 40; i++) {
        options += "<option value='" + std::to_string(i) + "'>o</option>";
        boxes += "<input type='checkbox' name='c' value='" + std::to_string(i) + "'/>";
    }
    load("<select id='s'>" + options + "</select><div id='d'>" + boxes + "</div>",
         "function Proxy() {} Array.prototype.push = function(x) { this[this.length] = x; return this.length "
         "};"
         "Object.defineProperty(Array.prototype, 'backwards', {get() { return this.reverse() }});"
         "Array.prototype[Symbol.iterator] = function*() { yield null };"
         "function id(name) { return document.getElementById(name) }"
         "function named() { return document.getElementsByName('c') }"
         "function values(list) { return list.slice(0, 3).map(function(one) { return one ? one.value : one "
         "}) }");
    const std::pair<const char*, const char*> cases[] = {
        {"[Array.isArray(s.options), s.options.length, values(s.options), JSON.stringify(s.options).length > "
         "80]",
         "true,40,0,1,2,true"},
        // What is written into one answer isn't in the next.
        {"(l = s.options, l[0] = null, l.reverse(), l.length = 2, [l.length, l[0].value, values(s.options)])",
         "2,39,0,1,2"},
        {"(l = s.options, l.push(1), delete l[0], [l.length, 0 in l, l.indexOf(1), s.options.length])",
         "41,false,40,40"},
        {"(l = s.options, l.sort(function(a, b) { return b.value - a.value }), [values(l), "
         "values(s.options)])",
         "39,38,37,0,1,2"},
        {"[values(s.options.backwards), values(s.options)]", "39,38,37,0,1,2"},
        // One that is held stays as it was, the next one shows the change.
        {"(l = s.options, s.remove(0), [l.length, values(l), s.options.length, values(s.options)])",
         "40,0,1,2,39,1,2,3"},
        {"(l = s.options, n = l.length, o = l[0], s.remove(0), [n, l.length, l[0] === o, values(s.options)])",
         "39,39,true,2,3,4"},
        {"(o = new Option(), o.value = 'x', s.add(o, 0), values(s.options))", "x,2,3"},
        {"(s.length = 20, s.options.length)", "20"},
        {"(l = named(), named()[1].value = 'new', [values(l), values(named())])", "0,new,2,0,new,2"},
        {"(l = named(), id('d').innerHTML = '<input type=\\'text\\' name=\\'c\\' value=\\'t\\'/>',"
         " [l.length, named().length, named()[0].value])",
         "40,1,t"},
        // A text stands among the elements beside it.
        {"(x = new XMLDocument(), x.parseXmlText('<a>t' + '<n/>'.repeat(20) + '</a>'), r = "
         "x.getRootElement(),"
         " l = r.childNodes, r.text = '', [l.length, r.childNodes.length])",
         "21,20"},
        {"(m = new HashMap(), s.options.forEach(function(o, i) { m.put('k' + i, i) }), l = m.keys(), k = "
         "l[0],"
         " m.remove(k), [l.length, l[0] === k, m.keys().length, m.keys().indexOf(k), m.elements().length])",
         "20,true,19,-1,19"},
        // What is written into a copy of something stored changes only that copy.
        {"(s.options.forEach(function(o, i) { document.cache.setCache('k' + i, 'v') }), l = "
         "document.cache.getCaches('k'), l[0].value = '*', [l.length, "
         "document.cache.getCaches('k')[0].value])",
         "20,v"},
        {"(d = 'sys:data/d/', s.options.forEach(function(o, i) { new File(d + i).createFile() }), f = new "
         "File(d),"
         " l = f.list(), new File(l[0]).deleteFile(), [l.length, f.list().length, f.listFiles().length])",
         "20,19,19"},
        {"(l = Object.freeze(s.options), s.remove(0), [Object.isFrozen(l), l.length - s.options.length])",
         "true,1"}};
    run("s = id('s')");
    for (const auto& [expression, expected] : cases) EXPECT_EQ(run(expression), expected) << expression;
}

TEST_F(Runtime, aListThatAScriptHoldsStaysAsItWasWhileElementsGo) {
    // "places" tells which of the first list's elements a list has.
    constexpr char Script[] = R"(
        function places(list) { return '[' + list.map(one => all.indexOf(one)) + ']' }
        function keys(list) { let n = 0; for (const key in list) n += key in list; return n }
        function check() {
            all = list().slice();
            const a = list(); remove(0);
            const b = list(), same = list(); remove(37); list(); remove(5);
            const c = list(); remove(0);
            const d = list(), seen = [a, b, c, d].map(one => one.length);
            seen.push(a[0] === all[0], places(b.slice(0, 2)), places(c.slice(3, 7)), places(c.slice(-2)),
                      places(d.slice(0, 1)), d[0] === list()[0]);
            seen.push(keys(a), Object.keys(b).length, 36 in c, 37 in c, c[37], d.concat(c).length);
            b.reverse(); b.length = 2; b.push(all[0]);
            seen.push(places(b), same.length, places(same.slice(0, 2)), places(list().slice(0, 2)));
            let visited = 0;
            list().forEach(one => { remove(one === list()[0] ? 0 : list().length - 1); visited++ });
            seen.push(visited, list().length);
            seen.push(places(d.slice(0, 2)), d.length, Array.isArray(d), JSON.stringify(a).length > 40);
            return seen.join(' ');
        })";
    struct {
        const char *open, *item, *close, *list, *remove;
    } const kinds[] = {
        {"<select id='x'>", "<option>o</option>", "</select>", "x.options", "x.remove(i)"},
        {"<contextmenu id='x'>", "<option caption='o'/>", "</contextmenu>", "x.options", "x.remove(i)"},
        {"<tree id='x'>", "<item caption='o'/>", "</tree>", "x.childNodes", "x.removeTreeItemAt(i)"},
        {"<table id='x'>", "<tr><td>o</td></tr>", "</table>", "x.rows", "x.deleteRow(i)"},
        {"<album id='x'>", "<photo icon='i' src='s'/>", "</album>", "x.getPhotos()", "x.removePhotoAt(i)"},
        {"<input id='x' type='autocompletetext'>", "<option>o#</option>", "</input>", "x.options",
         "x.remove(i)"},
        {"<div id='x'>", "", "</div>", "root.childNodes", "root.removeChild(root.childNodes[i])"}};
    for (const auto& kind : kinds) {
        std::string items, nodes;
        for (int i = 0; i < 40; i++) {
            items += kind.item;
            if (const size_t at = items.rfind('#'); at != std::string::npos)
                items.replace(at, 1, std::to_string(i));
            nodes += "<n/>";
        }
        load(kind.open + items + kind.close, std::string("function list() { return ") + kind.list +
                                                 " } function remove(i) { " + kind.remove + " }" + Script);
        run("(xml = new XMLDocument(), xml.parseXmlText('<all>" + nodes +
            "</all>'), root = xml.getRootElement(), x = document.getElementById('x'), 0)");
        EXPECT_EQ(run("check()"),
                  "40 39 37 36 true [1,2] [4,5,7,8] [37,39] [2] true 40 39 true false  73 [39,38,0] 39 [1,2] "
                  "[2,3] 36 0 [2,3] 36 true true")
            << kind.list;
    }
}

TEST_F(Runtime, aFormKeepsWhatScriptsGiveItWhileItStands) {
    load("<div id='box'><form id='f'/></div>");
    run("document.getElementById('f').success = function() { return 'heard' }");
    JScript::collectGarbage();
    EXPECT_EQ(run("document.getElementById('f').success()"), "heard");
    const WeakRef<View> form = page->getElementById(newString("f")).get();
    run("document.getElementById('box').innerHTML = ''");
    JScript::collectGarbage();
    EXPECT_FALSE(form);
}

TEST_F(Runtime, aRequestThatNobodyHoldsStillReportsBack) {
    load("", "var got = '';");
    run("(function() { var x = new XMLHttpRequest(); x.open('POST', 'http://server/a', true);"
        "x.onreadystatechange = function(o) { got += this.readyState + o.responseText + o.status };"
        "x.send('d'); new Ajax('u', 'get', '', function(a) { got += a.objName + a.getStringData('s') "
        "}).send() })()");
    JScript::collectGarbage();
    const int nextSession = Global::getGlobal()->getDlgId();
    HttpRspEvent answer;
    answer.body->append("text");
    answer.refId = nextSession - 2;
    AjaxManager::getInstance()->processAjaxResponse(answer);
    answer.refId = nextSession - 1;
    AjaxManager::getInstance()->processAjaxRsp(answer);
    EXPECT_EQ(run("got"), "4text200vantroajax");
}

namespace {
/// Looks at the native side of the object that a script passes.
struct Probe : Object {
    static inline WeakRef<AjaxValueInfo> record;
    static const ScriptClass probeClass;
};
const ScriptClass Probe::probeClass{
    .name = "Probe",
    .methods = {{"look(view)",
                 [](Probe&, ScriptCall& call) {
                     Probe::record = call[0].native<JSAjaxValue>()->info.get();
                 }}},
};
}  // namespace

TEST_F(Runtime, aRequestAndItsOwnFunctionAreFreedTogether) {
    load("",
         "function look(probe) { var a = new Ajax('u', 'get', '', function() { return a }); probe.look(a) }");
    page->script->callJSFunction(newString("look"), {Probe::probeClass.of(new Probe)});
    ASSERT_TRUE(Probe::record);
    JScript::collectGarbage();
    EXPECT_FALSE(Probe::record);
}

namespace {
/// What a document or an answer holds, of which the script engine knows nothing.
struct Heavy : Object {
    static inline int alive = 0;
    static inline const ScriptClass heavyClass{.name = "Heavy"};
    Heavy() { ++alive; }
    ~Heavy() override { --alive; }
    std::string content = std::string(8 << 20, 'x');
};
}  // namespace

/// As one on a wall does all night.
TEST_F(Runtime, aPageThatAsksAgainAndAgainFillsNoMemory) {
    load("", "function take(answer) {}");
    for (int times = 0; times < 60; ++times) {
        page->script->callJSFunction(newString("take"), {Heavy::heavyClass.of(new Heavy)});
        RunLoop::main().step(1);
        EXPECT_LT(Heavy::alive, 20);
    }
}

TEST_F(Runtime, functionsOfAPageThatIsGoneAreEmpty) {
    load("", "function f() { return 1 }");
    const ScriptObject kept = page->script->globalFunction(newString("f"));
    EXPECT_TRUE(kept.call());
    page = nullptr;
    EXPECT_FALSE(kept);
    EXPECT_FALSE(kept.call());
}
