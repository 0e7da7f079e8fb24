// Forms: what is sent of them, how an upload that was cut off goes on, and what buttons and labels do.
#include <filesystem>

#include "event/SubmitFormEvent.h"
#include "html/view/form/FormView.h"
#include "os/files/TakenFile.h"
#include "os/global/Global.h"
#include "os/utils/Animations.h"
#include "platform/device/DeviceRecord.h"
#include "platform/device/NSFileManager.h"
#include "platform/loop/RunLoop.h"
#include "server/StandInServer.h"
#include "support/RunningClient.h"
#include "support/ShownPage.h"
#include "support/SourceFolder.h"
#include "view/screens/HandedDocuments.h"
#include "view/window/WinManagerModule.h"

namespace {

/// The entries of the header, then those of the files, in lines.
std::string textOf(const SubmitFormEvent& event) {
    std::string text;
    for (const auto& map : {event.headers, event.params})
        for (int i = 0; i < map->size(); ++i)
            text += map->keyAt(i)->toString()->str() + "=" + map->valueAt(i)->toString()->str() + "\n";
    return text;
}

/// A control that brings two photos and refuses to be sent when it is told so.
class Photos : public View {
  public:
    explicit Photos(FormView& around) : View(nullptr), form(around) {}
    void getParagraphPostParams(const JRef<LinkerHashMap*>&) override {
        for (const std::string& path : paths) form.addAttachment({path, "photo", "nice"});
        Global::getGlobal()->setCanFormSubmitData(!refuses);
    }
    FormView& form;
    std::vector<std::string> paths;
    bool refuses = false;
};

class FormEvent : public StorageRoot {};

class Forms : public RunningClient {
  public:
    Forms() : server(sourcePath("/tests/server/demo")) {}
    void startWith(const std::string& formAttributes, const std::string& controls) {
        install("shop@acme", {{"index",
                               "<html><head><title show='false'/><script>var got = '';"
                               "function $(id) { return document.getElementById(id); }"
                               "function done(answer) { got += answer.status + ' '; }"
                               "function set(text) { got += text + ' '; }</script></head>"
                               "<body><div id='all'><form id='form' " +
                                   formAttributes + ">" + controls +
                                   "<input type='submit' value='Send'/></form></div></body></html>"},
                              {"next", "<body>next</body>"}});
        LaunchArguments options;
        options.server = server.address();
        options.testFont = true;
        start(options);
        DeviceRecord::current().network = DeviceNetwork::WiFi;  // whatever the machine has
        settle();
        open("shop@acme", "index");
        settle();
        server.reset();
    }
    void settle() {
        command(R"({"do":"settle","ms":120000})");
        wait(1000);
    }
    void go(const char* text) {
        tap(text);
        settle();
    }
    standin::StandInServer server;
};

}  // namespace

TEST_F(FormEvent, saysHowToSendWhat) {
    const struct {
        const char *attributes, *controls, *sent;
        int target;
    } cases[] = {
        {"action='http://a.b/c'", "<input type='hidden' value='nameless'/>",
         "url=http://a.b/c\nenctype=1\nmethod=1\n", 1},
        {"action='http://a.b/c' method='Post' enctype='MULTIPART/form-data' accept-charset='UTF-8' "
         "target='_TOP'",
         "<input type='hidden' name='a' value='1'/><div><input type='text' name='a' value='2'/></div>"
         "<input type='text' name='off' value='x' disabled='true'/><input type='submit' name='s' value='S'/>",
         "url=http://a.b/c\nenctype=2\ncharset=UTF-8\nmethod=2\n#a=1\n#a=2\n", 3},
        {"target='elsewhere'", "<input type='hidden' name='f' value='tempfilepath:'/>",
         "enctype=1\nmethod=1\n@f.filename=\n@f.data=0=\n", 1},
    };
    for (const auto& each : cases) {
        ShownPage shown("<html><body><form id='form' " + std::string(each.attributes) + ">" + each.controls +
                        "</form></body></html>");
        auto* form = dynamic_cast<FormView*>(shown.view("form").get());
        ASSERT_TRUE(form);
        const auto event = form->getFormSubmitEvent();
        EXPECT_EQ(textOf(*event), each.sent);
        EXPECT_EQ(event->target, each.target);

        const JRef<Photos*> photos = new Photos(*form);
        std::error_code isThere;
        std::filesystem::create_symlink(write("b.jpg", "bb"), file("What next?.jpg"), isThere);
        photos->paths = {write("a.jpg", "a"), file("What next?.jpg")};
        form->children.push_back(photos);
        const std::string photo = "@photo.filename=";
        EXPECT_EQ(textOf(*form->getFormSubmitEvent()),
                  each.sent + photo + "a.jpg\n@photo.description=nice\n@photo.data=1=" + file("a.jpg") +
                      "\n" + photo + "What next?.jpg\n@photo.description=nice\n@photo.data=2=" +
                      file("What next?.jpg") + "\n");
        photos->refuses = true;
        EXPECT_EQ(form->getFormSubmitEvent(), nullptr);
    }
}

