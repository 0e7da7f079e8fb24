// Pages and apps that are missing, broken or gone too early, and links that must arrive as they were written.
#include "conn/AuthenticationManager.h"
#include "support/RunningClient.h"
#include "view/window/WinManagerModule.h"

namespace {

class Mishaps : public RunningClient {
  public:
    static std::string withScript(const std::string& head, const std::string& body) {
        return "<html><head><title show=\"false\"/>" + head + "</head><body>" + body + "</body></html>";
    }
    static CGRect frameOf(const std::string& text) {
        for (const ScreenView& view : screenViews())
            if (view.text == text) return view.frame;
        return {};
    }
};

}  // namespace

TEST_F(Mishaps, aMissingPageHasAWayBack) {
    install("notes@acme", {{"index", "<body>home</body>"}});
    start();
    open("notes@acme", "index");
    install("other@acme", {{"index", "<html><body></div></html>"}});
    open("other@acme", "index");
    tap("OK");
    EXPECT_EQ(texts(), "Page not found");
    command(R"({"do":"tap","x":20,"y":42})");
    wait();
    EXPECT_EQ(texts(), "home");
}

TEST_F(Mishaps, anAppThatHasGoneLeavesNoEmptyScreenWhenItStartsAnew) {
    for (const char* app : {"notes@acme", "gone@acme"})
        install(app, {{"index", std::string("<body>") + app + "</body>"}});
    start();
    for (const char* app : {"notes@acme", "gone@acme"}) open(app, "index");
    NSFileManager::removeItem(file("apps/gone@acme"));
    script("open('script:reloadapp')");
    wait();
    EXPECT_EQ(texts(), "notes@acme");
}

TEST_F(Mishaps, theLogNamesFileLineAndReason) {
    install("notes@acme", {{"index", withScript("\n<script src=\"gone.js\"/>", "\n<dvi/>")},
                           {"open", "<body>\n<div>\n</body>"},
                           {"bare", "<body>\nsalt & pepper</body>"},
                           {"quotes", "<body id=a/>"},
                           {"files", withScript("<link href=\"gone.css\"/><link href=\"look.css\"/>",
                                                "<img src=\"gone.png\"/><gmap/><gmap database=\"stock\"/>")},
                           {"parts", withScript("", "<page url=\"part.xhtml\" show=\"true\"/>")},
                           {"pop", withScript("<script>\nfunction f() { nix() }</script>", "")},
                           {"calls", withScript("<script>\nfunction f() { new Ajax('a', 'get'); log('a', 1) }"
                                                "\nf()</script>",
                                                "")}});
    write("apps/notes@acme/page/look.css",
          "@media print {\n.a { color:#ff0000 } }\n@media screen { .a { color:#ff0000 }\n/* one * / .a { }");
    write("apps/broken@acme/config.xml", "<config>\n<appid>broken@acme</config>");
    install("tea@acme", {{"index", "<body/>"}},
            R"(<pagenoexist src="gone.xhtml"/><faultconfig src="faults.xml"/>)");
    write("apps/tea@acme/faults.xml",
          "<f><fault><code>7</code><nextaction>login.xhtml</nextaction></fault></f>");
    start();
    open("tea@acme", "index");
    for (const char* page : {"index", "open", "bare", "quotes", "calls", "parts", "files"})
        open("notes@acme", page);
    script(
        "open('script:gohomme?to=me'); open('script:popmenu(nix)'); open('script:srvmng.open?id=nix');"
        "open('open:gone.txt'); open('gone.xhtml')");
    wait();
    script("open('lost.xhtml', true, true)");
    script("open('pop.xhtml?a=1', true, true)");
    wait();
    script("f()");
    const std::string log = read("kestclient.log");
    for (const char* line :
         {"notes@acme/page/index.xhtml, line 2: the script file gone.js is missing",
          "notes@acme/page/index.xhtml, line 3: the tag <dvi> is unknown",
          "notes@acme/page/open.xhtml, line 3: </body> stands where <div> is still open",
          "notes@acme/page/bare.xhtml, line 2: an \"&\" begins no known reference",
          "notes@acme/page/quotes.xhtml, line 1: in <body> a value is not in quotes",
          "isShowProgress?}) is called with 2 arguments. File: "
          "/Vantro/apps/notes@acme/page/calls.xhtml Line: 2 Function: f",
          "window.log(text) is called with 2 arguments. File: ",
          "notes@acme/page/files.xhtml: the file notes@acme/page/gone.css can't be read",
          "notes@acme/page/files.xhtml: the file notes@acme/page/gone.png can't be read",
          "notes@acme/page/files.xhtml: the file stock can't be read",
          "notes@acme/page/look.css, line 1: all in \"@media print\" is left out",
          "line 3: all in \"@media screen\" is left out, up to the end: a \"}\" is missing",
          "notes@acme/page/look.css, line 4: a comment has no end",
          "notes@acme/page/parts.xhtml: the file part.xhtml can't be read",
          "notes@acme/page/files.xhtml: the file notes@acme/page/gone.xhtml can't be read",
          "notes@acme/page/files.xhtml: the file notes@acme/page/lost.xhtml can't be read",
          "/notes@acme/page/pop.xhtml Line: 2 ",
          "There is no command \"script:gohomme\"",
          "notes@acme/page/files.xhtml has no contextmenu \"nix\"",
          "notes@acme/page/files.xhtml: the file gone.txt can't be read",
          "The list of the server's apps has no \"nix\"",
          "tea@acme/config.xml: \"gone.xhtml\" leads nowhere: write \"res:gone.xhtml\"",
          "tea@acme/faults.xml: \"login.xhtml\" leads nowhere",
          "broken@acme/config.xml, line 2: </config> stands where <appid> is still open"})
        EXPECT_NE(log.find(line), std::string::npos) << line;
}

