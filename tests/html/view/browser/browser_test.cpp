// The browser element with the real engine, against a stand-in server.
#include <signal.h>
#include <unistd.h>

#include <filesystem>
#include <fstream>

#include "conn/Http.h"
#include "os/base/Texts.h"
#include "os/global/Global.h"
#include "os/utils/Encodings.h"
#include "platform/graphics/UIColor.h"
#include "platform/graphics/UIImage.h"
#include "platform/loop/RunLoop.h"
#include "platform/net/CookieStore.h"
#include "platform/services/OtherPrograms.h"
#include "server/StandInServer.h"
#include "support/PageClient.h"

namespace {

constexpr char Picture[] = "<svg xmlns='http://www.w3.org/2000/svg' width='7' height='7'/>";

std::string base64(const std::string& text) {
    return Utils::base64Encode(newString(text))->str();
}

/// The number of a process's parent; 0 for one that has gone.
pid_t parentOf(pid_t process) {
    std::ifstream file("/proc/" + std::to_string(process) + "/stat");
    std::string text((std::istreambuf_iterator<char>(file)), {});
    const size_t name = text.rfind(')');
    return name == std::string::npos ? 0 : std::atoi(text.c_str() + name + 4);
}

/// As when a web page has used up the memory.
void endPageProcesses() {
    for (const auto& entry : std::filesystem::directory_iterator("/proc")) {
        const pid_t process = std::atoi(entry.path().filename().c_str());
        // The engine's own helper starts them.
        if (process > 0 && parentOf(parentOf(process)) == getpid()) kill(process, SIGKILL);
    }
}

class Browser : public PageClient {
  protected:
    Browser() : site(root() + "-site"), server(site), foreign(site) {}
    ~Browser() override {
        NSHTTPCookieStorage::sharedHTTPCookieStorage().clearSession();
        NSFileManager::removeItem(site);
    }

    static void put(const std::string& path, const std::string& content) {
        NSFileManager::createFolder(path.substr(0, path.rfind('/')));
        NSFileManager::writeFile(path, content);
    }
    void serve(const std::string& name, const std::string& content) { put(site + "/pages/" + name, content); }
    std::string appFolder() { return root() + "/apps/" + App; }

    bool hasSession = false;  // at the server, before the page opens
    std::string firstSteps;   // of the page's script, before anything is painted

    /// A page with the browser "b".
    void showBrowser(const std::string& attributes, const std::string& content = "") {
        install(App, {{"index",
                       "<html isbridge='true'><head><title show='false'/><script>var heard = [], b;"
                       "function hear(what) { heard.push(what) }"
                       "const order = {count: 2, async later(more) { await null; return this.count + more }};"
                       "function note(from) { hear(from.id + JSON.stringify([].slice.call(arguments, 1))) }"
                       "</script></head><body style='padding:0' "
                       "onload=\"b = document.getElementById('b');" +
                           firstSteps + "\"><browser id='b' " + attributes + "><![CDATA[" + content +
                           "]]></browser></body></html>"}});
        start();
        const JRef<OaSetInfo*> settings = Global::getGlobal()->getOaSetInfo();
        settings->ip_ = newString("127.0.0.1");
        settings->port_ = server.port();
        Http::getInstance()->parametersInitialization();
        Global::getGlobal()->setIsFirstNetRequest(false);
        if (hasSession) {
            NSHTTPCookieStorage::sharedHTTPCookieStorage().setCookie(
                {.name = "session", .value = "client", .domain = ""},
                *NSURL::URLWithString(server.address()));
        }
        open(App, "index");
        paintedTexts();
    }

    static std::string quoted(const std::string& text) { return "\"" + escapeJson(text) + "\""; }
    std::string inWeb(const std::string& code) { return script("b.executeScript(" + quoted(code) + ")"); }
    /// The engine works in real time.
    static bool soon(const std::function<bool()>& holds) {
        return RunLoop::main().runWhile([&] { return !holds(); }, 120);
    }
    testing::AssertionResult webSays(const std::string& code, const std::string& value) {
        std::string last;
        if (soon([&] { return (last = inWeb(code)) == value; })) return testing::AssertionSuccess();
        return testing::AssertionFailure() << code << " is " << last;
    }
    testing::AssertionResult shows(const std::string& title) {
        return webSays("document.readyState == 'complete' && document.title", title);
    }
    /// The engine passes over taps until a page's first frame is on the screen.
    testing::AssertionResult tapLeadsTo(const std::string& title) {
        const std::string name = "document.title";
        for (int tap = 0; tap < 30 && inWeb(name) != title; ++tap) {
            tapAt(50, 50);
            RunLoop::main().runWhile([&] { return inWeb(name) != title; }, 4);
        }
        return shows(title);
    }
    std::string hears(int count = 1) {
        soon([&] { return std::stoi(script("heard.length")) >= count; });
        return heard();
    }
    std::string cookieSentFor(const std::string& path) {
        std::string cookie = "no request";
        for (const auto& request : server.requests())
            if (request.path.starts_with(path)) cookie = request.method + " " + request["Cookie"];
        return cookie;
    }