TEST_F(FormEvent, aTakenFileLastsAsLongAsItIsWanted) {
    const size_t large = 17 << 20;
    for (const auto& [name, size] : {std::pair{"a.log", size_t(3)}, {"a.log", large}, {"a.MOV", large}}) {
        const std::string path = write(name, std::string(size, 'a'));
        auto taken = TakenFile::of(path);
        if (path.ends_with("log")) NSFileManager::appendToFile(path, "later");
        std::filesystem::remove(path);
        const std::string own = taken->path;
        EXPECT_EQ(std::filesystem::file_size(own), size);
        taken = nullptr;
        EXPECT_FALSE(std::filesystem::exists(own));
    }
    EXPECT_EQ(TakenFile::of(file("a.log")), nullptr);
}

TEST_F(Forms, aScriptReadsAndSavesTheAnswer) {
    startWith("action='http://x/answer.xhtml' method='post' success='done'",
              "<input type='hidden' name='a' value='1'/>");
    script(
        "document.getElementById('form').success = function (answer) { got = [this.id, answer.objName,"
        "answer.responseToXml().rootElement.name, answer.responseToFile('res:answer.xml')].join() }");
    write("apps/shop@acme/answer.xml", std::string(100000, 'x'));
    go("Send");
    EXPECT_EQ(script("got"), "form,formresponse,html,true");
    EXPECT_TRUE(read("apps/shop@acme/answer.xml").ends_with("</html>\n"));
}

TEST_F(Forms, aRefusalIsNoSuccess) {
    const std::string refusal = "<fault><faultcode>17</faultcode><faultstring>Closed</faultstring></fault>";
    const std::string login = "<html><body><input type='password'/></body></html>", uncertain = "certain";
    struct {
        int status;
        std::string answer, functions, told;
        std::string controls = "", seen = "Closed";
    } cases[] = {{200, refusal, "success='done' fail='done'", "500 "},
                 {500, refusal, "success='done' fail='done'", "500 "},
                 {200, "<fault/>", "success='done' fail='done'", "500 "},
                 {200, "<html><body/></html>", "success='done' fail='done'", "200 "},
                 {200, refusal, "success='done'", ""},
                 {200, R"({"success":false,"message":"Closed"})", "", ""},
                 // Somebody stands before the server, or the session has ended.
                 {200, login, "success='done' fail='done'", "404 "},
                 {200, login, "success='done'", "", "", uncertain},
                 {200, "<!DOCTYPE html><html><input type=password><br>", "", "", "", uncertain},
                 {200, login, "success='done' fail='done'", "200 ", "<input type='password'/>"},
                 {200, login.substr(6), "success='done' fail='done'", "200 "}};  // the form's next step
    for (const auto& each : cases) {
        startWith("action='http://x/answer.xhtml' method='post' " + each.functions, each.controls);
        standin::Rule rule;
        rule.when = {{"cmd", "FORMSUBMIT"}};
        rule.status = each.status;
        rule.body = each.answer;
        server.addRule(rule);
        go("Send");
        EXPECT_EQ(script("got"), each.told) << each.status << each.answer;
        EXPECT_EQ(texts().find(each.seen) != std::string::npos, each.told.empty()) << texts();
        server.reset();
    }
}

// Other requests' functions often have the names that forms look for.
TEST_F(Forms, theFunctionThatAFormNamesHearsFirst) {
    const struct {
        const char *functions, *got;
        int status;
        bool isTold;
    } cases[] = {{"", "other ", 500, true},
                 {"fail='done'", "500 ", 500, false},
                 {"success='done'", "200 ", 200, false},
                 {"", "other ", 200, false}};
    for (const auto& each : cases) {
        SCOPED_TRACE(std::string(each.functions) + std::to_string(each.status));
        startWith("action='http://x/answer.xhtml' method='post' " + std::string(each.functions), "");
        script("success = fail = function () { got += 'other ' }");
        standin::Rule rule;
        rule.when = {{"cmd", "FORMSUBMIT"}};
        rule.status = each.status;
        rule.body = each.status == 200
                        ? "<html><body/></html>"
                        : "<fault><faultcode>17</faultcode><faultstring>Closed</faultstring></fault>";
        server.addRule(rule);
        go("Send");
        EXPECT_EQ(script("got"), each.got);
        EXPECT_EQ(texts().find("Closed") != std::string::npos, each.isTold) << texts();
    }
}

// Only a page of the app gets them joined.
TEST_F(Forms, ticksOfOneNameReachAScriptOneByOne) {
    startWith(
        "action='?'",
        "<input type='checkbox' name='day' value='mo' checked='true'/><input type='checkbox' name='day' "
        "value='th' checked='true'/>");
    const std::string data = "$('form').getSubmitData().map(field => field.name + field.value).join()";
    EXPECT_EQ(script(data), "daymo,dayth");
    EXPECT_EQ(script("$('form').action = 'res:next.xhtml'; " + data), "daymo&th");
    script("$('form').action = '?'");
    go("Send");
    EXPECT_EQ(script("getParameter('day')"), "mo&th");
}