TEST_F(Mishaps, theLogTellsWhatMarkupHasInVain) {
    const std::pair<const char*, const char*> lines[] = {
        {"<html xmlns=\"http://www.w3.org/1999/xhtml\" style=\"opacity:0.7\"><head>", ""},  // a pop-up's
        {"<meta http-equiv=\"Content-Type\" content=\"text/html; charset=UTF-8\"/><style>", ""},
        {"/* two", ""},
        {"lines */ .a { colour:red }", "there is no style \"colour\""},
        {"div p { color:red }", "the rule for \"div p\" is left out"},
        {".b { color #ff0000 } </style>", "\"color #ff0000\" has no colon"},
        {"<style><!-- .b { color:#ff0000 } --></style>",
         "the rules in a comment of the <style> are left out"},
        {"</head><body>", ""},
        {"<div style=\"color:redd\"/>", "\"redd\" is no value for \"color\""},
        {"<p style=\"font-size:30px\">a</p>", "\"30px\" is no value for \"font-size\""},
        {"<div style=\"border-radius:1em\"/>", "\"1em\" is no value for \"border-radius\""},
        {"<div style=\"display:flex\"/>", "\"flex\" is no value for \"display\""},
        {"<div style=\"opacity:0.5\"/>", "there is no style \"opacity\""},
        {"<div style=\"margin:4dp 2cm;color:#ffffff;padding:5% 0\"/>", "\"2cm\" is no value for \"margin\""},
        {"<div onclik=\"f()\" id=\"a\"/>", "<div> has no attribute \"onclik\""},
        {"<artfont fill=\"#ff0000\">a</artfont>", "<artfont> has no attribute \"fill\": it is a style"},
        {"<ul><li onclick=\"f()\">a</li></ul>", "<li> has no attribute \"onclick\""},
        {"<span onclick=\"f()\">text</span>", "<span> has no attribute \"onclick\""},
        {"<button>Save</button>", "a <button> shows no text but its \"value\""},
        {"<checkbox/>", "a <checkbox> has no effect here"},
        {"<label>Name <input type=\"text\"/></label>", "a <input> shows nothing in a <label>"},
        {"<select><optgroup><option>A</option></optgroup></select>",
         "a <optgroup> shows nothing in a <select>"},
        {"<table><tr><td width=\"50%\">a</td></tr></table>", "<td> has no attribute \"width\""},
        {"<input type=\"number\"/>", "there is no <input> of the type \"number\""},
        {"<object type=\"datetime\"/>", "there is no <object> of the type \"datetime\""},
        {"<object type=\"date\" value=\"2026-12-27 00:00:00\"/>", "this date becomes the present one"},
        {"<object type=\"time\" value=\"02:30 PM\"/>", "this time becomes the present one"},
        {"<object type=\"date\" format=\"DD.MM.YYYY\"/>", "the format of a date is "},
        {"<input type=\"text\" validate=\"email&amp; required\"/>", "there is no validate=\" required\""},
        {"<div class=\"a\" id=\"b\" class=\"c\"/>",
         "<div> has no attribute \"class\" beside another \"class\""},
        {"<grid><item text=\"A\"/></grid>", "a <item> shows nothing in a <grid>"},
        {"<jiugong><cell text=\"A\"/></jiugong>", "nothing stands in this <cell>"},
        {"<listitem type=\"oneline\">Tea</listitem>", "a <listitem> shows no text but its \"caption\""},
        {"<form onchange=\"f()\"/>", "<form> has no attribute \"onchange\""},
        {"<form onstop=\"f()\"/>", "<form> has no attribute \"onstop\""},
        {"<page oninactivate=\"f()\">a</page>", "<page> has no attribute \"oninactivate\""},
        {"<textarea maxlength=\"9\"/>", "<textarea> has no attribute \"maxlength\""},
        {"<a href=\"next.xhtml\" onclick=\"save()\">a</a><a href=\"#\" onclick=\"save()\">b</a>",
         "<a> has no attribute \"onclick\" beside \"href\""},
        {"<script>f()</script>", "a <script> has no effect here"},
        {"<hdiv isup=\"true\">a</hdiv>", "this <hdiv> must stand first"},
        {"<hdiv>a</hdiv>", "this <hdiv> must stand last"},
        {"<list><div data-role=\"listitem\" style=\"margin:9dp\"/></list></body></html>",
         "the margin of a list's template"},
        {"<script>f()</script>", "what stands behind </html> is left out"},
    };
    std::string page;
    for (const auto& [markup, fault] : lines) page += std::string(markup) + "\n";
    install("notes@acme", {{"index", page}});
    start();
    open("notes@acme", "index");
    script("document.getElementById('a').innerHTML = '<h1>new</h1>'");
    const std::string log = read("kestclient.log");
    int number = 0, told = 1;
    for (const auto& [markup, fault] : lines) {
        ++number;
        if (!*fault) continue;
        ++told;
        EXPECT_NE(log.find("notes@acme/page/index.xhtml, line " + std::to_string(number) + ": " + fault),
                  std::string::npos)
            << markup;
    }
    EXPECT_NE(log.find("in the markup of a script: the tag <h1> is unknown"), std::string::npos);
    size_t all = 0;
    for (size_t at = 0; (at = log.find("notes@acme/page/index.xhtml", at)) != std::string::npos; ++at) ++all;
    EXPECT_EQ(all, size_t(told)) << "what is right is left alone\n" << log;
}