    const std::string site;
    standin::StandInServer server, foreign;
};

TEST_F(Browser, InlineContentWinsAndReachesOnlyTheClientsFiles) {
    put(appFolder() + "/page/own.svg", Picture);
    put(site + "/secret.svg", Picture);
    const std::string pictures = "<img src='own.svg'><img src='" + appFolder() +
                                 "/page/own.svg'><img src='file://" + site + "/secret.svg'><img src='" +
                                 site + "/secret.svg'>";
    const std::string widths = "[...document.images].map(image => image.naturalWidth).join()";
    showBrowser("url='res:other.html' style='margin:10px 0'",
                "<title>内联</title><body bgcolor='#00ff00'>" + pictures);
    EXPECT_EQ(frames("b"), "0 10 320 440");
    ASSERT_TRUE(shows("内联"));
    EXPECT_TRUE(webSays(widths, "7,7,0,0"));
    EXPECT_EQ(script("b.baseurl"), "file://" + appFolder() + "/page/");
    EXPECT_TRUE(
        soon([&] { return command(R"({"do":"pixel","x":300,"y":400})"), colorAt(300, 400) == "#00FF00"; }));

    script("b.loadData('<title>long</title>' + " + quoted(pictures) + " + new Array(1000000).join('é'))");
    ASSERT_TRUE(shows("long"));
    EXPECT_TRUE(webSays(widths, "7,7,0,0"));
}

TEST_F(Browser, ScriptsSteerItThroughFilesAndAddresses) {
    put(appFolder() + "/web/一.html", "<title>file</title>");
    serve("a b.html", "<title>server</title>");
    showBrowser("url='res:web/一.html'");
    ASSERT_TRUE(shows("file"));
    EXPECT_EQ(script("[b.back(), b.forward(), b.url == b.baseurl, b.objName]"), "false,false,true,browser");
    script("b.loadUrl('" + server.address() + "/echo?q=a%20b')");
    EXPECT_TRUE(webSays("location.search", "?q=a%20b"));
    script("b.loadUrl('" + server.address() + "/echo?q=a%26b&n=ü')");
    EXPECT_TRUE(webSays("location.search", "?q=a%26b&n=%C3%BC"));
    EXPECT_TRUE(soon([&] { return script("b.back()") == "true"; }));
    EXPECT_TRUE(soon([&] { return script("b.back()") == "true"; }));
    ASSERT_TRUE(shows("file"));
    script("b.loadUrl('res:web/一.html?page=2#end')");
    EXPECT_TRUE(webSays("location.search + location.hash", "?page=2#end"));
    put(appFolder() + "/web/一.html", "<title>changed</title>");
    script("b.stop(); b.refresh()");
    EXPECT_TRUE(shows("changed"));
    script("b.loadUrl('res:missing.html')");
    EXPECT_TRUE(webSays("document.title + document.body.innerText + '.'", "."));

    script("b.loadData('<body style=\"margin:0;width:640px\">wide')");
    EXPECT_TRUE(webSays("innerWidth", "640")) << "a wide page is made to fit";
    script("b.loadData('narrow')");
    EXPECT_TRUE(webSays("innerWidth", "320"));

    // A waiting script isn't overtaken by the page's timers.
    EXPECT_EQ(
        script("setTimeout('hear(1)', 1); b.executeScript('for (var t = Date.now(); Date.now() < t + 50;);');"
               "heard.length"),
        "0");
}

TEST_F(Browser, ShowsItsAddressAlsoWhereAScriptSteersItFirst) {
    const std::string address = server.address() + "/echo";
    firstSteps = "b.refresh(); b.stop(); b.back(); b.setCookie('" + address + "', 'session=abc')";
    showBrowser("url='" + address + "'");
    EXPECT_TRUE(webSays("location.pathname", "/echo"));
    EXPECT_EQ(cookieSentFor("/echo"), "POST session=abc");
}

TEST_F(Browser, ShowsWhatAScriptLoadsFirstInPlaceOfItsAddress) {
    firstSteps = "b.loadData('&lt;title>own&lt;/title>')";
    showBrowser("url='" + server.address() + "/echo'");
    EXPECT_TRUE(shows("own"));
    EXPECT_EQ(cookieSentFor("/echo"), "no request");
}

TEST_F(Browser, LinksFollowTheFlags) {
    serve("next.html", "<title>next</title>");
    const std::string next = foreign.address() + "/next.html";
    showBrowser(
        "", "<title>first</title><a id='a' style='display:block;height:99px' href='" + next + "'>link</a>");
    ASSERT_TRUE(shows("first"));
    const auto& opened = OtherPrograms::shared().opened();
    const size_t before = opened.size();
    // The message is a mark that the click before it has been decided.
    inWeb("a.click(); setTimeout(() => location = 'callbynotify:note()', 200)");
    hears();
    EXPECT_EQ(opened.size(), before);

    script("b.setAction(true)");
    inWeb("a.click()");
    ASSERT_TRUE(soon([&] { return opened.size() > before; }));
    EXPECT_EQ(opened.back(), next);
    EXPECT_TRUE(foreign.requests().empty());

    script("b.islink = true");
    EXPECT_TRUE(tapLeadsTo("next"));
    put(appFolder() + "/local.html", "<title>local</title>");
    inWeb("location = 'res:local.html'");
    ASSERT_TRUE(shows("local"));
    // What is to open in a new window opens in this one, and may call the app, too.
    put(appFolder() + "/opened.html", "<title>opened</title>");
    inWeb("window.open('opened.html')");
    ASSERT_TRUE(shows("opened"));
    inWeb("location = 'callbynotify:note(opened)'");
    EXPECT_NE(hears(), "");
}

TEST_F(Browser, WhatAsksForAWindowTakesNoPageAway) {
    serve("next.html", "<title>next</title>");
    const std::string next = foreign.address() + "/next.html",
                      size = "style='display:block;width:100%;height:99px'";
    const std::string link = "<a id='a' " + size + " target='_blank' href='" + next + "'>link</a>",
                      plain = "<a " + size + " href='" + next + "'>link</a>";
    const auto inFrame = [](const std::string& attributes, const std::string& content) {
        return "<iframe style='position:absolute;border:0;left:0;top:0;height:99px' " + attributes +
               " srcdoc=\"" + content + "\"></iframe>";
    };
    showBrowser("action='true'", "<title>first</title><input id='typed'>" + link);
    ASSERT_TRUE(shows("first"));
    const auto& opened = OtherPrograms::shared().opened();
    const size_t before = opened.size();
    inWeb("typed.value = 'half'; a.click()");
    ASSERT_TRUE(soon([&] { return opened.size() > before; }));
    EXPECT_EQ(opened.back(), next);
    EXPECT_TRUE(webSays("document.title + typed.value", "firsthalf"));

    script("b.islink = true");
    int number = 0;
    for (const std::string& way :
         {link, "<form target='new' action='" + next + "'><button " + size + ">Go</button></form>",
          "<button " + size + " onclick='window.open(\"" + next + "\")'>Open</button>",
          "<button " + size + " onclick='open(\"" + next + "\", \"x\", \"width=300\")'>Open</button>",
          "<form target='_blank' action='" + next + "'></form><button " + size +
              " onclick='window.open().moveTo(0, 0); document.forms[0].submit()'>Report</button>",
          "<iframe style='position:absolute;border:0;left:0;top:0;height:99px' srcdoc=\"<body "
          "onclick=&quot;window.open('" +
              next + "','report')&quot;>Menu<br><br><br>\"></iframe>",
          // As mails and advertisements are shown.
          inFrame("sandbox='allow-popups allow-same-origin'", "<base target='_blank'>" + plain),
          inFrame("sandbox='allow-popups allow-scripts'", "<base target='_blank'>" + plain),
          inFrame("sandbox='allow-popups allow-scripts allow-same-origin'",
                  "<body onclick='window.open(&quot;" + next + "&quot;)'>Offer<br><br><br>")}) {
        SCOPED_TRACE(way);
        const std::string title = "page " + std::to_string(++number);
        script("b.loadData(" + quoted("<title>" + title + "</title>" + way) + ")");
        ASSERT_TRUE(shows(title));
        ASSERT_TRUE(tapLeadsTo("next"));
        script("b.back()");
        ASSERT_TRUE(shows(title));
    }
}

TEST_F(Browser, ANoticeLeadsBackToThePageThatItCameWith) {
    serve("portal.html",
          "<title>portal</title><body onload=\"window.open('notice.html', '', 'width=300')\">portal");
    serve("notice.html", "<title>notice</title>");
    showBrowser("url='" + foreign.address() + "/portal.html'");
    ASSERT_TRUE(shows("notice"));
    script("b.back()");
    ASSERT_TRUE(shows("portal"));
    RunLoop::main().runWhile([] { return true; }, 1);
    EXPECT_TRUE(shows("portal"));
}

TEST_F(Browser, OnlyTheAppAndItsServerMayCallThePage) {
    const auto caller = [](const std::string& name) {
        return "<title>" + name + "</title><body><iframe src='callretstr:note(" + name +
               ",,.NULL,,.%E4%B8%AD)'></iframe>" +
               "<iframe src='applewebdata://x/_objectc_webview_executescript_" +
               base64("hear('" + name + "')") + "'></iframe>";
    };
    serve("own.html", caller("own"));
    serve("foreign.html", caller("foreign") + "<script>location = 'callbynotify:note(foreign)'</script>");
    showBrowser("", "<title>frame</title><iframe src='" + foreign.address() + "/foreign.html'></iframe>");
    ASSERT_TRUE(shows("frame"));
    EXPECT_FALSE(foreign.requests().empty());
    inWeb("location = 'callbynotify:note(a,,.null,,.b)'");
    EXPECT_EQ(hears(), R"(b["a",null,"b",null,null,null,null,null])");

    script("b.loadUrl('" + foreign.address() + "/foreign.html')");
    ASSERT_TRUE(shows("foreign"));
    script("b.loadUrl('" + server.address() + "/own.html')");
    soon([&] { return script("heard.length") == "2"; });
    EXPECT_EQ(script("heard.splice(0).sort().join(' ')"),
              R"(b[null,"own",null,"中",null,null,null,null] own)");
    // The app's server, whichever the client has turned to meanwhile.
    Global::getGlobal()->setNetWorkSettingType(NetWorkSettingDemoCentre);
    script("b.loadUrl('" + server.address() + "/own.html?again')");
    soon([&] { return script("heard.length") == "2"; });
    EXPECT_EQ(script("heard.splice(0).length"), "2");

    script("b.loadData(" + quoted(caller("given")) + ", '" + foreign.address() + "/')");
    EXPECT_NE(hears(2).find("given"), std::string::npos);
}

// Neither where it is nor in place of the whole page.
TEST_F(Browser, AFrameOfAnAdaptedPageIsNotAdaptedThoughItsScriptFollowsALink) {
    serve("next.html",
          "<title>next</title><script>window.nativePage ? nativePage.executeScript(\"hear('in')\") : "
          "setTimeout(() => { var a = document.createElement('a'); a.href = '?again'; a.click() }, "
          "200)</script>");
    put(appFolder() + "/page.html",
        "<title>page</title><iframe src='" + foreign.address() + "/frame.html'></iframe>");
    for (const std::string target : {"_self", "_blank"}) {
        serve("frame.html",
              "<script>var a = document.createElement('a'); a.href = 'next.html'; a.target = '" + target +
                  "'; HTMLElement.prototype.click.call(a)</script>");
        foreign.reset();
        showBrowser("adapter='true' action='true' islink='true' url='res:page.html'");
        EXPECT_TRUE(soon([&] { return foreign.requests().size() > 2; })) << target;
        RunLoop::main().runWhile([] { return true; }, 1);
        EXPECT_EQ(heard(), "") << target;
    }
}

TEST_F(Browser, ALinkInAFrameOfAnAdaptedPageOpensOutsideWithoutIslink) {
    serve("frame.html",
          "<a id='a' href='http://shop.example/x'>x</a><script>setInterval(() => a.click(), 500)</script>");
    put(appFolder() + "/page.html",
        "<title>page</title><iframe src='" + foreign.address() + "/frame.html'></iframe>");
    const size_t before = OtherPrograms::shared().opened().size();
    showBrowser("adapter='true' action='true' url='res:page.html'");
    EXPECT_TRUE(soon([&] { return OtherPrograms::shared().opened().size() > before; }));
}

// The page that goes to a site is no caller of what the site answers.
TEST_F(Browser, OnlyTheAppsServerMayCallThePageByARedirect) {
    for (standin::StandInServer* site : {&server, &foreign})
        for (const std::string& call :
             {std::string("callbynotify:hear(away)"),
              "applewebdata://x/_objectc_webview_executescript_" + base64("hear(1)")})
            site->addRule({.when = {{"path", "/" + call.substr(0, 4)}},
                           .status = 302,
                           .headers = {{"Location", call}},
                           .body = ""});
    showBrowser("action='true' islink='true'", "<title>own</title>");
    ASSERT_TRUE(shows("own"));
    const auto heardAfter = [&](const std::string& content) {
        put(appFolder() + "/a.html",
            "<title>a</title><body><iframe id='f' src='about:blank'></iframe>" + content);
        const size_t asked = foreign.requests().size();
        script("b.loadUrl('res:a.html')");
        soon([&] { return script("heard.length") != "0" || foreign.requests().size() > asked; });
        RunLoop::main().runWhile([] { return true; }, 1);
        return script("heard.splice(0).length");
    };
    for (const std::string way :
         {"<iframe src='URL'></iframe>", "<script>location = 'URL'</script>",
          "<script>onload = () => setTimeout(() => location = 'URL', 200)</script>",
          "<script>onload = () => f.contentWindow.location.replace('URL')</script>"}) {
        const auto leadingTo = [&](const std::string& url) { return replaced(way, "URL", url); };
        EXPECT_EQ(heardAfter(leadingTo(foreign.address() + "/call")), "0") << way;
        EXPECT_EQ(heardAfter(leadingTo(foreign.address() + "/appl")), "0") << way;
        EXPECT_EQ(heardAfter(leadingTo(server.address() + "/call")), "1") << way;
        EXPECT_EQ(heardAfter(leadingTo("callbynotify:hear(own)")), "1") << way;
    }
    EXPECT_EQ(foreign.requests().size(), 8u);
    // The same call once more, when the page has loaded.
    EXPECT_EQ(heardAfter("<script>location = 'callbynotify:hear(own)'</script>"), "1");
    inWeb("location = 'callbynotify:hear(own)'");
    EXPECT_NE(hears(), "");
    // A "#" doesn't hide where it comes from.
    foreign.addRule({.when = {{"path", "/part"}},
                     .status = 302,
                     .headers = {{"Location", "callbynotify:hear(away)#part"}},
                     .body = ""});
    EXPECT_EQ(heardAfter("<iframe src='" + foreign.address() + "/part#other'></iframe>"), "0");
}

// While a page loads, the engine calls its own messages redirects, too.
TEST_F(Browser, AForeignSiteCantPassForTheAppOrItsServer) {
    const std::string call = "callbynotify:hear(1)", site = foreign.address();
    for (const auto& [path, delay] : {std::pair("/picture", 1000), std::pair("/late", 1500)})
        foreign.addRule({.when = {{"path", path}},
                         .delay = delay,
                         .status = 302,
                         .headers = {{"Location", call}},
                         .body = ""});
    serve("x.html", "x");
    serve("x.zip", "PK");
    serve("visitor.html", "<iframe id='f'></iframe><img src='picture'><script>f.contentWindow.location = '" +
                              server.address() + "/x.html'; setTimeout(() => location = '" + call +
                              "', 300)</script>");
    serve("worker.js",
          "onfetch = event => event.request.url.endsWith('/by-worker') && event.respondWith("
          "Response.redirect('" +
              call + "'))");
    serve("worker.html",
          "<script>navigator.serviceWorker.register('worker.js').then(() => "
          "navigator.serviceWorker.ready).then(() => document.title = 'ready')</script>");
    showBrowser("action='true' islink='true'");
    const auto heardFrom = [&](const std::string& content) {
        put(appFolder() + "/a.html", "<title>a</title><body><iframe id='f'></iframe>" + content);
        script("b.loadUrl('res:a.html')");
        RunLoop::main().runWhile([] { return true; }, 2.5);
        return script("heard.splice(0).length");
    };
    const std::string start = "<script>f.contentWindow.location = '" + site, end = "'</script>";
    EXPECT_EQ(heardFrom(start + "/visitor.html" + end), "0");
    EXPECT_EQ(heardFrom(start + "/late" + end + "<a id='zip' href='" + server.address() +
                        "/x.zip'></a><script>setTimeout(() => zip.click(), 500);"
                        "setTimeout(() => history.pushState(null, '', '?2'), 1000)</script>"),
              "0")
        << "the page has asked for a file, stays, and gives itself another address";
    serve("hiding.html",
          "<iframe name='f'></iframe><iframe name='g'></iframe><a id='late' target='f' href='late'></a>"
          "<a id='zip' href='x.zip'></a><a id='own' target='g' href='" +
              server.address() +
              "/x.html'></a><script>setTimeout(() => { late.click(); zip.click(); setTimeout(() => {"
              "history.pushState(null, '', '/'); own.click() }, 300) }, 300)</script>");
    script("b.loadUrl('" + site + "/hiding.html')");
    RunLoop::main().runWhile([] { return true; }, 2.5);
    EXPECT_EQ(heard(), "") << "a new address of its own hides no other";
    server.addRule({.when = {{"path", "/slow"}}, .delay = 2500, .body = "slow"});
    put(appFolder() + "/left.html",
        "<iframe id='f'></iframe>" + start +
            "/late'; let i = 0; setInterval(() => history.replaceState(null, '', '?' + ++i), 200)</script>");
    script("b.loadUrl('res:left.html')");
    RunLoop::main().runWhile([] { return true; }, 0.7);
    script("b.loadUrl('" + server.address() + "/slow')");
    RunLoop::main().runWhile([] { return true; }, 2.5);
    EXPECT_EQ(heard(), "") << "the client loads another page meanwhile";
    const std::string base = ", '" + server.address() + "/')";
    script("b.loadData('<title>first</title>'" + base);
    ASSERT_TRUE(shows("first"));
    script("b.loadData(" +
           quoted("<iframe id='f'></iframe>" + start + "/late" + end +
                  "<script>setTimeout(() => history.pushState(null, '', '/2'), 500)</script>") +
           base);
    RunLoop::main().runWhile([] { return true; }, 2.5);
    EXPECT_EQ(heard(), "") << "markup comes under the address that is there already";
    // And the app's own calls aren't taken for a foreign site's. One that a site was about to send when its
    // page was left would be no different.
    const std::string own = "callbynotify:hear(2)";
    int all =
        std::stoi(heardFrom("<iframe src='" + site + "/x.html'></iframe><script>location = '" + own + "';" +
                            "for (let i = 0; i < 9; ++i) { const own = document.createElement('iframe');" +
                            "own.src = '" + own + "'; document.body.append(own) }</script>"));
    EXPECT_TRUE(soon([&] { return (all += std::stoi(script("heard.splice(0).length"))) == 10; })) << all;
    script("b.loadUrl('" + site + "/worker.html')");
    ASSERT_TRUE(shows("ready"));
    EXPECT_EQ(heardFrom(start + "/by-worker" + end), "0");
}

// What a frame waits for is forgotten when another page comes. A site can make it look as if one had come.
TEST_F(Browser, AForeignSiteCantPassForAnotherByChangingAnAddress) {
    const std::string call = "callbynotify:hear(1)", own = server.address(), site = foreign.address();
    const auto answerLate = [&](const std::string& path, int delay) {
        foreign.addRule({.when = {{"path", path}},
                         .delay = delay,
                         .status = 302,
                         .headers = {{"Location", call}},
                         .body = ""});
    };
    answerLate("/late", 1500);
    answerLate("/first.html", 700);
    foreign.addRule(
        {.when = {{"path", "/first.html"}}, .times = 1, .headers = {{"Cache-Control", "no-store"}}});
    for (standin::StandInServer* slow : {&server, &foreign})
        slow->addRule(
            {.when = {{"Content-Type", "application/x-www-form-urlencoded"}}, .delay = 2500, .body = "slow"});
    const auto after = [](int wait, const std::string& code) {
        return "setTimeout(() => { " + code + " }, " + std::to_string(wait) + ");";
    };
    // A frame that is taken out at once leaves a call that never comes, for which the late one could pass.
    const std::string start = "<form id='f' method='post' target='_top'></form><iframe id='lost' src='" +
                              call + "'></iframe><script>lost.remove();";
    serve("map.html", "<iframe src='" + site + "/late'></iframe>");
    serve("holder.html", "<iframe src='" + own + "/map.html'></iframe>" + start +
                             after(500, "f.action = '/slow'; f.submit()") +
                             after(700, "history.pushState(null, '', '/slow')") + "</script>");
    serve("page.html",
          "<iframe src='" + site + "/late'></iframe><iframe src='" + site + "/frame.html'></iframe>");
    serve("frame.html", start + "const part = '" + own + "/page.html#part';" +
                            after(500, "f.action = part; f.submit()") + after(700, "top.location = part") +
                            "</script>");
    put(appFolder() + "/leading.html", "<script>location = '" + site + "/first.html'</script>");
    serve("first.html", "<script>onload = () => " + after(100, "location = 'second.html'") + "</script>");
    serve("second.html", "<script>onload = () => {" + after(100, "history.back()") +
                             after(300, "history.replaceState(null, '', 'first.html')") + "}</script>");
    showBrowser("action='true' islink='true'");
    for (const std::string& page :
         {site + "/holder.html", own + "/page.html", std::string("res:leading.html")}) {
        const size_t before = foreign.requests().size();
        script("b.loadUrl('" + page + "')");
        soon([&] { return foreign.requests().size() > before + 1; });
        RunLoop::main().runWhile([] { return true; }, 2);
        EXPECT_EQ(heard(), "") << page;
    }
}

// The engine calls a message of a frame that is there already a redirect, as if a site had answered with it.
TEST_F(Browser, AForeignFrameKeepsNoLaterPageFromCalling) {
    const auto steering = [](const std::string& url) {
        return "<title>steering</title><iframe id='f'></iframe><script>f.contentWindow.location = '" + url +
               "'</script>";
    };
    serve("map.html", steering(foreign.address() + "/frame.html"));
    serve("next.html", steering("callbynotify:hear(1)"));
    showBrowser("action='true'");
    script("b.loadUrl('" + server.address() + "/map.html')");
    ASSERT_TRUE(soon([&] { return !foreign.requests().empty(); }) && shows("steering"));
    script("b.loadUrl('" + server.address() + "/next.html')");
    EXPECT_NE(hears(), "");
}

// Markup often names a site as its base, and links to it.
TEST_F(Browser, MarkupVouchesForNoPageOfItsBase) {
    serve("foreign.html", "<title>foreign</title>");
    const std::string page = foreign.address() + "/foreign.html";
    showBrowser("action='true' islink='true'", "");
    for (const std::string& base : {foreign.address() + "/", page}) {
        script("b.loadData('<title>given</title>text', '" + base + "')");
        ASSERT_TRUE(shows("given"));
        inWeb("location = 'callbynotify:note(given)'");
        EXPECT_NE(hears(), "");
        inWeb("location = '" + page + "'");
        ASSERT_TRUE(shows("foreign"));
        inWeb("history.replaceState(null, '', '" + base + "'); location = 'callbynotify:note(foreign)'");
        RunLoop::main().runWhile([] { return true; }, 1);
        inWeb("location = 'data:text/html,x'");
        RunLoop::main().runWhile([] { return true; }, 1);
        inWeb("location = 'callbynotify:note(foreign)'");
        RunLoop::main().runWhile([] { return true; }, 1);
        EXPECT_EQ(heard(), "") << base;
    }
    // The markup is on its way, but the page still there.
    serve("returning.html",
          "<body><script>const wait = () => { for (const end = Date.now() + 300; Date.now() < end;); };"
          "setTimeout(() => { history.replaceState(null, '', '/'); history.back(); wait();"
          "const frame = document.createElement('iframe'); frame.src = 'callbynotify:note(foreign)';"
          "document.body.append(frame); new Image().src = '/called'; wait() }, 300)</script>");
    script("b.loadData('<title>first</title>', '" + foreign.address() + "/')");
    ASSERT_TRUE(shows("first"));
    inWeb("location = 'returning.html'");
    ASSERT_TRUE(soon([&] {
        const auto requests = foreign.requests();
        return std::ranges::count(requests, "/called", &standin::Request::path) > 0;
    }));
    ASSERT_TRUE(shows("first"));
    EXPECT_EQ(heard(), "");
    // Whoever returns to the markup finds it as it was.
    script(
        "b.loadData('<title>given</title><a style=display:block;height:99px href=foreign.html>link</a>', '" +
        foreign.address() + "/')");
    ASSERT_TRUE(shows("given"));
    ASSERT_TRUE(tapLeadsTo("foreign"));
    script("b.back()");
    ASSERT_TRUE(shows("given"));
    inWeb("location = 'callbynotify:note(given)'");
    EXPECT_NE(hears(), "");
}

// Local pages may call the app, so a site could have one downloaded first and then show it.
TEST_F(Browser, AForeignPageOpensOnlyFilesOfTheAppItself) {
    put(root() + "/data/download/planted.html",
        "<title>planted</title><script>location = 'callbynotify:note(planted)'</script>");
    put(appFolder() + "/local.html", "<title>local</title>");
    serve("foreign.html", "<title>foreign</title>");
    showBrowser("action='true' islink='true' url='" + foreign.address() + "/foreign.html'");
    ASSERT_TRUE(shows("foreign"));
    for (const std::string link : {"sys:data/download/planted.html", "res:../../data/download/planted.html",
                                   "res:local.html?/../../../data/download/planted.html",
                                   "res:local.html?\\\\..\\\\..\\\\..\\\\data\\\\download\\\\planted.html",
                                   "res:res:../res:../data/download/planted.html"}) {
        inWeb("location = '" + link + "'");
        RunLoop::main().runWhile([] { return true; }, 1);
        EXPECT_EQ(inWeb("document.title"), "foreign") << link;
    }
    EXPECT_EQ(script("heard.length"), "0");
    inWeb("location = 'res:local.html'");
    EXPECT_TRUE(shows("local"));
}

TEST_F(Browser, AnAdaptedPageComesThroughTheServerWithItsSession) {
    serve("shop/start/index.html",
          "<html><head><base href='shop.example/shop/'><title>shop</title><script src=a.js></script></head>"
          "<img src='res:own.svg'><a id='a' href='next.html'>next</a>");
    serve("shop/a.js", "var loaded = 'yes'");
    serve("shop/next.html", "<title>next</title><p id='p' onclick='res:local.html'>");
    put(appFolder() + "/own.svg", Picture);
    put(appFolder() + "/local.html",
        "<title>local</title><img src='own.svg'><p id='p' onclick=\"beside.html\">");
    put(appFolder() + "/beside.html", "<title>beside</title>");
    showBrowser("adapter='true' action='true' islink='true' url='http://shop.example/shop/start/index.html'");
    soon([&] { return !server.requests("AJAXREQ").empty(); });
    ASSERT_TRUE(shows("shop"));
    EXPECT_TRUE(webSays("loaded + document.images[0].naturalWidth", "yes7"));
    EXPECT_EQ(cookieSentFor("/process/w"), "GET session=standin");

    inWeb(
        "var ask = new XMLHttpRequest; ask.open('GET', browser.getAdapterUrlPath('http://x/shop/a.js'));"
        "ask.onload = () => loaded = ask.responseText; ask.send()");
    EXPECT_TRUE(webSays("loaded", "var loaded = 'yes'"));
    server.addRule(
        {.when = {{"path", "/away"}},
         .status = 302,
         .headers = {{"Location", "http://localhost:" + std::to_string(server.port()) + "/elsewhere"}},
         .body = ""});
    inWeb("new Image().src = '" + server.address() + "/away'");
    soon([&] { return cookieSentFor("/elsewhere") != "no request"; });
    EXPECT_EQ(cookieSentFor("/elsewhere"), "GET ") << "the session doesn't follow a redirect to another host";

    script("b.loadUrl('http://shop.example/missing.html')");
    command(R"({"do":"settle","ms":120000})");
    inWeb("a.click()");
    ASSERT_TRUE(shows("next"));
    inWeb("p.click()");
    ASSERT_TRUE(shows("local"));
    EXPECT_TRUE(webSays("document.images[0].naturalWidth", "7"));
    inWeb("p.click()");
    EXPECT_TRUE(shows("beside"));
}

TEST_F(Browser, ADirectPageNeitherGetsNorSpoilsTheSession) {
    auto& cookies = NSHTTPCookieStorage::sharedHTTPCookieStorage();
    hasSession = true;
    serve("a.html", "<title>a</title><script>document.cookie = 'session=web'</script>");
    showBrowser("url='" + server.address() + "/a.html'");
    ASSERT_TRUE(shows("a"));
    EXPECT_EQ(cookieSentFor("/a.html"), "GET ");

    const std::string echo = quoted(server.address() + "/echo");
    script("b.loadData(''); b.setCookie(" + echo + ", 'k=v\\r\\nX: y'); b.loadUrl(" + echo + ")");
    ASSERT_TRUE(webSays("location.pathname", "/echo"));
    EXPECT_EQ(cookieSentFor("/echo"), "POST session=web; k=vX: y");
    ASSERT_EQ(cookies.cookies().size(), 1u);
    EXPECT_EQ(cookies.cookies()[0].value, "client");
}

// A form that is sent after that would find nobody logged in, and be lost.
TEST_F(Browser, ADirectPageStaysLoggedInWhileAnotherPageCoversIt) {
    const std::string address = server.address();
    hasSession = true;
    serve("own.html", "<title>own</title><script>document.cookie = 'session=own; path=/'</script>");
    serve("other.html", "<title>other</title>");
    showBrowser("url='" + address + "/own.html'");
    ASSERT_TRUE(shows("own"));
    const auto sentBy = [&](const std::string& code) {
        server.reset();
        script(code);
        EXPECT_TRUE(soon([&] { return cookieSentFor("/echo") != "no request"; }));
        return cookieSentFor("/echo");
    };
    const std::string covers[] = {"", "<browser url='" + address + "/other.html'/>",
                                  "<browser adapter='true'><![CDATA[<title>other</title>]]></browser>"};
    for (const std::string& cover : covers) {
        put(appFolder() + "/page/over.xhtml", "<html><body>" + cover + "</body></html>");
        script("open('res:page/over.xhtml')");
        wait();
        paintedTexts();
        script("close()");
        wait();
        EXPECT_EQ(sentBy("b.loadUrl('" + address + "/echo')"), "GET session=own") << cover;
    }
    NSHTTPCookieStorage::sharedHTTPCookieStorage().clearSession();
    EXPECT_EQ(sentBy("b.loadUrl('" + address + "/echo')"), "GET ") << "it ends with the client's";
}

TEST_F(Browser, PagesOfTheDemoCentreHaveACookieStoreOfTheirOwn) {
    showBrowser("");
    const std::string address = "http://localhost:" + std::to_string(server.port()) + "/";
    install("dice", {{"demo", "<body><browser url='" + address + "demo'/></body>"}});
    const std::string config(NSFileManager::readFile(file("apps/dice/config.xml")).view());
    write("apps/dice/config.xml", replaced(config, "<config", "<config isdemo='true'"));
    install(App, {{"company", "<body><browser url='" + address + "company'/></body>"}});
    const std::pair<const char*, NSHTTPCookieStorage&> cases[] = {
        {"company", NSHTTPCookieStorage::sharedHTTPCookieStorage()},
        {"demo", NSHTTPCookieStorage::demoStorage()}};
    for (const auto& [name, storage] : cases)
        storage.setCookie({.name = "of", .value = name, .domain = ""}, *NSURL::URLWithString(address));
    for (const auto& [name, storage] : cases) {
        open(&storage == &NSHTTPCookieStorage::demoStorage() ? "dice" : App, name);
        paintedTexts();
        const std::string path = std::string("/") + name;
        const std::string sent = std::string("GET of=") + name;
        EXPECT_TRUE(soon([&] { return cookieSentFor(path) == sent; })) << name;
        server.reset();
        script(
            "var body = document.getElementsByTagName('body')[0]; body.innerHTML = \"<browser id='b'/>\";"
            "var b = document.getElementById('b'); body.innerHTML = ''; b.loadUrl('" +
            address + name + "')");
        EXPECT_TRUE(soon([&] { return cookieSentFor(path) == sent; })) << "one that was taken out, " << name;
    }
}

// It could send an order in the user's name, before he has touched anything.
TEST_F(Browser, AForeignSiteHasTheUsersSessionInNoView) {
    const std::string away = "http://localhost:" + std::to_string(foreign.port()), own = server.address();
    const auto soonDo = [](const std::string& code) {
        return "<body><script>onload = () => setTimeout(() => {" + code + "}, 500)</script>";
    };
    const auto form = [&](const std::string& url) {
        return "<form method=post action='" + url + "'></form>" + soonDo("document.forms[0].submit()");
    };
    serve("form.html", form(own + "/echo"));
    serve("around.html", form("/away"));
    serve("lead.html", soonDo("location = '" + own + "/echo'"));
    serve("out.html", soonDo("location = '" + away + "/form.html'"));
    foreign.addRule(
        {.when = {{"path", "/away"}}, .status = 307, .headers = {{"Location", own + "/echo"}}, .body = ""});
    const auto file = [](const std::string& url) {
        return "<filebrowser style='height:200px' src='" + url + "'/>";
    };
    // Comes later, and has the session.
    const std::string beside = "<browser adapter='true' style='height:50px'><![CDATA[adapted]]></browser>";
    const std::pair<std::string, std::string> cases[] = {
        {file(away + "/away"), "GET "},
        {file(away + "/form.html") + beside, "POST "},
        {file(away + "/around.html") + beside, "POST "},
        {file(away + "/lead.html") + beside, "GET "},
        {file(own + "/lead.html") + beside, "GET session=client"},
        {file(own + "/out.html") + beside, "POST "},
        {"<browser style='height:200px' action='true' url='" + away + "/form.html'/>" + beside, "POST "},
        {"<div href='preview:http://h/a.xls'>open</div>" + beside, "POST "}};
    hasSession = true;
    serve("asking.html", "<script>setInterval(() => fetch('/ask'), 300)</script>");
    showBrowser("adapter='true' style='height:50px'",
                "own]]></browser>" + file(own + "/asking.html") + "<browser adapter='true'><![CDATA[");
    ASSERT_TRUE(soon([&] { return cookieSentFor("/ask").starts_with("GET session="); }));
    for (const auto& [view, sent] : cases) {
        server.reset();
        server.addRule({.when = {{"cmd", "PREVIEW"}},
                        .status = 200,
                        .headers = {{"Filepreview", "totalpage=1;type=3;datatype=1"}},
                        .body = "<html><head></head>" + form(own + "/echo") + "</html>"});
        put(appFolder() + "/page/over.xhtml", "<html><body style='padding:0'>" + view + "</body></html>");
        script("open('res:page/over.xhtml')");
        wait();
        if (painted() == "open") tap("open");
        command(R"({"do":"settle","ms":9000})");
        paintedTexts();
        EXPECT_TRUE(soon([&] { return cookieSentFor("/echo") != "no request"; }));
        EXPECT_EQ(cookieSentFor("/echo"), sent) << view;
        script("close()");
        wait();
        RunLoop::main().runWhile([] { return true; }, 1);
        server.reset();
        EXPECT_TRUE(soon([&] { return cookieSentFor("/ask") != "no request"; }));
        EXPECT_TRUE(cookieSentFor("/ask").starts_with("GET session=")) << "behind " << view;
    }
}

TEST_F(Browser, APageThatIsCoveredKnowsThatNobodySeesIt) {
    showBrowser("", "<title>here</title>");
    ASSERT_TRUE(shows("here"));
    inWeb("window.unseen = []; document.onvisibilitychange = () => unseen.push(document.hidden); 1");
    put(appFolder() + "/page/over.xhtml", "<html><body>over</body></html>");
    script("open('res:page/over.xhtml')");
    wait();
    paintedTexts();
    script("close()");
    wait();
    paintedTexts();
    EXPECT_TRUE(webSays("unseen.join()", "true,false"));
}

TEST_F(Browser, APageOfAnotherAppIsSeenOnItsCardInTheSwitcher) {
    showBrowser("", "<title>green</title><body bgcolor='#00ff00'>");
    ASSERT_TRUE(shows("green"));
    ASSERT_TRUE(soon([&] { return paintedTexts(), colorAt(160, 300) == "#00FF00"; }));
    install("two@acme", {{"index", "<body><a href='script:goswitchapp'>switch</a></body>"}});
    open("two@acme", "index");
    paintedTexts();
    RunLoop::main().runWhile([] { return true; }, 1);  // the engine clears a page that rests
    tap("switch");
    paintedTexts();
    EXPECT_EQ(colorAt(300, 250), "#00FF00");
}

// Many servers do so with each answer. Else the page would come without it, and end the client's as well.
TEST_F(Browser, ASessionThatIsProlongedLastsInWebPagesToo) {
    const std::string address = "http://localhost:" + std::to_string(server.port());
    const auto prolong = [&](double seconds) {
        NSHTTPCookieStorage::sharedHTTPCookieStorage().setCookie(
            {.name = "session", .value = "app", .domain = "", .expires = double(time(nullptr)) + seconds},
            *NSURL::URLWithString(address));
    };
    serve("a.html", "<title>a</title>");
    showBrowser("");
    prolong(3);
    script("b.loadData(''); b.loadUrl('" + address + "/a.html')");
    ASSERT_TRUE(shows("a"));
    EXPECT_EQ(cookieSentFor("/a.html"), "GET session=app");
    prolong(1000);
    RunLoop::main().runWhile([] { return true; }, 4);
    script("b.loadUrl('" + address + "/echo')");
    EXPECT_TRUE(soon([&] { return cookieSentFor("/echo") != "no request"; }));
    EXPECT_EQ(cookieSentFor("/echo"), "GET session=app");
}

TEST_F(Browser, WhoLogsOutAtAnotherHostIsLoggedOutInViewsOfEachKind) {
    const std::string other = "http://localhost:" + std::to_string(server.port());
    serve("lead.html", "<script>location = location.hash.slice(1)</script>");
    serve("in.html", "<script>document.cookie = 'login=1; path=/'; fetch('/done')</script>");
    serve("out.html", "<script>document.cookie = 'login=; path=/; max-age=0'; fetch('/done')</script>");
    showBrowser("");
    const auto sentBy = [&](bool isFileView, const std::string& page, const std::string& request) {
        server.reset();
        if (isFileView) {
            put(appFolder() + "/page/over.xhtml", "<html><body><filebrowser src='" + server.address() +
                                                      "/lead.html#" + other + page + "'/></body></html>");
            script("open('res:page/over.xhtml')");
            wait();
            paintedTexts();
        } else {
            script("b.loadUrl('" + other + page + "')");
        }
        EXPECT_TRUE(RunLoop::main().runWhile([&] { return cookieSentFor(request) == "no request"; }, 10));
        RunLoop::main().runWhile([] { return true; }, 0.5);
        if (isFileView) script("close()");
        wait();
        return cookieSentFor(request);
    };
    for (const bool isFileView : {true, false}) {
        EXPECT_EQ(sentBy(!isFileView, "/in.html", "/done"), "GET login=1");
        EXPECT_EQ(sentBy(isFileView, "/echo", "/echo"), "GET login=1");
        EXPECT_EQ(sentBy(isFileView, "/out.html", "/done"), "GET ");
        EXPECT_EQ(sentBy(!isFileView, "/echo", "/echo"), "GET ");
    }
}

// A cookie can count for both, or be the same as one of the client's.
TEST_F(Browser, ADirectPageKeepsItsSessionWhereTheServerHasTwoNames) {
    const std::string address = "http://x.a.localhost:" + std::to_string(server.port());
    serve("own.html",
          "<script>document.cookie = 'own=1; domain=a.localhost; path=/';"
          "document.cookie = 'node=1; path=/'; fetch('/done').then(() => document.title = 'own')</script>");
    showBrowser("");
    Global::getGlobal()->getOaSetInfo()->ip_ = newString("x.a.localhost");
    Global::getGlobal()->getOaSetInfo()->bcshost_ = newString("y.a.localhost");
    NSHTTPCookieStorage::sharedHTTPCookieStorage().setCookie(
        {.name = "session", .value = "client", .domain = ".a.localhost"}, *NSURL::URLWithString(address));
    NSHTTPCookieStorage::sharedHTTPCookieStorage().setCookie({.name = "node", .value = "1", .domain = ""},
                                                             *NSURL::URLWithString(address));
    put(appFolder() + "/page/over.xhtml",
        "<html><body><browser adapter='true'><![CDATA[<title>other</title>]]></browser></body></html>");
    script("b.loadData('')");
    script("b.loadUrl('" + address + "/own.html')");
    ASSERT_TRUE(shows("own"));
    EXPECT_EQ(cookieSentFor("/own.html"), "GET ");
    for (int times = 0; times < 2; ++times) {
        script("open('res:page/over.xhtml')");
        wait();
        paintedTexts();
        script("close()");
        wait();
        server.reset();
        script("b.loadUrl('" + address + "/echo')");
        EXPECT_TRUE(soon([&] { return cookieSentFor("/echo") != "no request"; }));
        EXPECT_EQ(cookieSentFor("/echo"), "GET node=1; own=1");
    }
}

TEST_F(Browser, TheBridgeCarriesAnyTextBothWays) {
    showBrowser("adapter='true'");
    script(
        R"(var odd = 'a\\b"c\'\n</' + 'script><!--中,,.'; localCache.set(odd, odd); localCache.setArray('l', [odd, '']);
              b.loadData('<title>bridge</title>'))");
    ASSERT_TRUE(shows("bridge"));
    inWeb("var odd = " + script("JSON.stringify(odd)"));
    EXPECT_TRUE(
        webSays("[localCache.get(odd) == odd, localCache.getArray('l')[0] == odd].join()", "true,true"));
    script("localCache.set('later', odd); localCache.removeArray('l')");
    EXPECT_TRUE(webSays("[localCache.get('later') == odd, localCache.getArray('l')].join()", "true,"));

    inWeb(
        "localCache.setArray('web', [odd]); nativePage.setAction(true);"
        "for (var i = 0; i < 3; i++) nativePage.executeScript('hear(' + i + ')')");
    EXPECT_EQ(hears(3), "0 1 2");
    inWeb("nativePage.executeScript('hear(\"' + '中'.repeat(2e6) + '\".length)')");
    EXPECT_EQ(hears(), "2000000") << "as long as a photo";
    EXPECT_EQ(script("[localCache.getArray('web')[0] == odd, b.isAction()]"), "true,true");

    inWeb("Bridge.callRetStr('note', 'title', '')");
    EXPECT_EQ(hears(), R"(b[null,"title","",null,null,null,null,null])");

    script("function twice(value) { return [value, value] }");
    inWeb("var answer; Bridge.call('twice', odd).then(both => answer = both[1] == odd)");
    EXPECT_TRUE(webSays("answer", "true"));
    inWeb("Bridge.call('nothing').catch(() => answer = 'failed')");
    EXPECT_TRUE(webSays("answer", "failed"));
    inWeb("Bridge.call('order.later', 3).then(sum => answer = 'sum ' + sum)");
    EXPECT_TRUE(webSays("answer", "sum 5"));

    script("b.bridgeReturnStr(1, \"x';\\nanswer='\")");
    EXPECT_TRUE(webSays("Bridge.result", "x';answer='"));
    inWeb("Bridge.onnotify = (...values) => answer = JSON.stringify(values)");
    for (const auto& [text, values] : std::initializer_list<std::pair<const char*, const char*>>{
             {"'it\\'s', 2", R"(["it's",2])"},
             {R"({"a":[1]})", R"([{"a":[1]}])"},
             {"1); answer = (2", R"(["1); answer = (2"])"}}) {
        script("b.bridgeNotify(" + quoted(text) + ")");
        EXPECT_TRUE(webSays("answer", values));
    }

    inWeb("nativePage.executeScript('close()'); nativePage.executeScript('hear(1)')");
    EXPECT_TRUE(soon([&] { return frames("b").empty(); }));
}

TEST_F(Browser, TheStepsOfAWebFormShareTheLocalCacheWithTheApp) {
    const std::string names = "[0, 19, 39].map(number => localCache.get('k' + number)).join()";
    put(appFolder() + "/one.html",
        "<script>var found = localCache.get('k39')</script><title>one</title><a id='next' href='two.html' "
        "onclick=\"for (var i = 0; i < 40; i++) localCache.set('k' + i, 'v' + i)\">next</a>");
    put(appFolder() + "/two.html", "<script>var found = " + names + "</script><title>two</title>");
    firstSteps = "b.loadUrl('res:one.html'); localCache.set('k39', 'from the app')";
    showBrowser("adapter='true' action='true' islink='true'");
    ASSERT_TRUE(shows("one"));
    EXPECT_EQ(inWeb("found"), "from the app") << "set while the web page was on its way";

    inWeb("next.click()");
    ASSERT_TRUE(shows("two"));
    EXPECT_EQ(inWeb("found"), "v0,v19,v39");
    EXPECT_EQ(script(names), "v0,v19,v39");

    inWeb("localCache.set('k39', 'corrected')");
    ASSERT_TRUE(soon([&] { return script("localCache.get('k39')") == "corrected"; }));
    script("b.back()");
    ASSERT_TRUE(shows("one"));
    EXPECT_EQ(inWeb("found"), "corrected") << "on the way back";
}

TEST_F(Browser, AnAdaptedPageIsLeftAndFoundAgainAsAnyOther) {
    const std::string list =
        "<title>list</title><a id='order' href='order/1.html'>1</a><a id='down' "
        "href='#end'>end</a><a id='menu' href='#/menu'>menu</a><input id='typed'>"
        "<p id='beside' onclick='beside.html'>beside</p><p style='height:3000px'></p>"
        "<i id='end'>end</i>";
    serve("shop/list.html", list);
    serve("shop/order/1.html", "<title>order</title>");
    serve("shop/beside.html", "<title>beside</title>");
    serve("shop/far.html", "<title>far</title><p style='height:3000px'></p><i id='end'>end</i>");
    showBrowser("adapter='true' action='true' islink='true' url='http://shop.example/shop/list.html'");
    ASSERT_TRUE(shows("list"));
    for (int order = 0; order < 18; ++order) {
        inWeb("order.click()");
        ASSERT_TRUE(shows("order")) << order;
        script("b.back()");
        ASSERT_TRUE(shows("list")) << order;
    }
    const std::string scrolled = "[typed.value, scrollY > 1000, location.hash].join()";
    inWeb("typed.value = 'half'; down.click()");
    EXPECT_TRUE(webSays(scrolled, "half,true,#end"));
    inWeb("scrollTo(0, 0); menu.click()");
    EXPECT_TRUE(webSays(scrolled, "half,false,#/menu"));

    int news = 0;
    const auto showsNewsAfter = [&](const std::string& code) {
        const std::string id = "fresh" + std::to_string(++news);
        serve("shop/list.html", list + "<b id='" + id + "'>new</b>");
        script(code);
        return webSays("!!window." + id, "true");
    };
    EXPECT_TRUE(showsNewsAfter("b.refresh()"));
    for (const std::string own : {"location.reload()", "location.href = location.href.split('#')[0]",
                                  "document.head.innerHTML += '<meta http-equiv=refresh content=0>'"})
        EXPECT_TRUE(showsNewsAfter("b.executeScript(" + quoted(own) + ")")) << own;
    inWeb("beside.outerHTML = \"<a id='far' href='far.html#end'>far</a>\"");
    server.addRule({.when = {{"cmd", "AJAXREQ"}}, .times = 1, .delay = 1500});
    inWeb("far.click(); setInterval(() => location.reload(), 300)");
    ASSERT_TRUE(shows("far")) << "a page that looks for news doesn't hold the user";
    EXPECT_TRUE(webSays("[scrollY > 1000, location.hash].join()", "true,#end"));
    script("b.back()");
    ASSERT_TRUE(shows("list"));
    inWeb("beside.click()");
    EXPECT_TRUE(shows("beside"));
}

// Though it takes long to come, and a frame in it shows it once more.
TEST_F(Browser, AnAdaptedPageAsksOnceAndIsAnsweredOnce) {
    foreign.addRule({.when = {{"path", "/late"}}, .delay = 1500, .body = "late"});
    serve("frame.html",
          "<body><script>setTimeout(() => document.body.innerHTML = '<iframe src=\"' + "
          "location.ancestorOrigins[0] + '/\">', 100)</script>");
    put(appFolder() + "/page.html",
        "<HTML><HEAD><TITLE>page</TITLE><script>var note = '<head><b>', answers = [];"
        "Bridge.onnotify = answer => answers.push(answer);"
        "nativePage.executeScript(\"hear('asked'); b.bridgeNotify('1')\")</script></HEAD><iframe src='" +
            foreign.address() + "/frame.html'></iframe><iframe src='" + foreign.address() +
            "/late'></iframe>");
    showBrowser("adapter='true' action='true' islink='true' url='res:page.html'");
    ASSERT_TRUE(shows("page"));
    RunLoop::main().runWhile([] { return true; }, 1);
    EXPECT_EQ(inWeb("answers + note"), "1<head><b>");
    foreign.addRule({.when = {{"path", "/again"}},
                     .status = 302,
                     .headers = {{"Location", inWeb("location.href")}},
                     .body = ""});
    for (const std::string what : {"iframe", "object", "embed"}) {
        inWeb("var it = document.createElement('" + what + "'); it.src = it.data = '" + foreign.address() +
              "/again'; document.body.append(it)");
        RunLoop::main().runWhile([] { return true; }, 1);
    }
    EXPECT_EQ(heard(), "asked");
}

TEST_F(Browser, AScriptsNewAddressIsNoLink) {
    serve("next.html", "<title>next</title>");
    serve("first.html",
          "<title>first</title><a id='a' href='#' "
          "onclick=\"setTimeout(() => location.href = 'next.html', 50); return false\">Log in</a>");
    const size_t before = OtherPrograms::shared().opened().size();
    for (const std::string attributes : {"", "action='true' ", "action='true' islink='true' "}) {
        showBrowser(attributes + "url='" + foreign.address() + "/first.html'");
        ASSERT_TRUE(shows("first"));
        inWeb("a.click()");
        EXPECT_TRUE(shows("next")) << attributes;
    }
    EXPECT_EQ(OtherPrograms::shared().opened().size(), before);
}

TEST_F(Browser, APageThatNobodyTouchesGetsNoFurtherThanAFewBoxes) {
    serve("first.html",
          "<title>first</title><script>for (let i = 0; i < 9; i++) open('mailto:a@b?subject=' + i)</script>");
    const auto& opened = OtherPrograms::shared().opened();
    const size_t before = opened.size();
    showBrowser("url='" + foreign.address() + "/first.html'");
    ASSERT_TRUE(shows("first"));
    int answered = 0;
    struct : Weakable {
    } user;
    std::function<void()> answer = [&] {
        if (texts().find("Won!") != std::string::npos) answered++, tap("OK");
        RunLoop::main().callAfter(0.05, &user, answer);
    };
    answer();
    inWeb("setTimeout(() => { for (let i = 0; i < 200; i++) alert('Won!'); document.title = 'free' }, 50)");
    EXPECT_TRUE(shows("free"));
    EXPECT_GT(answered, 3);
    EXPECT_LT(answered, 50);
    EXPECT_EQ(opened.size(), before) << "mails that nobody wants to write";
}

TEST_F(Browser, AForeignSiteInAnAdaptedPagesPlaceHearsNothing) {
    serve("own.html", "<title>own</title><form id='f' action='" + foreign.address() + "/other.html'></form>");
    serve("other.html",
          "<title>other</title><script>var got = 'nothing', localCache = {synStrFromPage: (key, value) => "
          "got = value}, Bridge = {bridgeNotify: value => got = value}</script>");
    showBrowser("adapter='true' action='true' islink='true' url='http://shop.example/own.html'");
    ASSERT_TRUE(shows("own"));
    inWeb("f.submit()");
    ASSERT_TRUE(shows("other"));
    script("localCache.set('token', 'secret'); b.bridgeNotify('secret'); b.bridgeReturnStr(1, 'secret')");
    EXPECT_EQ(inWeb("got + Bridge.result"), "nothingundefined");
}

TEST_F(Browser, AnAdaptedPageStillGetsTheAppsFilesAfterTheAnswerToAForm) {
    serve("own.html",
          "<title>own</title><form action='" + foreign.address() +
              "/other.html'><button style='position:fixed;inset:0;width:100%'>Send</button></form>");
    serve("other.html", "<title>other</title>");
    showBrowser("adapter='true' action='true' islink='true' url='http://shop.example/own.html'");
    ASSERT_TRUE(shows("own"));
    const auto getsFiles = [&](const std::string& name) {
        // Asked for only now, so the engine can't have kept it.
        put(appFolder() + "/" + name, "var late = 'here'");
        inWeb("document.head.append(Object.assign(document.createElement('script'), {src: 'file://" +
              appFolder() + "/" + name + "'}))");
        return webSays("window.late + typeof nativePage", "hereobject");
    };
    ASSERT_TRUE(tapLeadsTo("other"));
    script("b.back()");
    ASSERT_TRUE(shows("own"));
    EXPECT_TRUE(getsFiles("back.js"));
    inWeb("fetch('file://" + appFolder() + "/none.js').catch(() => late = 'missed')");
    EXPECT_TRUE(webSays("late", "missed"));
    for (int times = 0; times < 6; ++times) {
        foreign.reset();
        inWeb("document.forms[0].submit()");
        ASSERT_TRUE(soon([&] { return !foreign.requests().empty(); }));
        const std::string next = std::to_string(times);
        serve("next.html", "<title>" + next + "</title><form action='" + foreign.address() + "/other.html'>");
        script("b.loadUrl('http://shop.example/next.html')");
        ASSERT_TRUE(shows(next));
        EXPECT_TRUE(getsFiles(next + ".js"));
    }
}

TEST_F(Browser, AnAdaptedPageSendsWhatADirectOneWould) {
    const std::string form = "<form name='f' method='post' action='/order'><input name='n' value='1'></form>",
                      button = "<input name='n' value='1'><button id='k'>Go</button></form>";
    // What the page's "k" brings to the site.
    const std::pair<std::string, std::string> ways[] = {
        {"<form method='post'>" + button, "POST /shop/PAGE?id=7 n=x"},
        {"<form method='post' action=''>" + button, "POST /shop/PAGE?id=7 n=x"},
        {"<base href='/other/'><form method='post'>" + button, "POST /shop/PAGE?id=7 n=x"},
        {"<form name='f'><input name='n' value='1'></form><button id='k' onclick='f.submit()'>Go</button>",
         "GET /shop/PAGE?n=x "},
        {"<form method='post' action='save'>" + button, "POST /shop/save n=x"},
        {form + "<a id='k' href='#' onclick='f.submit()'>Go</a>", "POST /order n=x"},
        {form + "<a id='k' href='#top'>Go</a><script>k.onclick = () => f.requestSubmit()</script>",
         "POST /order n=x"}};
    showBrowser("adapter='true' action='true' islink='true'");
    int number = 0;
    for (const auto& [way, sent] : ways) {
        SCOPED_TRACE(way);
        const std::string page = std::to_string(++number) + ".html";
        serve("shop/" + page, "<head><title>" + page + "</title></head>" + way);
        script("b.loadUrl('" + foreign.address() + "/shop/" + page + "?id=7')");
        ASSERT_TRUE(shows(page));
        foreign.reset();
        inWeb("document.querySelector('input').value = 'x'; k.click()");
        std::string got;
        EXPECT_TRUE(soon([&] {
            for (const auto& one : foreign.requests())
                if (one.path != "/favicon.ico") got = one.method + " " + one.path + " " + one.body;
            return !got.empty();
        }));
        EXPECT_EQ(got, replaced(sent, "PAGE", page));
        const std::string typed = "document.querySelector('input')?.value";
        ASSERT_TRUE(soon([&] { return inWeb("location.protocol") == "http:"; }));
        inWeb("history.back()");
        EXPECT_TRUE(webSays(typed, "x"));
    }
}

TEST_F(Browser, AnAdaptedPageShowsThePicturesThatItsLinksLeadTo) {
    const std::string picture(UIImage::imageWithColor(UIColor::redColor(), {7, 7})->pngData().view());
    const std::string page = "<a id='a' href='photo.PNG'>photo</a><a id='about' href='File:a.png'>about</a>";
    for (const std::string& place : {site + "/pages/shop/", appFolder() + "/shop/"}) {
        put(place + "page.html", "<title>page</title>" + page);
        put(place + "photo.PNG", picture);
        put(place + "File:a.png", "\n<title>about</title>");
    }
    for (const std::string address : {"http://shop.example/shop/page.html", "res:shop/page.html"}) {
        showBrowser("adapter='true' action='true' islink='true' url='" + address + "'");
        ASSERT_TRUE(shows("page"));
        inWeb("a.click()");
        EXPECT_TRUE(webSays("document.images[0]?.naturalWidth", "7")) << address;
        script("b.back()");
        ASSERT_TRUE(shows("page"));
        inWeb("about.href = './File:a.png'; about.click()");
        EXPECT_TRUE(shows("about")) << address;
    }
}

TEST_F(Browser, AnAdaptedPageThatDidntComeIsAskedForAgain) {
    server.addRule({.when = {{"cmd", "AJAXREQ"}}, .times = 1, .status = 500, .body = ""});
    serve("page.html", "<title>page</title>");
    showBrowser("adapter='true' url='http://shop.example/page.html'");
    ASSERT_TRUE(soon([&] { return !server.requests("AJAXREQ").empty(); }));
    command(R"({"do":"settle","ms":120000})");
    script("b.refresh()");
    EXPECT_TRUE(shows("page"));
}

TEST_F(Browser, AnAdaptedPageThatIsOnItsWayEndsWhenSomebodyGoesOn) {
    const std::string form = "<form method='post' action='" + server.address() + "/order'";
    server.addRule({.when = {{"path", "/order"}},
                    .headers = {{"Content-Type", "text/html"}},
                    .body = "<title>ordered</title>"});
    for (const std::string name : {"one", "two", "three", "late"})
        serve(name + ".html", "<title>" + name + "</title><a id='late' href='late.html'>late</a>" + form +
                                  "></form>" + form +
                                  " target='frame'></form><iframe name='frame'></iframe>");
    const std::string site = "http://shop.example/", load = "b.loadUrl('" + site;
    showBrowser("adapter='true' action='true' islink='true' url='" + site + "one.html'");
    ASSERT_TRUE(shows("one"));
    for (const std::string name : {"two", "three"}) {
        script(load + name + ".html')");
        ASSERT_TRUE(shows(name));
    }
    script("b.back()");
    ASSERT_TRUE(shows("two"));
    const std::string inPage = "b.executeScript('";
    const struct {
        std::string code, title, wayBack;
    } cases[] = {{"b.back()", "one", "b.forward()"},
                 {inPage + "history.back()')", "one", "b.forward()"},
                 {"b.forward()", "three", "b.back()"},
                 {inPage + "document.forms[0].submit()')", "ordered", load + "two.html')"},
                 {inPage + "document.forms[1].submit()')", "late", load + "two.html')"},
                 {"b.back(); " + load + "three.html')", "three", ""}};
    for (const auto& [code, title, wayBack] : cases) {
        const size_t before = server.requests("AJAXREQ").size();
        server.addRule({.when = {{"cmd", "AJAXREQ"}}, .times = 1, .delay = 700});
        inWeb("late.click()");
        ASSERT_TRUE(soon([&] { return server.requests("AJAXREQ").size() > before; })) << code;
        script(code);
        EXPECT_TRUE(shows(title)) << code;
        RunLoop::main().runWhile([] { return true; }, 1);
        EXPECT_EQ(inWeb("document.title"), title) << code;
        script(wayBack);
        ASSERT_TRUE(wayBack.empty() || shows("two")) << code;
    }
}

TEST_F(Browser, AFormsAnswerThatIsAFileIsKept) {
    serve("form.html", "<title>form</title><form id='f' method='post'></form>");
    server.addRule({.when = {{"path", "/order"}}, .status = 303, .headers = {{"Location", "/export"}}});
    standin::Rule file{
        .when = {{"path", "/export"}},
        .status = 200,
        .headers = {{"Content-Disposition", "attachment; filename=bill.csv"}, {"Content-Type", "text/csv"}},
        .body = "a;b"};
    server.addRule(file);
    showBrowser("url='" + server.address() + "/form.html'");
    ASSERT_TRUE(shows("form"));
    for (const auto& [action, name] : {std::pair{"/export", "bill.csv"}, {"/order", "(1)bill.csv"}}) {
        inWeb("f.action = '" + std::string(action) + "'; f.submit()");
        const std::string kept = root() + "/data/download/" + name;
        EXPECT_TRUE(soon([&] { return NSFileManager::readFile(kept).view() == "a;b"; })) << action;
    }
    // Before its answer begins frames may ask for more.
    file.delay = 2000;
    for (const std::string name : {"one", "two", "three"}) {
        inWeb("document.body.insertAdjacentHTML('beforeend', '<iframe name=" + name + ">')");
        file.when = {{"path", "/" + name}};
        server.addRule(file);
    }
    inWeb(
        "for (f.target of ['one', 'two']) { f.action = f.target; f.submit() }"
        "setTimeout(() => frames.three.location = '/form.html', 500)");
    for (const std::string name : {"(2)bill.csv", "(3)bill.csv"})
        EXPECT_TRUE(soon([&] { return NSFileManager::fileExistsAtPath(root() + "/data/download/" + name); }));
    EXPECT_EQ(server.requests("DOWNLOAD").size(), 0u);

    server.addRule({.when = {{"path", "/endless"}},
                    .status = 200,
                    .headers = {{"Content-Disposition", "attachment; filename=a.bin"}},
                    .body = std::string(1000000, 'a'),
                    .pace = 1000});
    const std::string folder = root() + "/on-its-way";
    NSFileManager::createFolder(folder);
    setenv("TMPDIR", folder.c_str(), 1);
    inWeb("f.action = '/endless'; f.submit()");
    const auto isEmpty = [&] { return std::filesystem::is_empty(folder); };
    EXPECT_TRUE(soon([&] { return !isEmpty(); }));
    unsetenv("TMPDIR");
    put(appFolder() + "/page/next.xhtml", "<html><body>next</body></html>");
    script("open('res:page/next.xhtml', false)");
    EXPECT_TRUE(soon(isEmpty)) << "nothing stays when the page goes before the file is there";
}

TEST_F(Browser, AFormsAnswerThatBreaksOffIsToldAndNotAskedForAgain) {
    serve("form.html", "<title>form</title><form id='f' method='post'></form>");
    const auto isTold = [&] {
        return paintedTexts().find("The server didn't send the file.") != std::string::npos;
    };
    // With a mark the engine would ask for the rest, without one for all of it.
    for (const std::string mark : {"\"1\"", ""}) {
        showBrowser("url='" + server.address() + "/form.html'");
        ASSERT_TRUE(shows("form"));
        server.reset();
        server.addRule({.when = {{"path", "/export"}},
                        .status = 200,
                        .headers = {{"Content-Disposition", "attachment; filename=bill.csv"}, {"ETag", mark}},
                        .body = "a;b",
                        .cut = 2});
        inWeb("f.action = '/export'; f.submit()");
        EXPECT_TRUE(soon(isTold)) << mark;
        tap("OK");
        std::string asked;
        for (const auto& request : server.requests())
            if (request.path == "/export") asked += request.method;
        EXPECT_EQ(asked, "POST") << mark;
    }
    EXPECT_FALSE(NSFileManager::fileExistsAtPath(root() + "/data/download/bill.csv"));
}

TEST_F(Browser, AddressesAreRewrittenWhereTheyStand) {
    showBrowser("adapter='true'");
    const auto proxied = [&](const std::string& address) {
        return server.address() + "/process/w?url=" + base64(address) + "&appid=" + base64(App);
    };
    const std::string own = "file:" + appFolder() + "/p";
    script("b.getAdapterHtml('<base href=\"http://h/a/b.html\">')");
    const std::pair<std::string, std::string> cases[] = {
        {R"(<img class="p" src="p">)", R"(<img class="p" src=")" + proxied("http://h/a/b.html/p") + "\">"},
        {"<img src=res:p alt='x'>", "<img src=" + own + " alt='x'>"},
        {"<img src='" + appFolder() + "/p'>", "<img src='" + own + "'>"},
        {"<link href='../../../.\\c'>", "<link href='" + proxied("http://h/c") + "'>"},
        {"<img src='//other.test/x.png?u=a//b'>",
         "<img src='" + proxied("http://other.test/x.png?u=a//b") + "'>"},
        {"<script src='https://x/?a&amp;b'>", "<script src='" + proxied("https://x/?a&b") + "'>"},
        {"background: red url( res:p )", "background: red url( " + own + " )"},
        {"background-image:url(\"res:p\")", "background-image:url(\"" + own + "\")"},
        // No quote that a stranger has typed comes into the page, wherever his text stands.
        {"<p onclick=\"a.do?n=O&#39;Brien&amp;b\">",
         R"(<p onclick="javascript:browser.load(&#39;a.do?n=O\&#39;Brien&amp;b&#39;);">)"},
        {"<p>onclick='a?&lt;b&gt;'", "<p>onclick='javascript:browser.load(&#39;a?&lt;b&gt;&#39;);'"},
        {"<input value='background:url(res:p onfocus=a() x=)'>",
         "<input value='background:url(" + own + "%20onfocus=a%28) x=)'>"},
        {"<p ontouchstart='on'>", "<p ontouchstart='javascript:browser.load(&#39;on&#39;);'>"},
        {"<base href=.><img src=p>", "<base href=.><img src=" + proxied("http://h/a/b.html/p") + ">"},
        {"<base href=../><img src=p>", "<base href=../><img src=" + proxied("http://h/a/p") + ">"}};
    for (const auto& [markup, rewritten] : cases)
        EXPECT_EQ(script("b.getAdapterHtml(" + quoted(markup) + ")"), rewritten);
    // A stranger's text may end like the beginning of an address, and scripts have quotes of their own.
    for (const char* kept :
         {"<img alt='src=' title=' src=x onerror=a() '>",
          "<p title='background:url('><p title=' onclick=a() '>", "<p title=\"background:url(\" class=\"b\">",
          R"(<script>a = "<img src=\"p\">"</script>)", R"(<script>a = "<img src=" + b + ">"</script>)",
          R"(<script>a = "<img src=res:p<\/script>"</script>)", "<p onclick='a?&#1;#39;+b+&#1;#39;'>"})
        EXPECT_EQ(script("b.getAdapterHtml(" + quoted(kept) + ")"), kept);
    for (const char* link : {"list.do?id=1&amp;to=http://x:80/?a=b", "list.do;sid=1", "train.do?time=08:30",
                             "res:a b.html", "/a-b.html#c"})
        EXPECT_NE(
            script("b.getAdapterHtml(\"<p onclick='" + std::string(link) + "'>\")").find("browser.load("),
            std::string::npos)
            << link;
    // What a button does to its form isn't lost.
    for (const char* kept : {"<img src='data:image/png;base64,AA'><img src=''>",
                             "<p onclick='f(1)' ontouchstart=''>", "<base href='res:web'><img src='p'>",
                             "<p onclick=\"this.form.how.value='no'\" ontouchstart='return false'>",
                             "<script>say('<base href=http://evil/>')</script><img src='p'>",
                             "<p onclick='f[&#39;how&#39;].value=&#39;no&#39;' ontouchstart='n++'>",
                             "<p onclick='this.checked?how.value=1:how.value=0' ontouchstart='return;'>",
                             "<p onclick='this.checked?n++:n--' ontouchstart='this.checked?how.value=1:0'>",
                             "<p onclick=\"action='no.do'\" ontouchstart=' javascript:n=1'>"})
        EXPECT_EQ(script("b.getAdapterHtml(" + quoted(kept) + ")"), kept);
    EXPECT_EQ(script("b.getAdapterUrlPath('http://x/')"), proxied("http://x/"));
    EXPECT_EQ(script("b.getAdapterUrlPath('res:p')"), appFolder() + "/p");
}

TEST_F(Browser, TheFileViewShowsWhatItCanAndOffersTheRestToOtherPrograms) {
    put(appFolder() + "/page/a b.html", "<body bgcolor='#00ff00'>");
    put(appFolder() + "/page/a.docx", std::string("PK\3\4\0\0", 6));
    showPage(
        "<body style='padding:0'><filebrowser src='a b.html' style='height:200px'/>"
        "<filebrowser src='res:page/a.docx' style='height:200px'/></body>");
    EXPECT_TRUE(soon([&] { return paintedTexts(), colorAt(160, 100) == "#00FF00"; }));
    ASSERT_TRUE(soon([&] { return painted().ends_with("Open with another program"); })) << painted();
    tapAt(160, 320);
    const auto& opened = OtherPrograms::shared().opened();
    EXPECT_TRUE(!opened.empty() && opened.back().ends_with("/page/a.docx")) << painted();
}

TEST_F(Browser, APageFromOutsideReadsNoFileButThoseThatCameWithIt) {
    const std::string letter = root() + "/data/push/7/", downloads = root() + "/data/download/";
    const struct {
        std::string page, shown, file;
        bool mayRead;
    } cases[] = {{downloads + "一 a.html", "sys:data/download/一 a.html", downloads + "secret.txt", false},
                 {downloads + "b/a.html", "sys:data/download/b/a.html", downloads + "secret.txt", false},
                 {letter + "a.html", "sys:data/push/7/a.html", root() + "/data/push/78/secret.txt", false},
                 {letter + "b.html", "sys:data/push/7/b.html", letter + "beside.txt", true},
                 {appFolder() + "/page/a.html", "a.html", downloads + "secret.txt", true}};
    std::string views, expected;
    for (const auto& each : cases) {
        put(each.file, "secret");
        put(each.page, "<body><script>var r = new XMLHttpRequest(); r.open('GET', 'file://" + each.file +
                           "'); r.onloadend = () => document.bgColor = r.responseText ? '#ff0000' : "
                           "'#00ff00'; r.send()</script>");
        views += "<filebrowser src='" + each.shown + "' style='height:80px'/>";
        expected += each.mayRead ? "#FF0000" : "#00FF00";
    }
    showPage("<body style='padding:0'>" + views + "</body>");
    EXPECT_TRUE(soon([&] {
        paintedTexts();
        std::string seen;
        for (int i = 0; i < 5; ++i) seen += colorAt(160, 80 * i + 40);
        return seen == expected;
    }));
}

TEST_F(Browser, ADownloadedPageHasNoHelperThatReadsForIt) {
    const std::string secret = root() + "/data/download/secret.txt";
    put(secret, "secret");
    put(root() + "/data/download/a.html",
        "<body><script>const say = color => document.bgColor ||= color; setTimeout(say, 1500, '#00ff00');"
        "new WebSocket('" +
            replaced(foreign.address(), "http", "ws") +
            "/told').onopen = () => say('#0000ff');"
            "const helper = new Blob([`onconnect = event => { const r = new XMLHttpRequest(); r.open('GET', "
            "'file://" +
            secret +
            "', false); r.send(); event.ports[0].postMessage(r.responseText) }`]);"
            "new SharedWorker(URL.createObjectURL(helper)).port.onmessage = () => say('#ff0000')</script>");
    showPage(
        "<body style='padding:0'><filebrowser src='sys:data/download/a.html' style='height:200px'/></body>");
    EXPECT_TRUE(soon([&] { return paintedTexts(), colorAt(160, 100) != "#FFFFFF"; }));
    EXPECT_EQ(colorAt(160, 100), "#00FF00");
    EXPECT_TRUE(foreign.requests().empty());
}

TEST_F(Browser, AQuestionOfTheWebPageIsTheClientsOwnDialog) {
    showBrowser("", "<title>ready</title>");
    ASSERT_TRUE(shows("ready"));
    std::string typed;
    // The test stands still with the web page, so a call of the run loop answers.
    std::function<void()> answer = [&] {
        if (texts().find("Really?") == std::string::npos)
            return void(RunLoop::main().callAfter(0.05, answer));
        RunLoop::main().callAfter(1, [&] {
            if (!typed.empty()) command(R"({"do":"type","text":")" + typed + "\"}");
            tap("OK");
        });
    };
    for (const auto& [question, added, result] :
         {std::tuple{"confirm('Really?')", "", "true"}, {"prompt('Really?', 'Ann')", "a", "Anna"}}) {
        typed = added;
        answer();
        inWeb(std::string("setTimeout(() => location = 'callbynotify:note(' + ") + question + " + ')', 100)");
        EXPECT_TRUE(hears().starts_with(std::string("b[\"") + result + "\"")) << question;
    }
}

TEST_F(Browser, AnUpdateOfTheAppAsksWhereSomebodyIsAtTheWebPage) {
    showBrowser("", "<title>order</title><script>onclick = () => document.title = 'begun'</script>");
    const auto asks = [this] {
        script("util.execScript('script:closesrv?id=" + std::string(App) + "')");
        wait();
        return texts().find("Start it anew now?") != std::string::npos;
    };
    ASSERT_TRUE(shows("order"));
    EXPECT_FALSE(asks());
    paintedTexts();
    ASSERT_TRUE(shows("order"));
    ASSERT_TRUE(tapLeadsTo("begun"));
    EXPECT_TRUE(asks());
}

TEST_F(Browser, AFileThatItDoesntShowIsDownloaded) {
    serve("list.html", "<title>list</title><a id='zip' href='all.zip'>all</a><a id='pdf' href='a.pdf'>a</a>");
    serve("all.zip", "PK");
    serve("a.pdf", "%PDF-1.4");
    showBrowser("action='true' islink='true' url='" + server.address() + "/list.html'");
    ASSERT_TRUE(shows("list"));
    size_t downloads = 0;
    for (const std::string id : {"zip", "pdf"}) {
        inWeb(id + ".click()");
        EXPECT_TRUE(soon([&] { return server.requests("DOWNLOAD").size() > downloads; })) << id;
        downloads = server.requests("DOWNLOAD").size();
        EXPECT_TRUE(webSays("document.title", "list"));
    }
}

TEST_F(Browser, AFileOfTheAppThatItDoesntShowGoesToAnotherProgram) {
    const auto& opened = OtherPrograms::shared().opened();
    for (const std::string shown : {"browser action='true' islink='true' url", "filebrowser src",
                                    "browser action='true' islink='true' adapter='true' url"})
        for (const std::string file : {"a b.zip", "a.pdf"}) {
            put(appFolder() + "/page/" + file, "%PDF-1.4");
            put(appFolder() + "/page/list.html",
                "<body style='margin:0'><a href='" + file +
                    "' style='display:block;height:200px;background:#0f0'>a</a>");
            showPage("<body style='padding:0'><" + shown +
                     "='res:page/list.html' style='height:200px'/></body>");
            ASSERT_TRUE(soon([&] { return paintedTexts(), colorAt(160, 100) == "#00FF00"; })) << shown;
            const size_t before = opened.size();
            tapAt(160, 100);
            EXPECT_TRUE(soon([&] {
                return opened.size() > before && opened.back().ends_with("/page/" + file);
            })) << shown
                << file;
        }
}

TEST_F(Browser, AFileThatItsPageMakesIsDownloaded) {
    const std::string folder = root() + "/data/download/";
    showBrowser("", "<title>list</title><a id='a'>a</a>");
    ASSERT_TRUE(shows("list"));
    const std::string blob = "URL.createObjectURL(new Blob(['a;b']))";
    for (const auto& [steps, name] :
         {std::pair{"a.download = 'list.csv'; a.href = " + blob, "list.csv"},
          {"a.href = " + blob, "(1)list.csv"},
          {"a.download = '列表.csv'; a.href = 'data:text/csv,a;b'", "列表.csv"}}) {
        inWeb(steps + "; a.click()");
        EXPECT_TRUE(soon([&] { return NSFileManager::readFile(folder + name).view() == "a;b"; })) << name;
        EXPECT_TRUE(soon([&] { return texts().find(name) != std::string::npos; })) << texts();
    }
}

TEST_F(Browser, AFileThatItsPageOpensIsDownloadedToo) {
    serve("list.html", "<title>list</title><a id='a' href='data:text/csv,a;b'>a</a>");
    const auto kept = [&](const std::string& kind) {
        const auto files = NSFileManager::contentsOfFolder(root() + "/data/download");
        return std::ranges::count_if(*files, [&](const auto& file) { return file.ends_with(kind); });
    };
    int times = 0;
    for (const std::string mode : {"islink='true' ", "adapter='true' ", "adapter='true' islink='true' "}) {
        showBrowser("action='true' " + mode + "url='" + foreign.address() + "/list.html'");
        ASSERT_TRUE(shows("list"));
        inWeb("a.click()");
        EXPECT_TRUE(soon([&] { return kept(".csv") > times; })) << mode;
        inWeb("open(URL.createObjectURL(new Blob(['%PDF'], {type: 'application/pdf'})))");
        EXPECT_TRUE(soon([&] { return kept(".pdf") > times; })) << mode;
        ++times;
    }
}

TEST_F(Browser, ManyFilesOfAPageAreAllKeptAndTheirListComesUpOnce) {
    showBrowser("", "<title>list</title><a id='a' download='list.csv'>a</a>");
    ASSERT_TRUE(shows("list"));
    // The engine takes ten in a second.
    inWeb(
        "a.href = URL.createObjectURL(new Blob(['a;b'])); var left = 60; const make = () => {"
        "for (let i = 0; i < 10; i++) a.click(); if (left -= 10) setTimeout(make, 1100) }; make()");
    const auto isListed = [&] { return texts().find("list.csv") != std::string::npos; };
    ASSERT_TRUE(soon(isListed));
    wait();
    tap("Back");
    EXPECT_TRUE(
        soon([&] { return NSFileManager::fileExistsAtPath(root() + "/data/download/(59)list.csv"); }));
    wait();
    EXPECT_FALSE(isListed());
    tapAt(50, 50);
    inWeb("setTimeout(() => a.click(), 1100)");
    EXPECT_TRUE(soon(isListed)) << "after a touch the user waits for it";
}

TEST_F(Browser, AnAppHandsOverASessionAsOftenAsItLikes) {
    serve("own.html", "<title>own</title><script>document.cookie = 'session=own; path=/'</script>");
    showBrowser("url='" + server.address() + "/own.html'");
    ASSERT_TRUE(shows("own"));
    const std::string echo = quoted(server.address() + "/echo");
    for (const std::string session : {"session=one", "session=two"}) {
        script("b.setCookie(" + echo + ", '" + session + "; x=1'); b.loadUrl(" + echo + ")");
        EXPECT_TRUE(soon([&] { return cookieSentFor("/echo").find(session) != std::string::npos; }))
            << cookieSentFor("/echo");
    }
    // Whoever logs in is another user.
    install("login@kest", {{"index", "<html islogin='true'><body>Login</body></html>"}});
    open("login@kest", "index");
    script("new Ajax('http://x/', 'GET', '', function () {}, function () {}).send(); open('script:exit')");
    EXPECT_TRUE(soon([&] { return !server.requests("AJAXREQ").empty(); }));
    server.reset();
    open(App, "index");
    script("b.loadUrl(" + echo + ")");
    EXPECT_TRUE(soon([&] { return cookieSentFor("/echo") != "no request"; }));
    EXPECT_EQ(cookieSentFor("/echo"), "GET ");
}

TEST_F(Browser, LeadsBackToNoPageThatHasLedOnByItself) {
    server.addRule({.when = {{"path", "/never"}}, .silent = true});
    server.addRule({.when = {{"path", "/home.html"}}, .headers = {{"Cache-Control", "no-store"}}});
    serve("start.html", "<script>setTimeout(() => location = 'home.html', 100)</script>");
    serve("home.html", "<title>home</title><img src='never'>");
    showBrowser("url='" + server.address() + "/start.html'");
    ASSERT_TRUE(webSays("document.title", "home"));
    EXPECT_EQ(script("b.back()"), "false") << "or its page can't be left";
    const auto goOn = [this] {
        script("b.loadUrl('" + server.address() + "/echo')");
        return webSays("location.pathname", "/echo");
    };
    ASSERT_TRUE(goOn());
    EXPECT_EQ(script("b.back()"), "true");
    ASSERT_TRUE(webSays("document.title", "home"));
    EXPECT_EQ(script("b.back()"), "false");

    ASSERT_TRUE(goOn());
    server.addRule({.when = {{"path", "/home.html"}}, .silent = true});
    EXPECT_EQ(script("b.back()"), "true");
    RunLoop::main().runWhile([] { return true; }, 0.3);
    EXPECT_EQ(script("b.back()"), "true") << "of an impatient user";
    EXPECT_EQ(script("b.back()"), "false") << "or a silent server keeps him there";
}

TEST_F(Browser, LeadsBackWithinAPageAndThenToTheOneBefore) {
    const std::string link = "<style>a{display:block;height:200px}</style><a href='";
    serve("list.html", "<title>list</title>" + link + "plan.html'>plan</a>");
    serve("plan.html", "<title>plan</title>" + link + "#part'>part</a>");
    showBrowser("action='true' islink='true' url='" + server.address() + "/list.html'");
    ASSERT_TRUE(shows("list"));
    ASSERT_TRUE(tapLeadsTo("plan"));
    for (int tap = 0; tap < 30 && inWeb("location.hash") != "#part"; ++tap) {
        tapAt(50, 50);
        RunLoop::main().runWhile([&] { return inWeb("location.hash") != "#part"; }, 4);
    }
    EXPECT_EQ(script("b.back()"), "true");
    EXPECT_TRUE(webSays("location.hash", ""));
    RunLoop::main().runWhile([] { return true; }, 0.5);
    EXPECT_EQ(script("b.back()"), "true");
    EXPECT_TRUE(shows("list"));
}

TEST_F(Browser, GoesOnWithTheLoginOfTheApp) {
    const std::string own = "http://localhost:" + std::to_string(server.port());
    showBrowser("url='" + own + "/echo'");
    ASSERT_TRUE(webSays("location.pathname", "/echo"));
    const auto sentAfter = [&](const std::string& answer, const std::string& next) {
        server.reset();
        server.addRule({.when = {{"path", "/login"}},
                        .status = 200,
                        .headers = {{"Set-Cookie", answer + "; Path=/"}},
                        .body = ""});
        script("new DirectAjax({url: '" + own + "/login', successFunction: function () { " + next +
               " }}).send()");
        EXPECT_TRUE(soon([&] { return cookieSentFor("/echo") != "no request"; }));
        return cookieSentFor("/echo");
    };
    // First, as the request of a page that is on its way out may never be sent.
    EXPECT_EQ(sentAfter("session=eve", "b.executeScript(\"fetch('/echo')\")"), "GET session=eve");
    EXPECT_EQ(sentAfter("session=ann", "b.loadUrl('" + own + "/echo')"), "GET session=ann");
    EXPECT_EQ(sentAfter("session=bob", "b.refresh()"), "GET session=bob");
    EXPECT_EQ(sentAfter("session=; Max-Age=0", "b.refresh()"), "GET ");
    EXPECT_EQ(sentAfter("session=joe", "b.refresh()"), "GET session=joe");
    ASSERT_TRUE(webSays("document.cookie = 'session=; path=/; max-age=0'; document.cookie", ""));
    EXPECT_EQ(sentAfter("x=1", "b.refresh()"), "GET x=1") << "what a page has ended isn't given back";

    auto& cookies = NSHTTPCookieStorage::sharedHTTPCookieStorage();
    cookies.setCookie({.name = "session", .value = "short", .domain = "localhost"},
                      *NSURL::URLWithString(own));
    cookies.clearSession();
    RunLoop::main().runWhile([] { return true; }, 0.5);
    EXPECT_TRUE(cookies.cookies().empty()) << "the browser brings it back";
}

TEST_F(Browser, AHandedOverSessionStaysWithItsHost) {
    const std::string port = std::to_string(server.port());
    showBrowser("");
    for (const int status : {302, 307}) {
        server.reset();
        server.addRule({.when = {{"path", "/away"}},
                        .status = status,
                        .headers = {{"Location", "http://localhost:" + port + "/elsewhere"}},
                        .body = ""});
        const std::string away = quoted(server.address() + "/away");
        script("b.setCookie(" + away + ", 'session=one'); b.loadUrl(" + away + ")");
        EXPECT_TRUE(soon([&] { return cookieSentFor("/elsewhere") != "no request"; }));
        EXPECT_EQ(cookieSentFor("/away"), "POST session=one");
        EXPECT_EQ(cookieSentFor("/elsewhere"), status == 302 ? "GET " : "POST ");
    }
}

TEST_F(Browser, LoadingAPageAgainSendsNoFormASecondTime) {
    const auto answer = [&](const standin::Headers& when, const std::string& title) {
        server.addRule({.when = when,
                        .status = 200,
                        .headers = {{"Content-Type", "text/html"}},
                        .body = "<title>" + title + "</title>"});
    };
    answer({{"path", "/order"}}, "your orders");
    answer({{"path", "/order"}, {"Content-Type", "application/x-www-form-urlencoded"}}, "ordered");
    const std::string order = "'" + server.address() + "/order'";
    const auto posts = [&] {
        const auto requests = server.requests();
        return std::ranges::count(requests, "POST", &standin::Request::method);
    };
    showBrowser("", "<title>shop</title><form method='post' action=" + order + "></form>");
    ASSERT_TRUE(shows("shop"));
    const auto sendForm = [&] {
        inWeb("document.forms[0].submit()");
        return shows("ordered");
    };
    ASSERT_TRUE(sendForm());
    script("b.refresh()");
    EXPECT_TRUE(shows("your orders"));
    script("b.loadData('<title>shop</title><form method=post action=' + " + quoted(order) + " + '></form>')");
    ASSERT_TRUE(shows("shop") && sendForm());
    endPageProcesses();
    ASSERT_TRUE(soon([&] { return texts().find("Load it again") != std::string::npos; }));
    tap("Load it again");
    EXPECT_TRUE(shows("your orders"));
    EXPECT_EQ(posts(), 2);
    // What hands over a session is no form.
    const std::string session = "'" + server.address() + "/echo'";
    script("b.setCookie(" + session + ", 'a=1'); b.loadUrl(" + session + ")");
    ASSERT_TRUE(webSays("document.readyState + location.pathname", "complete/echo"));
    script("b.refresh()");
    EXPECT_TRUE(soon([&] { return posts() == 4; }));
}

TEST_F(Browser, AFormStaysAsItIsWhileItsServerIsAway) {
    auto shop = std::make_unique<standin::StandInServer>(site);
    const int port = shop->port();
    const std::string address = shop->address();
    serve("form.html",
          "<title>form</title><form method='post' action='/order'><input name='what'><button "
          "style='position:fixed;inset:0;top:50%'>Send</button></form>");
    const auto goAway = [&] { shop.reset(); };
    const auto comeBack = [&] { shop = std::make_unique<standin::StandInServer>(site, port); };
    goAway();
    showBrowser("url='" + address + "/form.html'");
    const auto engineTellsIt = [&] { return soon([&] { return inWeb("document.title") == "127.0.0.1"; }); };
    ASSERT_TRUE(engineTellsIt());
    EXPECT_EQ(texts().find("could not be read"), std::string::npos);
    comeBack();
    script("b.refresh()");
    ASSERT_TRUE(shows("form"));
    goAway();
    open(App, "index");
    paintedTexts();
    ASSERT_TRUE(engineTellsIt());
    comeBack();
    inWeb("document.getElementById('reload-button').click()");
    ASSERT_TRUE(shows("form"));

    inWeb("document.forms[0].what.value = '30 chairs'");
    // Nobody types that fast: after its own page about the error the engine keeps this one only in a moment.
    RunLoop::main().runWhile([] { return true; }, 1);
    constexpr int Taps = 8;
    for (const bool byApp : {false, true}) {
        goAway();
        const auto isTold = [&] { return texts().find("The page could not be read.") != std::string::npos; };
        // The engine hears a tap only once it has drawn the page. Without a screen it sometimes never does.
        for (int i = byApp ? Taps : 0; i <= Taps && !isTold(); ++i) {
            if (i < Taps)
                tapAt(160, 400);
            else
                inWeb("document.forms[0].submit()");
            RunLoop::main().runWhile([&] { return !isTold(); }, i < Taps ? 2 : 30);
        }
        ASSERT_TRUE(isTold()) << byApp;
        wait();
        tap("OK");
        wait();
        inWeb("location.reload()");
        RunLoop::main().runWhile([] { return true; }, 0.5);
        EXPECT_EQ(texts().find("could not be read"), std::string::npos) << "what a page does by itself";
        EXPECT_EQ(inWeb("document.forms[0].what.value"), "30 chairs");
        comeBack();
    }
    shop->addRule({.when = {{"path", "/order"}},
                   .status = 200,
                   .headers = {{"Content-Type", "text/html"}, {"Cache-Control", "no-store"}},
                   .body = "<title>ordered</title>"});
    tapAt(160, 400);
    if (!shows("ordered")) inWeb("document.forms[0].submit()");
    ASSERT_TRUE(shows("ordered"));
    EXPECT_EQ(shop->requests()[0].method + shop->requests()[0].body, "POSTwhat=30+chairs");

    // Nothing is sent again on the way back, which leads past an answer that the engine doesn't have any
    // more.
    serve("next.html", "<title>next</title>");
    script("b.loadUrl('" + address + "/next.html')");
    ASSERT_TRUE(shows("next"));
    script("b.back()");
    ASSERT_TRUE(soon([&] { return script("b.url") == address + "/order"; }));
    script("b.back()");
    EXPECT_TRUE(shows("form"));

    // A screen that a timer leads on has perhaps nobody who would close the alert.
    goAway();
    const std::string load = "b.loadUrl('" + address + "/next.html')";
    const auto isTold = [&] { return texts().find("could not be read") != std::string::npos; };
    script("var timer = setInterval(() => " + load + ", 500)");
    for (int i = 0; i < 3; ++i) {
        wait(600);
        RunLoop::main().runWhile([] { return true; }, 0.5);
        EXPECT_FALSE(isTold());
    }
    script("clearInterval(timer); " + load);
    EXPECT_TRUE(soon(isTold));
}

TEST_F(Browser, KeepsNothingForTheNextUser) {
    serve("mail.html",
          "<script>document.title = (localStorage.user || 'nobody') + document.cookie;"
          "localStorage.user = 'Ann'; document.cookie = 'a=1'</script>");
    showBrowser("url='http://localhost:" + std::to_string(server.port()) + "/mail.html'");
    ASSERT_TRUE(shows("nobody"));
    open(App, "index");
    ASSERT_TRUE(shows("Anna=1"));
    Http::getInstance()->forgetUser();
    inWeb("document.cookie = 'user=Ann'");
    ASSERT_TRUE(webSays("document.cookie", "user=Ann"));
    RunLoop::main().runWhile([] { return true; }, 0.5);
    EXPECT_TRUE(NSHTTPCookieStorage::sharedHTTPCookieStorage().cookies().empty());
    open(App, "index");
    EXPECT_TRUE(shows("nobody"));
    open(App, "index");
    EXPECT_TRUE(shows("Anna=1"));

    install("visit@acme", {{"index", "<html islogin='true'><body/></html>"}});
    const std::string login = "new Ajax('" + server.address() + "/login', 'get', '', null, null).send()";
    for (const char* user : {"Ann", "nobody"}) {
        open("visit@acme", "index");
        script(login);
        wait(1000);
        script("util.execScript('script:exitapp')");
        wait();
        open(App, "index");
        EXPECT_TRUE(shows(user));
        script("util.execScript('script:exitapp')");
        wait(1000);
    }
}

TEST_F(Browser, AnAdaptedPageIsItsOwnBase) {
    const auto proxied = [&](const std::string& address) {
        return server.address() + "/process/w?url=" + base64(address) + "&appid=" + base64(App);
    };
    serve("shop/index.html",
          "<title>shop</title><img src='own.svg'><img src='/top.svg'><img src='../up.svg'>"
          "<a id='a' href='next.html'>next</a><p style='height:3000px'></p><i id='end'>end</i>");
    serve("shop/next.html", "<title>next</title>");
    showBrowser("adapter='true' action='true' islink='true' url='http://shop.example/shop/index.html?a=/b'");
    ASSERT_TRUE(shows("shop"));
    const char* const addresses[] = {"http://shop.example/shop/own.svg", "http://shop.example/top.svg",
                                     "http://shop.example/up.svg"};
    for (int i = 0; i < 3; ++i)
        EXPECT_TRUE(
            webSays("document.images[" + std::to_string(i) + "].getAttribute('src')", proxied(addresses[i])));
    inWeb("a.href = 'plan.zip?v=2'; a.click()");
    ASSERT_TRUE(soon([&] { return !server.requests("DOWNLOAD").empty(); }));
    EXPECT_EQ(server.requests("DOWNLOAD")[0].field("url"), "http://shop.example/shop/plan.zip?v=2");
    inWeb("a.href = '#end'; a.click()");
    EXPECT_TRUE(soon([&] { return inWeb("String(scrollY > 1000)") == "true"; }));
    inWeb("a.href = 'next.html'; a.click()");
    EXPECT_TRUE(shows("next"));
    inWeb("document.body.innerHTML = \"<a id='b' href='?page=2'>2</a>\"; b.click()");
    EXPECT_TRUE(soon([&] {
        return server.requests("AJAXREQ").back().field("url") == "http://shop.example/shop/next.html?page=2";
    }));
    // What came before counts no more when the app names another page, or brings the markup itself.
    serve("shop/last.html", "<title>last</title><a id='b' href='?page=3'>3</a>");
    script("b.loadUrl('http://shop.example/shop/last.html', 'http://shop.example/shop/')");
    ASSERT_TRUE(shows("last"));
    inWeb("b.click()");
    EXPECT_TRUE(soon([&] {
        return server.requests("AJAXREQ").back().field("url") == "http://shop.example/shop/last.html?page=3";
    }));
    script(
        "b.loadData('<title>own</title><a id=c href=#end>end</a><p style=height:3000px></p><i id=end>end</i>'"
        ", 'http://shop.example/shop')");
    ASSERT_TRUE(shows("own"));
    inWeb("c.click()");
    EXPECT_TRUE(soon([&] { return inWeb("String(scrollY > 1000)") == "true"; }));
}

TEST_F(Browser, NobodyLogsInForTheUser) {
    server.addRule({.when = {{"path", "/locked"}},
                    .status = 401,
                    .headers = {{"WWW-Authenticate", "Basic realm=\"a\""}, {"Content-Type", "text/html"}},
                    .body = "<title>Please log in</title>"});
    showBrowser("url='" + server.address() + "/locked'");
    EXPECT_TRUE(shows("Please log in"));
    const auto requests = server.requests();
    EXPECT_EQ(std::ranges::count(requests, "/locked", &standin::Request::path), 1);
}

// It has shown nothing yet, so any of the calls may be the one that makes its web view.
TEST_F(Browser, OneThatWasTakenOutCanStillBeCalled) {
    showBrowser("");
    const std::string address = "'" + server.address() + "/a'";
    for (const std::string& call :
         {std::string("refresh()"), std::string("back()"), std::string("loadData('<p>a</p>')"),
          "setCookie(" + address + ", 'a=b')", "loadUrl(" + address + ")",
          std::string("loadUrl('res:page/index.xhtml')")}) {
        for (const std::string adapter : {"false", "true"}) {
            EXPECT_EQ(script("var body = document.getElementsByTagName('body')[0];"
                             "body.innerHTML = \"<browser id='out' style='display:none' adapter='" +
                             adapter +
                             "'/>\"; var out = document.getElementById('out');"
                             "body.innerHTML = 'without'; out." +
                             call + "; 'done'"),
                      "done")
                << call << adapter;
            wait();
        }
    }
    EXPECT_EQ(texts(), "without");
}

TEST_F(Browser, OneThatWasTakenOutDoesNothingMore) {
    serve("busy.html", "<script>setInterval(() => fetch('/tick'), 20)</script>");
    showBrowser("url='" + server.address() + "/busy.html'");
    const auto ticks = [this] {
        return std::ranges::count(server.requests(), "/tick", &standin::Request::path);
    };
    ASSERT_TRUE(soon([&] { return ticks() > 3; }));
    script("document.getElementsByTagName('body')[0].innerHTML = 'without'");
    ASSERT_TRUE(soon([&, last = ticks()]() mutable {
        RunLoop::main().runWhile([] { return true; }, 0.3);
        return std::exchange(last, ticks()) == ticks();
    }));
    EXPECT_EQ(script("typeof b"), "object") << "though a script knows it";
}

TEST_F(Browser, APageThatHasStoppedSaysSoAndCanBeLoadedAgain) {
    showBrowser("", "<title>first</title>");
    ASSERT_TRUE(shows("first"));
    const auto loadsAgain = [&] {
        if (!soon([&] { return texts().find("Load it again") != std::string::npos; })) return false;
        tap("Load it again");
        return bool(shows("first"));
    };
    inWeb("document.title = 'changed'; setTimeout(() => { for (;;); }, 0)");
    const double start = RunLoop::machineTime();
    for (int i = 0; i < 10; ++i) inWeb("1");
    EXPECT_LT(RunLoop::machineTime() - start, 15) << "it is waited for once";
    EXPECT_TRUE(loadsAgain());
    inWeb("document.title = 'changed'");
    endPageProcesses();
    EXPECT_TRUE(loadsAgain());
}

// The platform's web proxy hands on any site's page as its own.
TEST_F(Browser, AForeignPageReachesNoServiceOfThePlatform) {
    serve("foreign.html", "<title>foreign</title>");
    serve("proxied.html", "<title>proxied</title><script>location = 'callbynotify:note(proxied)'</script>");
    const std::string proxied = server.address() + "/process/w?url=" + base64("http://h/proxied.html");
    showBrowser("action='true' islink='true' url='" + foreign.address() + "/foreign.html'");
    ASSERT_TRUE(shows("foreign"));
    for (const std::string& code :
         {"frame.src = '" + proxied + "'", "frame.src = '" + replaced(proxied, "/w", "/.//%77") + "'",
          "frame.src = '" + replaced(proxied, "/process", "/Process;a=1") + "'",
          "frame.src = '" + replaced(proxied, "/process", "/%5Cprocess") + "'",
          "frame.src = '" + replaced(proxied, "/process", "/;a%2Fb/process") + "'",
          "frame.sandbox = 'allow-scripts'; frame.srcdoc = \"<iframe src='" + proxied + "'>\"",
          "location = '" + proxied + "'"}) {
        inWeb("var frame = document.createElement('iframe'); document.body.append(frame); " + code);
        RunLoop::main().runWhile([] { return true; }, 1);
    }
    OaSetInfo& settings = *Global::getGlobal()->getOaSetInfo();
    settings.usessl_ = true;  // the services may still answer without
    inWeb("location = '" + proxied + "'");
    RunLoop::main().runWhile([] { return true; }, 1);
    settings.usessl_ = false;
    foreign.addRule(
        {.when = {{"path", "/away"}}, .status = 302, .headers = {{"Location", proxied}}, .body = ""});
    put(appFolder() + "/b.html", "<iframe src='" + foreign.address() + "/away'></iframe>");
    for (const std::string& url : {foreign.address() + "/away", std::string("res:b.html")}) {
        script("b.loadUrl('" + url + "')");
        RunLoop::main().runWhile([] { return true; }, 1);
        script("b.refresh()");
        RunLoop::main().runWhile([] { return true; }, 1);
    }
    EXPECT_EQ(heard(), "");
    EXPECT_EQ(cookieSentFor("/process/"), "no request");
    // The app's own pages and the app itself do.
    put(appFolder() + "/a.html", "<iframe src='" + proxied + "'></iframe>");
    for (const std::string& url : {std::string("res:a.html"), proxied}) {
        script("b.loadUrl('" + url + "')");
        EXPECT_NE(hears().find("proxied"), std::string::npos) << url;
    }
}

TEST_F(Browser, NorDoesOneInAFileView) {
    const std::string proxied = server.address() + "/process/w?url=" + base64("http://h/proxied.html"),
                      away = "http://localhost:" + std::to_string(foreign.port());
    const auto lead = [](const std::string& url) {
        return "<script>onload = () => setTimeout(() => location = '" + url + "', 100)</script>";
    };
    serve("lead.html", lead(proxied));
    serve("around.html", lead(server.address() + "/on"));
    serve("out.html", lead(away + "/on"));
    for (auto* const one : {&server, &foreign})
        one->addRule(
            {.when = {{"path", "/on"}}, .status = 302, .headers = {{"Location", proxied}}, .body = ""});
    showBrowser("");
    for (const std::string& url :
         {away + "/lead.html", away + "/around.html", server.address() + "/out.html", away + "/on"}) {
        const size_t before = foreign.requests().size();
        put(appFolder() + "/page/over.xhtml", "<html><body><filebrowser src='" + url + "'/></body></html>");
        script("open('res:page/over.xhtml')");
        wait();
        paintedTexts();
        EXPECT_TRUE(soon([&] { return foreign.requests().size() > before; }));
        RunLoop::main().runWhile([] { return true; }, 2);
        EXPECT_EQ(cookieSentFor("/process/w"), "no request") << url;
        script("close()");
        wait();
    }
}

}  // namespace