// Known by what it is, not by a box that covers the button.
TEST_F(Forms, whatIsUnderWayIsNotSentOnceMore) {
    standin::Rule slow;
    slow.when = {{"cmd", "FORMSUBMIT"}};
    slow.delay = 500;
    const std::string more =
        "<input name='what' id='what' value='tea'/><div onclick=\"$('form').submit()\">Order</div>";
    const std::pair<const char*, const char*> cases[] = {
        {"hideprocess='true'", "Send"}, {"hideprocess='true' success='done'", "Order"}, {"", "Order"}};
    for (const auto& [attributes, button] : cases) {
        SCOPED_TRACE(std::string(attributes) + button);
        startWith(std::string("action='http://x/answer.xhtml' method='post' ") + attributes, more);
        server.addRule(slow);
        tap(button);
        script("$('form').submit()");
        script("$('what').value = 'cake'; $('form').submit()");
        settle();
        EXPECT_EQ(server.requests("FORMSUBMIT").size(), 2u) << "another order";
        open("shop@acme", "index");
        settle();
        tap(button);
        settle();
        EXPECT_EQ(server.requests("FORMSUBMIT").size(), 3u) << "the same, later";
    }
}

// Only the page's functions go with it.
TEST_F(Forms, whatWasSentArrivesWhetherItsPageIsThereOrNot) {
    const std::string photo = write("data/camera/a.jpg", std::string(50000, 'a'));
    standin::Rule json, refusal, none;
    json.when = refusal.when = none.when = {{"cmd", "FORMSUBMIT"}};
    json.headers = {{"Content-Type", "application/json"}};
    json.body = "{\"id\":1}";
    refusal.headers = {{"Content-Type", "text/xml"}};
    refusal.body = "<fault><faultcode>17</faultcode><faultstring>Closed</faultstring></fault>";
    none.silent = true;
    const struct {
        standin::Rule answer;
        const char *functions, *code, *seen, *got;
    } cases[] = {
        {json, "success='done'", "$('form').submit(); close()", "", ""},
        {json, "success='done'", "$('form').submit(); $('all').innerHTML = 'Thanks'", "Thanks", "200 "},
        {refusal, "success='done' fail='done'", "$('form').submit(); close()", "Closed", ""},
        {refusal, "fail='done' hideprocess='true'", "$('form').submit(); close()", "Closed", ""},
        {refusal, "hideprocess='true'", "$('form').submit(); close()", "Closed", ""},
        {refusal, "fail='done'", "$('form').submit(); $('all').innerHTML = 'Thanks'", "Thanks", "500 "},
    };
    for (const auto& each : cases)
        for (const bool hasPhoto : {false, true}) {
            SCOPED_TRACE(std::string(each.functions) + each.code + (hasPhoto ? " with a photo" : ""));
            startWith("action='http://x/answer.xhtml' method='post' " + std::string(each.functions),
                      hasPhoto ? "<input type='hidden' name='p' value='tempfilepath:" + photo + "'/>" : "");
            open("shop@acme", "index");
            settle();
            server.addRule(each.answer);
            script(each.code);
            settle();
            ASSERT_EQ(server.requests("FORMSUBMIT").size(), 1u);
            EXPECT_EQ(server.requests("FORMSUBMIT")[0].body.size() > 50000, hasPhoto);
            EXPECT_NE(paintedTexts().find(each.seen), std::string::npos) << paintedTexts();
            EXPECT_EQ(paintedTexts().find("could not be"), std::string::npos) << paintedTexts();
            EXPECT_EQ(script("got"), each.got);
        }
}

// Who hears only that nobody answers sends everything once more.
TEST_F(Forms, whoseAnswersAreMissedMayHaveArrived) {
    startWith("action='http://x/answer.xhtml' method='post'",
              "<input type='hidden' name='dish' value='Soup'/>");
    const std::string direct = "new DirectFormSubmit({url: '" + server.address() +
                               "/order', method: 'post', data: [{name: 'dish', value: 'Soup'}]}).send()";
    const std::string ofAClosedPage = direct + "; close()";
    standin::Rule lost, away, ledOn;
    lost.nonsense = true;
    away.status = 504;
    lost.delay = away.delay = 300;  // until the page has closed
    ledOn.when = {{"path", "/process/c"}};
    ledOn.status = 303;
    ledOn.headers = {{"Location", "/thanks"}};
    const std::pair<std::string, standin::Rule> cases[] = {{"$('form').submit()", lost},
                                                           {"$('form').submit()", away},
                                                           {"$('form').submit()", ledOn},
                                                           {direct, lost},
                                                           {direct, away},
                                                           {ofAClosedPage, lost},
                                                           {ofAClosedPage, away}};
    for (const auto& [code, answer] : cases) {
        SCOPED_TRACE(code + std::to_string(answer.status));
        server.reset();
        open("shop@acme", "index");
        settle();
        server.addRule(answer);
        script(code);
        settle();
        EXPECT_NE(paintedTexts().find("certain"), std::string::npos) << paintedTexts();
        tap("OK");
    }
}