TEST_F(Mishaps, theLogTellsWhatScriptsDoInVain) {
    install(
        "notes@acme",
        {{"index", withScript("",
                              "<div id=\"a\"/><input type=\"button\" id=\"b\"/><input type=\"text\" "
                              "id=\"t\"/><object type=\"date\" id=\"d\"/><list id=\"l\"><div "
                              "data-role=\"listitem\"><font id=\"title\"/></div></list><list id=\"bare\"/>"
                              "<p id=\"p\">a</p><ul><li id=\"li\">a</li></ul><select id=\"s\"><option "
                              "value=\"a\">A</option></select><form id=\"f\"><input type=\"checkbox\" "
                              "id=\"c\" name=\"c\" checked=\"true\"/></form>")}});
    start();
    open("notes@acme", "index");
    const std::pair<const char*, const char*> cases[] = {
        {"document.getElementById('a').textContent = 'x'", "div has no \"textContent\""},
        {"document.getElementById('li').innerHTML = 'x'", "<li> has no \"innerHTML\""},
        {"document.getElementById('p')", "Scripts can't reach a <p>"},
        {"document.getElementById('a').onclick = () => 1", "div has no \"onclick\""},
        {"document.getElementById('b').onclick = () => 1", "button.onclick takes no function"},
        {"document.getElementById('t').onchange = 'f()'", "text.onchange has no effect"},
        {"document.getElementById('a').style = 'color:#f00'", "div.style can't be set"},
        {"document.getElementById('b').disabled = 1", "true or false is needed, not a number"},
        {"document.getElementById('b').disabled = 'yes'", "true or false is needed, not a text"},
        {"document.getElementById('b').disabled = void 0", "button.disabled takes no undefined"},
        {"document.getElementById('t').value = null", "text.value takes no null"},
        {"document.getElementById('s').value = 'b'", "This select has no option with that value"},
        {"document.getElementById('s').selectedIndex = -1", "This select has no such option"},
        {"document.getElementById('s').add({text: 'b'})", "An object made by new is needed here"},
        {"document.getElementById('s').adds([{text: 'b'}])", "An object made by new is needed here"},
        {"util.openApp('tea@acme', {key: 'id', value: '7'})", "A list is needed: write [option]"},
        {"document.getElementById('f').getSubmitData()", "a ticked checkbox without a \"value\""},
        {"var box = document.getElementById('c'); box.disabled = true; box.checked = false",
         "A locked checkbox or radio button keeps its tick"},
        {"util.browser('www.acme.example')", "a web address needs its http://"},
        {"confirm('Delete?')", "confirm doesn't wait for an answer"},
        {"document.getElementById('a').style.color = 'redd'", "\"redd\" is no value for \"color\""},
        {"document.getElementById('a').setAttribute('class', 'b')", "there is no style \"class\""},
        {"new CameraWindow().onCallback = 'saved'", "A function is needed, not \"saved\""},
        {"setTimeout(void 0, 5)", "A timer needs a function"},
        {"new Ajax({url: 'x', successFunction: 'shown'})", "There is no function \"shown\""},
        {"new DirectAjax({url: 'x', data: {a: 1}})", "The data of a request is a text"},
        {"new Ajax({url: 'x', success: shown => 1})", "new Ajax has no option \"success\""},
        {"new DirectAjax({url: 'x', method: 'PUT'}).send()", "Requests know GET and POST alone"},
        {"new DirectDownload({url: 'x'})", "new DirectDownload needs the option \"path\""},
        {"util.addFormSubmitJob({url: 'acme.example', data: [{name: 'a'}]})",
         "its \"url\" is no web address"},
        {"util.addFormSubmitJob({url: 'http://h/', data: {shelf: 'A'}})", "\"data\" is a list of fields"},
        {"util.addFormSubmitJob({url: 'http://h/', data: [{name: 'hours', value: Number('7,5')}]})",
         "The field \"hours\" goes empty"},
        {"util.addFormSubmitJob({url: 'http://h/', data: [{name: 'plan', value: util.getAppPath() + "
         "'/page/index.xhtml'}]})",
         "The field \"plan\" goes as the path of a file"},
        {"var settings = util.getSetting(), port = settings.port; settings.port = 9001",
         "From now on all apps use this server"},
        {"settings.port = port; saveCtrlData('d', 'shelf')", "this page has no field \"shelf\""},
        {"document.getElementById('l').getDataProvider().getValue(0, 'count', 'value')",
         "The list has no \"count\" in its row 0"},
        {"document.getElementById('bare').getDataProvider()", "no child with data-role=\"listitem\""},
        {"document.getElementById('l').getDataProvider().appendItem('Tea')", "The list can't read this item"},
        {"new Date(2026, 11, 27)", "Date reads only texts such as"},
        {"new Date('2026-12-27') < new Date()", "A Date is no number"},
        {"document.getElementById('f').onsubmit = () => false", "form has no \"onsubmit\""},
        {"new JsonArray().put({name: 'Tea'})", "A JsonArray takes only a Json"},
        {"document.getElementById('d').value = '27.12.2026'", "This date becomes the present one"},
        {"var rows = document.getElementById('l').getDataProvider(); rows.addItemObj({titel: {text: 'a'}}); "
         "rows.addItemObj({title: 'a'}); rows.refreshData()",
         "the template of a list has no element \"titel\""},
        {"1", "an item of a list needs {title: {text: ...}}"},
        {"new DB().query('select 1')", "The database refuses: it isn't open"},
        {"db = new DB(); db.open('a.db'); db.execute('create table a(b unique)')", ""},
        {"db.query('select b from a where b = secret')", "no such column, at character 27 of the statement"},
        {"db.execute(\"insert into a values('it's secret')\")", "syntax error, at character 26"},
        {"db.execute('select 1; /* both? */ select 2')", "runs only the first of these statements"},
        {"db.execute()", "there is no statement"},
        {"new DataBase().db_open('b.db', true, 'secret')", "The third argument of db_open is a folder"},
        {"new XMLHttpRequest().open('get', 'http://x/a.txt', false)", "A request never waits"},
        {"['select 1'].forEach(db.execute)", "DB.execute(sql) is called without its object"},
        {"var {getCache} = document.cache; getCache('a')",
         "cache.getCache(key) is called without its object"},
        {"db.query(\"select value from (select '[1]' j union all select '' order by 1 desc), json_each(j)\")",
         "malformed JSON"},
        {"var d = new DataBase(); d.db_open('a.db', true); d.db_rekey('key')", "keeps its old key"},
        {"db.transaction('select 1')", "A list is needed"},
        {"db.execute('begin'); db.execute('commit')", ""},
        {"db.execute('begin')", "has no \"commit\" yet"},
        {"db.execute('rollback')", ""},
        {"util.getRecord().maxtime = 5400", "can't last \"5400\" seconds"},
        {"db.insert('a', ['b'], [1]) + db.insert('a', ['b'], [1])", "UNIQUE constraint failed: a.b"},
        {"db.insert('a', ['b'], [{c: 1}])", "An object arrives here as"},
    };
    testing::internal::CaptureStderr();
    for (const auto& [code, line] : cases) {
        script(code);
        wait();
        EXPECT_NE(read("kestclient.log").find(line), std::string::npos) << code;
    }
    script("open('sendsms:5550199:true:secret'); open('javascript:nix(\"secret\")')");
    wait();
    const std::string log = read("kestclient.log");
    for (const char* line : {"link is sendsms:", "link is javascript:nix", "nix is not defined"})
        EXPECT_NE(log.find(line), std::string::npos) << line;
    for (const char* secret : {"secret", "5550199"}) EXPECT_EQ(log.find(secret), std::string::npos) << secret;
    EXPECT_EQ(testing::internal::GetCapturedStderr().find("secret"), std::string::npos);
}

