#include "conn/HttpResponseProgressInfo.h"
#include "event/Alerts.h"
#include "html/HtmlPage.h"
#include "html/js/engine/JsCallBack.h"
#include "html/js/engine/ScriptErrors.h"
#include "html/js/window/WindowMethods.h"
#include "os/base/Logger.h"
#include "os/global/ResMng.h"
#include "view/screens/ScreenUtils.h"
#include "view/window/WinManagerModule.h"

static JRef<String*> textOf(const char* key) {
    return ResMng::getResVal(key);
}

/// Over another app or the client's home the box names its own: who answers may mean what he sees.
static JRef<String*> titleFor(const HtmlPage& page, const char* usual) {
    const JRef<Window*> app = page.appWindow();
    const bool isBehind = app && !app->isInFront() && !isEmpty(app->appName);
    return isBehind ? app->appName : textOf(usual);
}

static JRef<JsCallBack*> newCallBack(ScriptCall& call) {
    JRef<JsCallBack*> callBack = new JsCallBack;
    callBack->script = call.script();
    callBack->okFunction = call[1].function();
    callBack->cancelFunction = call[2].function();
    return callBack;
}

static JRef<String*> messageOf(ScriptCall& call) {
    return ResMng::inUserLanguage(call[0].text());
}

static void showWrongCall(const char* name) {
    Utils::showAlert(AlertError, textOf("common.tip"),
                     newString(std::string(name) + " " + textOf("js.wrongrequest")->str()));
}

static void alert(HtmlPage& page, ScriptCall& call) {
    if (call.count() < 1 || call.count() > 2) return showWrongCall("alert");
    const JRef<JsCallBack*> callBack = call.count() == 2 ? newCallBack(call) : nullptr;
    Utils::showAlert(AlertPlain, titleFor(page, "common.tip"), messageOf(call), nullptr, callBack.get());
}

static void confirm(HtmlPage& page, ScriptCall& call) {
    if (call.count() < 1 || call.count() > 3) return showWrongCall("confirm");
    if (call.count() == 1) {
        noteScriptFault("confirm doesn't wait for an answer: name the function that is to run after a yes");
        return Utils::showAlert(AlertPlain, titleFor(page, "common.tip"), messageOf(call));
    }
    Utils::showAlert(AlertAsk, titleFor(page, "common.ask"), messageOf(call), nullptr,
                     newCallBack(call).get());
}

/// The box that tells that the client waits for a server.
static void tellWaitingBox(int kind, ScriptCall& call) {
    WinManagerModule* windows = WinManagerModule::instance();
    if (!windows) return;
    JRef<HttpResponseProgressInfo*> info = new HttpResponseProgressInfo(kind);
    if (kind != ProgressEnded) info->text = call.text(0, 1);
    info->page = call.page();
    windows->processHttpResponseProgressInfo(info);
}

static void writeLog(ScriptCall& call) {
    if (call[0].isString() || call[0].isNumber()) {
        Logger::GetInstance().DoLog(LogDebug, __DATE__, __TIME__, "src/html/js/JSWindowValue", 0, "log", "%s",
                                    call[0].text()->c_str());
    }
}

/// A failed call ends the calling script too; its error has been shown by then.
static ScriptValue callByText(HtmlPage& page, ScriptCall& call) {
    ScriptValue result;
    const JRef<JScript*> script = page.script;
    if (script && script->callFunction(call.text(0, 1), result)) return result;
    return call.fail();
}

std::vector<ScriptMethod> windowDialogMethods() {
    return {
        {"alert(text, closed()?) // the script doesn't wait", alert},
        {"confirm(text, agreed()?, refused()?) // the script doesn't wait. With the text alone it is an "
         "alert",
         confirm},
        {"log(text) // into kestclient.log, if that takes the level 'debug'. Log.i always writes", writeLog},
        {"showNetConnectView(text?) // the box that waits for a server",
         [](HtmlPage&, ScriptCall& call) { tellWaitingBox(ProgressStarted, call); }},
        {"closeNetConnectView() // the page's own; of a page that has shown none, those of its app",
         [](ScriptCall& call) { tellWaitingBox(ProgressEnded, call); }},
        {"changeNetConnectViewCaption(text)",
         [](ScriptCall& call) { tellWaitingBox(ProgressCaption, call); }},
        {"callFunction(call) -> value // callFunction(\"save('2024-06-01','7.5')\"): put each argument in "
         "quotes, and it arrives as that text: write Number(by), and compare with 'true'. Without them "
         "numbers and false are texts, too, so that count + by makes 51 out of 5, unless a dot stands in the "
         "call, as in add(1.5) or cart.add(1); a comma begins the next one, and a date may arrive as 2017. "
         "What people have typed may hold quotes itself: send it by encodeURIComponent, "
         "and let the function decode it",
         callByText},
        {"beignPreferenceChange() // from here to endPreferenceChange the page isn't drawn anew",
         [](HtmlPage& page) { page.BeginePrefence(true); }},
        {"endPreferenceChange()", [](HtmlPage& page) { page.EndPrefence(false); }},
    };
}