// He takes for sent what he has sent, and nobody is there any more to tell him.
TEST_F(Forms, whoClosesTheClientWhileItSendsOneHearsOfItAtTheNextStart) {
    startWith("action='http://x/answer.xhtml' method='post'",
              "<input type='hidden' name='dish' value='Soup'/>");
    const std::string direct = "new DirectFormSubmit({url: '" + server.address() +
                               "/order', isBlock: 'false', data: [{name: 'dish', value: 'Soup'}]}).send()";
    for (const std::string& code : {std::string("$('form').submit()"), direct})
        for (const bool isAnswered : {false, true}) {
            SCOPED_TRACE(code + (isAnswered ? " answered" : ""));
            open("shop@acme", "index");
            settle();
            server.addRule({.status = 200, .body = "", .silent = !isAnswered});
            script(code + "; close()");
            isAnswered ? settle() : wait();
            server.reset();
            for (const bool isTold : {!isAnswered, false}) {
                start();
                EXPECT_EQ(texts().find("It isn't certain") != std::string::npos, isTold) << texts();
            }
        }
}

// He has entered nothing, and can't check it.
TEST_F(Forms, whatATimerSendsQuietlyIsMissedByNobody) {
    startWith("action='http://x/beat' method='post' hideprocess='true' success='done' fail='done'",
              "<input type='hidden' name='n' id='n'/>");
    const std::string quiet = "$('n').value = got += '1'; $('form').submit()";
    const auto direct = [this](const std::string& isBlock) {
        return "new DirectFormSubmit({url: '" + server.address() + "/beat', isBlock: '" + isBlock +
               "', data: [{name: 'n', value: '1'}], successFunction: done, failFunction: done}).send()";
    };
    const auto byTimer = [](const std::string& code) { return "setInterval(() => {" + code + "}, 500)"; };
    const struct {
        std::string code;
        bool isTold;
    } cases[] = {{byTimer(quiet), false},
                 {byTimer(direct("false")), false},
                 {byTimer(direct("true")), true},
                 // As after a tap, however long the page takes:
                 {"setTimeout(() => {" + quiet + "}, 500)", true},
                 {"setTimeout(() => setTimeout(() => {" + quiet + "}, 250), 250)", true},
                 {"setTimeout(() => setTimeout(() => {" + direct("false") + "}, 250), 250)", true},
                 {"var t = setInterval(() => {clearInterval(t); " + quiet + "}, 500)", true},
                 {"new Promise(go => {var t = setInterval(() => {clearInterval(t); go()}, 500)})"
                  ".then(() => {" +
                      quiet + "})",
                  true}};
    for (const auto& each : cases) {
        SCOPED_TRACE(each.code);
        const auto isTold = [this] { return paintedTexts().find("certain") != std::string::npos; };
        const auto sendAndLeave = [&](const standin::Rule& answer) {
            server.reset();
            open("shop@acme", "index");
            settle();
            server.addRule(answer);
            script(each.code);
            wait(700);
            EXPECT_TRUE(RunLoop::main().runWhile([&] { return server.requests().empty(); }, 20));
            script("close()");
        };
        sendAndLeave({.delay = 300, .status = 503});
        settle();
        EXPECT_EQ(isTold(), each.isTold) << paintedTexts();
        sendAndLeave({.status = 200, .body = "", .silent = true});
        wait();
        server.reset();
        start();
        EXPECT_EQ(isTold(), each.isTold) << paintedTexts();
        start();
    }
}

TEST_F(Forms, aLateAnswerTakesTheFormsPlaceAlone) {
    for (const std::string used : {"next", "popup"}) {
        startWith("action='http://x/answer.xhtml' method='post' target='_self'", "");
        standin::Rule slow;
        slow.when = {{"cmd", "FORMSUBMIT"}};
        slow.delay = 1000;
        server.addRule(slow);
        tap("Send");
        open("shop@acme", "next");
        if (used == "popup") {
            script("openData('<html type=\"pop\"><body>popup</body></html>', true, true)");
            wait();
        }
        settle();
        EXPECT_EQ(paintedTexts().find(used), std::string::npos) << paintedTexts();
        script("close()");
        wait();
        EXPECT_NE(paintedTexts().find(used), std::string::npos) << paintedTexts();
        server.reset();
    }
}