TEST_F(Mishaps, aStyleSheetMayComeFromAnOldEditor) {
    write("apps/notes@acme/page/old.css", ".\xD6\xD0 { display: none }");
    install("notes@acme",
            {{"index", withScript("<link href='old.css'/>", "<div class='中'>gone</div>here")}});
    start();
    open("notes@acme", "index");
    EXPECT_EQ(paintedTexts(), "here");
}

TEST_F(Mishaps, scriptsKeepTheirTextsAndTheirNames) {
    install("notes@acme", {{"plain", "<body/>"}});
    write("apps/notes@acme/page/old.js", "// \xD6\xD0\xCE\xC4\nvar old = '\xD6\xD0';");
    install(
        "notes@acme",
        {{"index", withScript("<script src=\"old.js\"/><script>var got, self = 1, localcache = 2;</script>",
                              R"x(<div onclick="var o={k:1};got=String('a\nb')">go</div>)x")}});
    start();
    open("notes@acme", "index");
    tap("go");
    EXPECT_EQ(script("[old, got.length, self, localcache, typeof localCache, window === this]"),
              "中,3,1,2,object,true");
    install("notes@acme",
            {{"own",
              withScript("<script>var id = 7, objName = 8, n = 0, name = ['Ann']; var log = function(text) {"
                         "Log.i('own', text); return ++n }</script>",
                         "<div href='javascript:id = id == 7 ? \"a\\tb\" : 0'>link</div>"
                         "<div onclick='JavaScript:objName=objName+1'>click</div>")}});
    open("notes@acme", "own");
    tap("link");
    tap("click");
    EXPECT_EQ(script("[log('a'), log('b'), log('c'), id.length, objName, name.length]"), "1,2,3,3,9,1");
    open("notes@acme", "plain");
    EXPECT_EQ(script("Log.i('first', ''); log = text => text + '!'; log(Log.i('own', ''))"), "undefined!");
    open("notes@acme", "plain");
    EXPECT_EQ(script("window.name; var self = 3; self"), "3");
}

