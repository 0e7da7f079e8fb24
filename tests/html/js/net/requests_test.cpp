// Requests that page scripts send, all the way to a server and back into their functions.
#include "conn/ConnectedClient.h"
#include "html/js/engine/JScript.h"

class ScriptRequests : public ConnectedClient {};

TEST_F(ScriptRequests, bringTheirAnswersBack) {
    serve("files/a.txt", "\xEF\xBB\xBFserved");  // marked as UTF-8
    serve("files/b.bin", std::string("a\0\xff", 3));
    serve("files/c.txt", "\xD6\xD0");
    serve("files/d.txt", "\xD6\xD0");
    serve("files/e.txt", "");
    server.addRule({.when = {{"path", "/d.txt"}}, .headers = {{"Content-Type", "text/plain; charset=GBK"}}});
    write("apps/notes/up.txt", "uploaded");
    JRef<HtmlPage*> page = new HtmlPage(newString("notes"));
    page->loadFromXhtml(
        newString("<html><head><script>var got; function ok(a) { got = a.status + '|' + "
                  "a.responseText } function bad(a) { got = 'failed ' + a.status } function saved(a) "
                  "{ got = a.path.split('/').slice(-2).join('/') + a.objName } function file(a) { got "
                  "= a.responseToFile('b.bin') }</script></head><body/></html>"),
        false);
    const std::string direct = "'" + server.address();
    const std::string port = std::to_string(server.port());
    server.addRule({.when = {{"path", "/save"}},
                    .status = 302,
                    .headers = {{"Location", "http://localhost:" + port + "/echo"}},
                    .body = ""});
    const struct {
        std::string script;
        const char* got;
    } cases[] = {
        {"new Ajax({url: 'http://x/a.txt', method: 'get', successFunction: 'ok'}).send()", "200|served"},
        {"new Ajax('http://x/none.txt', 'get', '', ok, bad).send()", "failed 404"},
        {"new Ajax('http://x/b.bin', 'get', '', file).send()", "true"},
        {"(function(x) { x.open('GET', 'http://x/a.txt', true); x.onreadystatechange = function() { got = "
         "x.readyState + x.responseText + x.status + x.statusText + x.responseToFile('res:x.txt') };"
         "x.send() })(new XMLHttpRequest())",
         "4served200OKtrue"},
        {"(function(x) { x.open('GET', 'http://x/e.txt', true); x.onreadystatechange = function() { got = "
         "x.status + '' + x.responseToFile('res:x.txt') }; x.send() })(new XMLHttpRequest())",
         "200true"},
        {"(function(x) { x.open('GET', 'http://x/a.txt', true); x.onreadystatechange = function() { "
         "x.onreadystatechange = null; x.send(); got = x.status + x.responseText }; x.send() })"
         "(new XMLHttpRequest())",
         "0"},
        {"new Ajax('http://x/c.txt', 'get', '', ok).send()", "200|中"},
        {"(function(x) { x.open('GET', 'http://x/c.txt', true); x.onreadystatechange = function() { got = "
         "x.responseText + x.responseToFile('res:c.txt') }; x.send() })(new XMLHttpRequest())",
         "中true"},
        {"new DirectAjax({url: " + direct + "/a.txt', timeout: 0, successFunction: 'ok'}).send()",
         "200|served"},
        {"new DirectAjax({url: " + direct +
             "/d.txt', successFunction: a => got = a.responseText + a.responseToFile('res:d.txt')}).send()",
         "中true"},
        {"new DirectDownload({url: " + direct +
             "/a.txt', path: 'res:in/a.txt', successFunction: 'saved'}).send()",
         "in/a.txtdirectdownload"},
        {"new DirectFormSubmit({URL: " + direct +
             "/echo', method: 'post', failFunction: 'bad', successFunction: "
             "'form', data: [{type: 1, name: 'f', value: 'res:up.txt'}, {name: 'q', value: "
             "'&quot;'}]}).send()",
         "true,true,true"},
        {"new DirectFormSubmit({url: " + direct +
             "/echo', data: [{type: 1, name: 'f', value: '/etc/hosts'}], failFunction: a => got = "
             "a.responseText}).send()",
         "The file hosts is missing"},
        {"new DirectAjax({url: 'http://LOCALHOST:" + port +
             "/save', method: 'post', failFunction: a => got = a.responseText, "
             "successFunction: a => got = a.responseText.match(/text.mine/), requestHeader: "
             "{accept: 'text/mine\\n'}}).send()",
         "text/mine"},
        {"kept = new DirectAjax({url: " + direct + "/echo', successFunction: () => got = 'called'})",
         "nothing"},
        {"kept.send()", "called"},
        {"kept = new DirectDownload({url: " + direct +
             "/a.txt', successFunction: a => got = a.path.split('/').pop()}); kept.send()",
         "a.txt"},
        {"kept.send()", "(1)a.txt"},
    };
    page->script->parseScript(newString(
        "function form(a) { got = ['uploaded', 'multipart', 'name=\\\\\"q'].map(function(part) { return "
        "a.responseText.indexOf(part) > 0 }) }"));
    for (const auto& [script, got] : cases) {
        page->script->parseScript(newString("got = 'nothing'; " + script));
        JScript::collectGarbage();
        settle();
        ScriptValue value;
        page->script->globalFunction(newString("eval")).call({"String(got)"}, &value);
        EXPECT_EQ(value.text(), got) << script;
    }
    EXPECT_EQ(read("apps/notes/b.bin"), std::string("a\0\xff", 3));
    EXPECT_EQ(read("apps/notes/x.txt"), "\xEF\xBB\xBFserved");
    EXPECT_EQ(read("apps/notes/in/a.txt"), "\xEF\xBB\xBFserved");
    for (const char* saved : {"apps/notes/c.txt", "apps/notes/d.txt"})
        EXPECT_EQ(read(saved), "\xD6\xD0") << "as it came";
}

/// Else nobody could leave a page that asks the server again and again.
TEST_F(ScriptRequests, thatATimerSendsTellTheirErrorOnce) {
    serve("files/a.txt", "served");
    const std::string direct = "'" + server.address() + "/a.txt'";
    for (const std::string& send :
         {std::string("new Ajax('http://x/a.txt', 'get', '', fail).send()"),
          "new DirectAjax({url: " + direct + ", successFunction: fail}).send()",
          std::string("var x = new XMLHttpRequest(); x.open('GET', 'http://x/a.txt', true); "
                      "x.onreadystatechange = fail; x.send()")}) {
        JRef<HtmlPage*> page = new HtmlPage(newString("notes"));
        page->loadFromXhtml(newString("<html><head><script>function fail() { missing() } setInterval("
                                      "function() { " +
                                      send + " }, 100)</script></head><body/></html>"),
                            false);
        int told = 0;
        for (int round = 0; round < 4; ++round) {
            RunLoop::main().step(0.1);
            settle();
            told += happened().find("missing is not defined") != std::string::npos;
        }
        EXPECT_EQ(told, 1) << send;
    }
}