// What it leads to is done in the page below, but not under the hands of who writes there by now.
TEST_F(Forms, theAnswerToAClosedFormTakesNothingThatIsBeingWritten) {
    const std::string told = "<msg>Told</msg>", refused = "<fault><faultcode>17</faultcode></fault>",
                      quick = "$('form').submit(); close()",
                      slow = "$('form').submit(); setTimeout(close, 100)";
    const auto lead = [](const std::string& link) { return "<nextaction href='" + link + "'/>"; };
    const struct {
        std::string sends, answer;
        bool writes;
        std::string kept;
    } cases[] = {{quick, told + lead("script:refresh"), true, "long"},
                 {quick, lead("script:refresh"), true, "long"},
                 {slow, told + lead("javascript:renew()"), true, "long"},
                 {slow, refused, true, "long"},
                 {quick, told + lead("script:refresh"), false, "old"},
                 {slow, told + lead("javascript:renew()"), false, "new"},
                 {slow, refused, false, "new"}};
    startWith("", "");
    const std::string head =
        "<html><head><title show='false'/><script>function $(id) { return document.getElementById(id); } "
        "function renew() { $('note').value = 'new'; }</script></head><body>";
    install("shop@acme",
            {{"list", head + "<input type='text' id='note' value='old'/></body></html>"},
             {"form", head + "<form id='form' hideprocess='true' method='post' action='http://x/order.xhtml'>"
                             "<input type='text' name='a'/></form></body></html>"}},
            "<faultconfig src='res:faults.xml'/>");
    write("apps/shop@acme/faults.xml",
          "<f><fault><code>17</code><description>No</description>"
          "<nextaction>javascript:renew()</nextaction></fault></f>");
    for (const auto& each : cases) {
        SCOPED_TRACE(each.sends + " " + each.answer + " " + std::to_string(each.writes));
        server.reset();
        const bool isFault = each.answer == refused;
        server.addRule(
            {.delay = 1000,
             .body = isFault ? each.answer
                             : "<html type='alert'><body><alert>" + each.answer + "</alert></body></html>"});
        open("shop@acme", "list");
        script("open('form.xhtml')");
        wait();
        script(each.sends);
        wait(600);
        if (each.writes) {
            tap("old");
            command(R"({"do":"type","text":"long"})");
        }
        settle();
        while (paintedTexts().find("OK") != std::string::npos) go("OK");
        const std::string kept = script("$('note').value");
        EXPECT_NE(kept.find(each.kept), std::string::npos) << kept;
        script("close()");
        wait();
    }
}

// It can't be sent again while the server looks for what follows.
TEST_F(Forms, aSentFormIsThereUntilItsAnswerLeadsToAPage) {
    const auto alert = [](const std::string& parts) {
        return "<html type='alert'><body><alert>" + parts + "</alert></body></html>";
    };
    const auto code = [](const std::string& script) {
        return "<html><head><script>" + script + "</script></head><body>answer</body></html>";
    };
    const std::string told = "<msg>Told</msg>", self = " target='_self'/>",
                      sure = "<input type='hidden' name='sure' value='1'/>",
                      server = "<nextaction href='http://x/answer.xhtml'",
                      file = "<nextaction href='res:page/main.xhtml'";
    const struct {
        std::string answer;
        bool isLeft;
    } cases[] = {{"<body>answer</body>", false},
                 {"<html type='pop' style='width:200;height:100'><body>pop</body></html>", false},
                 {alert(told), true},
                 {alert(told + server + "/>"), true},
                 {alert(told + server + self), false},
                 {alert(told + server + " method='post'" + self + sure), false},
                 {alert(told + file + self), false},
                 {alert(told + "<nextaction href='res:page/sent.xhtml'" + self), false},
                 {alert(server + "/>"), false},
                 {alert(server + " method='post'/>" + sure), false},
                 {alert(file + "/>"), false},
                 {alert("<nextaction href='res:page/way.xhtml'/>"), false},
                 {alert("<nextaction href='res:page/told.xhtml'/>"), true},
                 {code("close()"), true},
                 {code("open('res:page/told.xhtml'); close()"), true},
                 {code("open('res:page/sent.xhtml'); close()"), false},
                 {code("close(); open('res:page/way.xhtml')"), false},
                 {code("close(); open('res:page/main.xhtml')"), false}};
    startWith("action='http://x/order.xhtml' method='post' target='_self'", "");
    install("shop@acme", {{"main", "<body>main</body>"},
                          {"told", alert(told)},
                          {"news", alert("<msg>News</msg>")},
                          {"way", alert(server + "/>")},
                          {"sent", alert(told + file + self)}});
    const auto has = [this](const char* text) { return paintedTexts().find(text) != std::string::npos; };
    const auto isOpen = [] { return bool(WinManagerModule::instance()->findWindow(newString("shop@acme"))); };
    int turn = 0;
    for (const auto& each : cases)
        for (const std::string over : {"", "news", "next"}) {
            SCOPED_TRACE(each.answer + " " + over);
            WinManagerModule::instance()->setEnterPageAnimationOption(
                ++turn % 2 ? unsigned{AnimationSlideLeft} : 0);
            this->server.reset();
            if (!isOpen()) open("shop@acme", "index");
            settle();
            this->server.addRule({.delay = 50});
            this->server.addRule({.when = {{"cmd", "FORMSUBMIT"}},
                                  .times = 1,
                                  .delay = over == "next" ? 300 : 50,
                                  .body = each.answer});
            const auto comeToRest = [&] {
                while (!RunLoop::main().settle(0.02))
                    if (over.empty() && has("Send")) tap("Send");
                settle();
            };
            tap("Send");
            if (!over.empty()) open("shop@acme", over);
            comeToRest();
            std::string seen;
            while (has("OK")) {
                seen += paintedTexts() + "; ";
                tap("OK");
                comeToRest();
            }
            EXPECT_EQ(seen.find("News") != std::string::npos, over == "news") << seen;
            const auto sent = this->server.requests("FORMSUBMIT");
            EXPECT_EQ(sent.size(), each.answer.find("post") == std::string::npos ? 1 : 2);
            seen.clear();
            for (int pages = 0; isOpen() && pages < 4; pages++) {
                seen += paintedTexts() + "; ";
                script("close()");
                wait();
            }
            // What he has before him may need the form, and he may have gone on filling it.
            EXPECT_EQ(seen.find("Send") != std::string::npos, each.isLeft || over == "next") << seen;
            EXPECT_NE(seen, "");
        }
}