TEST_F(Mishaps, queriesArriveUntouched) {
    install("notes@acme", {{"index", "<body/>"}, {"next", "<body/>"}});
    start();
    for (const std::string value : {"http://h/x", "a/../../../../../../c", "a//b/./"}) {
        const std::string query = "u=" + value;
        for (const std::string& arguments :
             {"'next.xhtml?" + query + "'", "'next.xhtml?" + query + "', true, true",
              "'next.xhtml?a=1', true, false, '', '" + query + "'",
              "'next.xhtml?a=1', true, true, '', '" + query + "'"}) {
            open("notes@acme", "index");
            script("open(" + arguments + ")");
            wait();
            EXPECT_EQ(script("getParameter('u')"), value) << arguments;
        }
    }
}

TEST_F(Mishaps, markupFromAScriptFindsThePagesBesideIt) {
    install("notes@acme", {{"index", "<body/>"}, {"next", "<body>next</body>"}});
    start();
    open("notes@acme", "index");
    script("openData('<html><body><a href=\"next.xhtml\">on</a></body></html>', true)");
    wait();
    tap("on");
    EXPECT_EQ(texts(), "next");
}

TEST_F(Mishaps, aPageMayCloseItselfWhileItLoads) {
    install("notes@acme",
            {{"index", "<body>home</body>"}, {"shy", withScript("<script>closeTopPage()</script>", "shy")}});
    install("other@acme", {{"index", withScript("<script>closeTopPage()</script>", "shy")}});
    start();
    open("notes@acme", "index");
    open("notes@acme", "shy");
    EXPECT_EQ(texts(), "home");
    open("other@acme", "index");
    EXPECT_EQ(texts(), "home");
}

TEST_F(Mishaps, aScriptThatClosesPagesInTheMiddleLeavesNoDeadScreen) {
    const std::string closes = "changed = closeTopPage", still = "style='openanimation:none'";
    const struct {
        std::string scripts;
        const char *beforeTyping, *then, *tapped, *seen;
        std::string root = "";
    } cases[] = {
        {closes, "", "open('next.xhtml')", "", "x | foot"},
        {closes, "", "open('next.xhtml')", "", "x | foot", still},
        {closes, "", "open('next.xhtml', false)", "", "x | foot"},
        {closes, "", "open('next.xhtml', true, true)", "", "x | foot"},
        {closes, "$('d').show(); $('inside').setFocus()", "", "Done", "home"},
        {"changed = function() { $('box').innerHTML = '' }",
         "open('script:popmenu(menu)'); setTimeout(function() { $('t').setFocus() }, 500)", "", "foot",
         "x | foot"},
        {"ends = closeTopPage", "", "open('next.xhtml', false)", "", "home", still},
    };
    start();
    for (const auto& one : cases) {
        SCOPED_TRACE(one.scripts + one.beforeTyping + one.then + one.root);
        const std::string begin = "<html " + one.root + "><head><title show='false'/>";
        install("notes@acme",
                {{"index", "<body>home</body>"},
                 {"next", begin + "</head><body>next</body></html>"},
                 {"edit", begin +
                              "<script>var ends = function() {}, changed = ends;"
                              "function $(id) { return document.getElementById(id) }" +
                              one.scripts +
                              "</script></head><body ondestroy='ends()'><div id='box'><contextmenu id='menu' "
                              "showtype='menu'><option caption='one' onclick='ends()'/></contextmenu></div>"
                              "<input type='text' id='t' onchange='changed()'/></body><footer>foot</footer>"
                              "<dialogset><dialog id='d' oktext='Done' style='width:200px;height:200px'>"
                              "<input type='text' id='inside' onchange='changed()'/></dialog></dialogset>"
                              "</html>"}});
        open("notes@acme", "index");
        open("notes@acme", "edit");
        script("$('t').setFocus()");
        script(one.beforeTyping);
        wait();
        command(R"({"do":"type","text":"x"})");
        script(one.then);
        if (*one.tapped) tap(one.tapped);
        wait(2000);
        command(R"({"do":"gc"})");
        EXPECT_EQ(paintedTexts(), one.seen);
        open("notes@acme", "next");
        EXPECT_EQ(paintedTexts(), "next");
    }
}