// "Back" would lead to it, and it could be sent again.
TEST_F(Forms, aFormThatAnAlertAnswersGivesItsPlaceToWhatFollows) {
    const std::string message = "<msg>Sure?</msg>";
    const struct {
        std::string target, alert;
        bool isLeft;
    } cases[] = {{"_self", message, false},
                 {"_self", message + "<input type='hidden' name='sure' value='1'/>", false},
                 {"_blank", "", true}};  // the answer was to be a page of its own, and leads on at once
    for (const auto& each : cases) {
        SCOPED_TRACE(each.target + each.alert);
        startWith("action='http://x/order.xhtml' method='post' target='" + each.target + "'", "");
        standin::Rule question;
        question.when = {{"cmd", "FORMSUBMIT"}};
        question.times = 1;
        question.body = "<html type='alert'><body><alert icontype='ask'>" + each.alert +
                        "<nextaction href='http://x/answer.xhtml' method='post' target='_self'/></alert>"
                        "</body></html>";
        server.addRule(question);
        go("Send");
        if (!each.alert.empty()) go("OK");
        EXPECT_NE(paintedTexts().find("Thank you!"), std::string::npos) << paintedTexts();
        script("close()");
        wait();
        EXPECT_EQ(paintedTexts().find("Send") != std::string::npos, each.isLeft) << paintedTexts();
        server.reset();
    }
}

TEST_F(Forms, whatAScriptHasAskedForComesWhetherItsPageIsThereOrNot) {
    startWith("", "");
    const auto ask = [this](const std::string& code) {
        open("shop@acme", "index");
        settle();
        script(code + "; close()");
        settle();
    };
    ask("util.download('http://x/handbook.txt', 'sys:data/mine/book.txt', done, done)");
    EXPECT_NE(read("data/mine/book.txt"), "");
    ask("var apps = new AppManager(); apps.isSetupAppShowProgress = false; apps.startSetupApp('weather')");
    EXPECT_NE(read("apps/weather/config.xml"), "");
    ask("util.download('http://x/missing.txt', '', done, done, false)");
    EXPECT_NE(paintedTexts().find("OK"), std::string::npos) << "the user hears that it failed";
}

TEST_F(Forms, aFilmWhoseWayWasCutOffGoesOnFromThere) {
    std::string film(2000000, '\0');
    for (size_t i = 0; i < film.size(); ++i) film[i] = static_cast<char>(i * 31 + i / 256);
    const std::string path = write("films/film.bin", film);
    startWith("action='http://x/answer.xhtml' method='post' success='done' fail='done'",
              "<input type='text' name='title' id='title' value='Sea'/>"
              "<input type='hidden' name='film' value='tempfilepath:" +
                  path + "'/>");
    standin::Rule cut;
    cut.when = {{"cmd", "FORMSUBMIT"}};
    cut.take = 900000;
    cut.times = 1;
    server.addRule(cut);
    go("Send");
    EXPECT_EQ(script("got"), "404 ");
    go("Send");
    EXPECT_EQ(script("got"), "404 200 ");
    EXPECT_EQ(server.requests("FORMSUBMIT").back()["Content-Range"].substr(0, 13), "bytes 900000-");
    ASSERT_EQ(server.platform().uploads().size(), 1u);
    EXPECT_NE(server.platform().uploads().begin()->second.find("#title:Sea"), std::string::npos);
    EXPECT_NE(server.platform().uploads().begin()->second.find(film), std::string::npos);

    // Another title makes another upload.
    script("document.getElementById('title').value = 'Sky'");
    go("Send");
    EXPECT_EQ(server.platform().uploads().size(), 2u);
}