TEST_F(Mishaps, aPageMayCloseTheTopOneAsItsSizeChanges) {
    const auto page = [](const std::string& root, const std::string& body) {
        return "<html " + root +
               "><head><title show='false'/><script>var times = 0;"
               "function resized() { if (++times == 1) closeTopPage() }</script></head>" +
               body + "</html>";
    };
    install("notes@acme",
            {{"index", "<body>home</body>"},
             {"below", page("", "<body onresize='resized()'>below</body>")},
             {"lying", page("orientation='land'", "<body>lying</body>")},
             {"panel",
              page("type='pop' orientation='land' style='width:200dp;height:200dp'", "<body>panel</body>")}},
            "<access orientation='both'/>");
    start();
    for (const char* lying : {"lying", "panel"}) {
        open("notes@acme", "index");
        open("notes@acme", "below");
        open("notes@acme", lying);
        wait(2000);
        EXPECT_EQ(paintedTexts(), "below") << lying;
        script("closeTopPage()");
        wait();
        EXPECT_EQ(paintedTexts(), "home") << lying;
    }
}

TEST_F(Mishaps, anAppMayCloseAsItComesToTheFront) {
    install("notes@acme", {{"index", "<body>home</body>"}});
    install("other@acme", {{"index", "<body>first</body>"}});
    start();
    open("other@acme", "index");
    open("notes@acme", "index");
    install("other@acme", {{"index", withScript("<script>closeTopPage(); closeTopPage()</script>", "shy")}});
    script("util.openApp('other@acme')");
    wait();
    EXPECT_EQ(texts(), "home");
}