TEST_F(Forms, aChangedFileIsNeverSentAsTheRestOfTheOldOne) {
    const std::string path = write("film.bin", std::string(2000000, 'a'));
    startWith("action='http://x/answer.xhtml' method='post' success='done' fail='done'",
              "<input type='hidden' name='film' value='tempfilepath:" + path + "'/>");
    standin::Rule cut;
    cut.when = {{"cmd", "FORMSUBMIT"}};
    cut.take = 900000;
    cut.times = 1;
    server.addRule(cut);
    go("Send");
    namespace fs = std::filesystem;
    for (const auto& stored : fs::directory_iterator(file("data/formsubmit")))
        EXPECT_EQ(stored.status().permissions(), fs::perms::owner_read | fs::perms::owner_write);

    // The same name, size and date.
    const auto date = fs::last_write_time(path);
    const std::string other(2000000, 'b');
    write("film.bin", other);
    fs::last_write_time(path, date);
    go("Send");
    ASSERT_EQ(server.platform().uploads().size(), 1u);
    EXPECT_NE(server.platform().uploads().begin()->second.find(other), std::string::npos);

    server.reset();
    fs::remove(path);
    go("Send");
    EXPECT_TRUE(server.requests("FORMSUBMIT").empty());
    EXPECT_NE(texts().find("film.bin"), std::string::npos) << "a file that is gone is named";
}

TEST_F(Forms, aFileArrivesAsItWasWhenItsFormWasSent) {
    const std::string path = file("data/camera/sign.png");
    const std::string ways[] = {"$('form').submit()",
                                "new DirectFormSubmit({url: '" + server.address() +
                                    "/up', successFunction: done, failFunction: done, data: "
                                    "[{type: 1, name: 'f', value: '" +
                                    path + "'}]}).send()"};
    const std::function<void()> changes[] = {
        [&] { write("data/camera/sign.png", std::string(50000, 'b')); },
        [&] { std::filesystem::remove(path); },
        [&] { std::filesystem::remove_all(file("data/camera")); },
    };
    startWith("action='http://x/answer.xhtml' method='post' success='done' fail='done'",
              "<input type='hidden' name='f' value='tempfilepath:" + path + "'/>");
    for (const std::string& way : ways)
        for (const auto& change : changes) {
            SCOPED_TRACE(way + std::to_string(&change - changes));
            write("data/camera/sign.png", std::string(50000, 'a'));
            server.reset();
            script(way);
            change();
            settle();
            std::string all;
            for (const auto& request : server.requests()) all += request.body;
            EXPECT_GE(std::ranges::count(all, 'a'), 50000);
            EXPECT_TRUE(std::filesystem::is_empty(file(".private/requests")));
        }
}

TEST_F(Forms, aDocumentArrivesAsAnotherProgramHasSavedItLast) {
    startWith("action='http://x/answer.xhtml' method='post' success='done' fail='done'",
              "<input type='file' id='f' name='f'/>");
    write("data/plan.txt", "plan");
    const std::string handed = HandedDocuments::copyOf(file("data/plan.txt"), "plan.txt");
    const std::string data =
        "({url: '" + server.address() + "/up', data: [{type: 1, name: 'f', value: $('f').value}]})";
    const std::string ways[] = {
        "$('form').submit()", "new DirectFormSubmit" + data + ".send()", "util.addFormSubmitJob" + data,
        "savePageData('d'); $('f').value = ''; loadPageData('d'); $('form').submit()"};
    for (const std::string& way : ways) {
        NSFileManager::writeFile(handed, "first save");
        HandedDocuments::keepChanged();
        script("$('f').value = 'sys:data/download/plan.txt'");
        NSFileManager::writeFile(handed, "second save");
        server.reset();
        script(way);
        settle();
        std::string all;
        for (const auto& request : server.requests()) all += request.body;
        EXPECT_NE(all.find("second save"), std::string::npos) << way << all;
    }
}

TEST_F(Forms, aPageCanNotUploadWhateverFileItNames) {
    startWith("action='http://x/'",
              "<input type='hidden' id='hidden' name='f'/><input id='typed' name='t'/>");
    write("data/db/secret", "x");
    std::filesystem::create_symlink(file("data/db/secret"), file("link"));
    const struct {
        std::string path;
        bool isSent;
    } cases[] = {{file("data/camera/a.jpg"), true},
                 {file("apps/shop@acme/a.png"), true},
                 {file("apps/shop@acme2/a"), false},
                 {file("data/sys/a"), false},
                 {file("data/x/../db/secret"), false},
                 {file("link"), false},
                 {"/etc/passwd", false}};
    for (const auto& each : cases) {
        const std::string kinds = script(
            "for (c of ['hidden', 'typed']) document.getElementById(c).value = 'tempfilepath:" + each.path +
            "'; document.getElementById('form').getSubmitData().map(field => field.type).join('')");
        EXPECT_EQ(kinds, each.isSent ? "10" : "00") << each.path;
    }
}

TEST_F(Forms, nothingOfAnyKindGoesOutAfterAFailedCheck) {
    startWith("action='http://x/a.doc'", "<input name='who' validate='required'/>");
    for (const std::string kind :
         {"normal", "preview", "signature(1)", "signpreview", "download", "openfile"}) {
        events();
        script("form = document.getElementById('form'); form.urltype = '" + kind +
               "'; form.submit(); form.previewSubmit('a')");
        settle();
        EXPECT_EQ(events(), "") << kind;
    }
}

TEST_F(Forms, theValuesGoAlongWithEveryKindOfRequest) {
    startWith("accept-charset='UTF-8'", "<input name='who' value='Ann'/>");
    const struct {
        std::string kind, action, filename, command, sent;
    } cases[] = {
        {"PREVIEW", "http://x/handbook.txt", "", "PREVIEW", "url:http://x/handbook.txt"},
        {"signature(1)", "http://x/handbook.txt", "", "SIGNATURE", "url:http://x/handbook.txt"},
        {"download", "http://x/get.do", "../../kept.txt", "DOWNLOAD", "filename:kept.txt"},
        {"openfile", "http://x/a/recipes.txt", "other.txt", "DOWNLOAD", "filename:recipes.txt"},
        {"openfile", "get.do", "../report.txt", "DOWNLOAD", "filename:report.txt"},
    };
    for (const auto& each : cases) {
        server.reset();
        open("shop@acme", "index");
        settle();
        script("form = document.getElementById('form'); form.urltype = '" + each.kind + "'; form.action = '" +
               each.action + "'; form.filename = '" + each.filename + "'; form.submit()");
        settle();
        const auto requests = server.requests(each.command);
        ASSERT_FALSE(requests.empty()) << each.kind;
        for (const std::string& entry : {each.sent, std::string("#who:Ann"), std::string("charset:UTF-8")})
            EXPECT_NE(requests.front().body.find(entry + '\0'), std::string::npos) << requests.front().body;
    }
}

TEST_F(Forms, aScriptPreviewsAnotherAddressWithTheValues) {
    startWith("action='http://x/other.do'", "<input name='who' value='Ann'/>");
    script(
        "form = document.getElementById('form'); form.previewSubmit(''); "
        "form.previewSubmit('http://x/handbook.txt')");
    settle();
    const auto requests = server.requests("PREVIEW");
    ASSERT_EQ(requests.size(), 1u);
    EXPECT_NE(requests[0].body.find("url:http://x/handbook.txt"), std::string::npos);
    EXPECT_NE(requests[0].body.find("#who:Ann"), std::string::npos);
    EXPECT_EQ(requests[0].body.find("other.do"), std::string::npos);
}

TEST_F(Forms, anAppsFormCanLeadToItsOwnPage) {
    startWith("action='?step=2'", "<input name='who' value='Ann'/>");
    go("Send");
    EXPECT_EQ(script("getParameter('step') + getParameter('who')"), "2Ann");
    script("$('form').action = '?step=3'");
    go("Send");
    EXPECT_EQ(script("getParameter('step') + getParameter('who')"), "3Ann");
}

TEST_F(Forms, whatIsTypedStaysWhenThePageForItIsMissing) {
    startWith("action='res:page/gone.xhtml' target='_self'", "<input type='text' id='who' name='who'/>");
    script("$('who').value = 'Ann'");
    go("Send");
    go("OK");
    EXPECT_EQ(script("$('who').value"), "Ann");
}

TEST_F(Forms, buttonsAndLabelsDoWhatTheySay) {
    startWith("action='res:page/next.xhtml'",
              "<input type='text' name='who' id='who' value='Ann'/>"
              "<input type='checkbox' name='news' id='news' value='yes'/><label for='news'>By letter</label>"
              "<input type='reset' value='Again'/><button value='Link' onclick='javascript:set(1)'/>"
              "<div href='javascript:set(2)'><button value='Plain'/></div>"
              "<input type='submit' value='Off' disabled='true'/>"
              "<input type='hidden' name='film' value='tempfilepath:" +
                  file("films/a.bin") + "'/>");
    const auto values = [this] {
        return script(
            "who = document.getElementById('who'); who.value + document.getElementById('news').checked");
    };
    script("document.getElementById('who').value = 'Bob'");
    go("By letter");
    EXPECT_EQ(values(), "Bobtrue");
    go("Again");
    EXPECT_EQ(values(), "Annfalse");
    go("Link");
    go("Plain");
    go("Off");
    EXPECT_EQ(script("got"), "1 2 ");
    go("By letter");
    go("Send");
    EXPECT_EQ(script("getParameter('who') + getParameter('news') + getParameter('film')"),
              "Annyessys:/films/a.bin");
}