TEST_F(Mishaps, anAppKeepsItsRulesAndWakesWhenAnotherCloses) {
    install("notes@acme", {{"index", "<body onstart=\"this.starts = (this.starts || 0) + Number(1)\"/>"}},
            R"(<faultconfig src="res:faults.xml"/><pagenoexist src="res:page/index.xhtml"/>)");
    write("apps/notes@acme/faults.xml", "<faults><fault><code>7</code></fault></faults>");
    install("other@acme", {{"index", "<body/>"}});
    const auto hasItsRules = [] {
        return bool(AuthenticationManager::getInstance()->getAttributeFromCode(newString("notes@acme"), 7));
    };
    start();
    open("notes@acme", "index");
    open("other@acme", "index");
    script("close()");
    wait();
    EXPECT_EQ(script("starts"), "2");
    EXPECT_TRUE(hasItsRules());
    script("open('script:reloadapp'); open('script:reloadapp')");
    wait();
    EXPECT_EQ(script("starts"), "1");
    EXPECT_TRUE(hasItsRules());
    script("close()");
    wait();
    EXPECT_FALSE(WinManagerModule::instance()->findWindow(newString("notes@acme"))) << "two home pages";
}

TEST_F(Mishaps, aRelativePopUpStandsWhereTheFingerLifted) {
    install(
        "notes@acme",
        {{"index", R"x(<body><div style="height:400" onclick="open('tip.xhtml',true,true)"/></body>)x"},
         {"tip",
          R"(<html type="pop" style="location:relative;width:100;height:60"><head><title show="false"/></head><body>tip</body></html>)"}});
    start();
    open("notes@acme", "index");
    command(R"({"do":"tap","x":150,"y":250})");
    wait();
    EXPECT_NEAR(frameOf("tip").origin.x, 150, 12);
    EXPECT_NEAR(frameOf("tip").origin.y, 250, 24);
}

TEST_F(Mishaps, aLongAlertScrollsToItsEnd) {
    install("notes@acme", {{"index", "<body/>"}});
    start();
    open("notes@acme", "index");
    std::string message;
    for (int i = 0; i < 60; i++) message += "Is the server running? ";
    script("alert('" + message + "')");
    wait();
    for (int i = 0; i < 12; i++) command(R"({"do":"drag","from":[160,340],"to":[160,120],"ms":200})");
    wait(3000);
    const CGRect text = frameOf(message);
    EXPECT_GT(text.size.height, 480);
    EXPECT_LE(text.origin.y + text.size.height, frameOf("OK").origin.y);
}

TEST_F(Mishaps, aFaultIsToldOnceThoughAnotherAppHasOpened) {
    for (const std::string app : {"notes@acme", "tea@acme"}) install(app, {{"index", "<body/>"}});
    start();
    for (const std::string app : {"notes@acme", "tea@acme"}) {
        open(app, "index");
        script("alert('No server')");
        wait();
    }
    tap("OK");
    wait();
    EXPECT_EQ(texts(), "");
}

TEST_F(Mishaps, pagesThatOpenEachOtherForEverCanBeLeft) {
    const auto page = [](const std::string& name, const std::string& handler) {
        return "<html><head><title show='false'/></head><header><titlebar title='a' iconhref='script:close' "
               "hidericon='true'/></header><body " +
               handler + ">" + name + "</body></html>";
    };
    install("notes@acme", {{"index", "<body>home</body>"},
                           {"orders", page("orders", "onstart=\"open('login.xhtml')\"")},
                           {"login", page("login", "onload='close()'")},
                           {"one", page("one", "onload=\"open('two.xhtml', false)\"")},
                           {"two", page("two", "onstart=\"open('one.xhtml', false)\"")},
                           {"self", page("self", "onstart=\"open('self.xhtml')\"")}});
    start();
    open("notes@acme", "index");
    for (const std::string first : {"orders", "one", "self"}) {
        script("open('" + first + ".xhtml')");
        wait(6000);
        for (int taps = 0; taps < 15 && texts() != "home"; ++taps) {
            command(R"({"do":"tap","x":20,"y":42})");
            wait(410);
        }
        wait(3000);
        EXPECT_EQ(texts(), "home") << first;
    }
    for (const char* name : {"orders", "login", "one", "two", "self"})
        EXPECT_NE(read("kestclient.log").find(std::string(name) + ".xhtml and others open"),
                  std::string::npos);
}
