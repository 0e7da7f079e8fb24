#include "html/js/net/WebRequestHolder.h"

#include "html/HtmlPage.h"
#include "html/js/engine/JScript.h"
#include "html/js/engine/ScriptErrors.h"
#include "html/js/net/AjaxManager.h"
#include "html/js/net/AjaxValueInfo.h"
#include "html/js/net/JSXMLHttpRequestValue.h"
#include "html/view/core/BlockView.h"
#include "markup/HtmlIds.h"
#include "os/utils/Files.h"
#include "view/window/AppActions.h"

/// Panels that a drag had pulled into view go back.
static void putPanelsBack(const HtmlPage* caller) {
    const JRef<HtmlPage*> page = Utils::topPageFor(caller);
    if (!page) return;
    if (auto* body = dynamic_cast<BlockView*>(page->getSingleView(TagBody).get())) body->resetHdivPosion();
}

void WebRequestHolder::callBackFun() {
    const ScriptObject object = ScriptClass::objectOf(this);
    JScript::callBack(object, start,
                      [&] { return object.function("onreadystatechange").callOn(object, {object}); });
    putPanelsBack(getWindow());
}

static void open(WebRequestHolder& request, ScriptCall& call) {
    const bool isKnown = call.count() == 3 || call.count() == 5;
    request.isPost = isKnown && AjaxValueInfo::isPost(call[0].text());
    const JRef<String*> address = isKnown ? call[1].text() : String::nullString();
    if (isKnown && !call[2].truth())
        noteScriptFault("A request never waits: its answer is there when \"onreadystatechange\" runs");
    if (HtmlPage* page = request.getWindow()) request.url = page->getUrlPath(address);
}

static void send(WebRequestHolder& request, ScriptCall& call) {
    request.data = call[0].text();
    // Who reads them right behind this would take the last answer for this one's.
    request.status = 0;
    request.responseText = new String;
    request.responseBody = new ByteStream;
    if (call.script()) request.start = call.script()->start();
    AjaxManager::getInstance()->processAjaxRequest(&request);
}

static bool saveToFile(WebRequestHolder& request, ScriptCall& call) {
    const JRef<String*> path = Utils::getAbsolutionPath(call[0].text(), call.page());
    if (isEmpty(path)) return false;
    // An empty answer leaves the file that an earlier one has filled.
    const bool isEmptyAnswer = request.responseBody->getLength() == 0;
    return (isEmptyAnswer && Utils::isFileExist(path)) ||
           Utils::writeTxtFile(path, request.responseBody->toString());
}

using enum ScriptProperty::Access;

const ScriptClass JSXMLHttpRequestValue::xMLHttpRequestClass_{
    .name = "XMLHttpRequest",
    .construct = [](ScriptCall& call) { return new WebRequestHolder(call.page()); },
    .hasOneObject = true,
    .properties = {{"readyState // 4 when the answer is there: then onreadystatechange runs", 0, ReadOnly,
                    [](WebRequestHolder& request) { return request.readyState; }},
                   {"responseText", 1, ReadOnly,
                    [](WebRequestHolder& request) { return request.responseText; }},
                   {"responseXML", 2, ReadOnly},
                   {"status", 3, ReadOnly, [](WebRequestHolder& request) { return request.status; }},
                   {"statusText", 4, ReadOnly, [](WebRequestHolder& request) { return request.statusText; }},
                   {"isShowProgress // whether the user sees the request", 6, Enumerable,
                    [](WebRequestHolder& request) { return request.isShowProgress; },
                    [](WebRequestHolder& request, ScriptArgument value) {
                        request.isShowProgress = value.boolean(true);
                    }},
                   {"objName", 7, ReadOnly, "xmlhttprequest"}},
    .methods = {{"open(method, address, isAsync, ignored?, ignored?) // 'GET' or 'POST'; it never waits",
                 open},
                {"setRequestHeader(name, text) // request.setRequestHeader('Accept', 'application/json')",
                 [](WebRequestHolder& request, ScriptCall& call) {
                     request.requestHeaders->put(call[0].text(), call[1].text());
                 }},
                {"send(text?)", send},
                {"getAllResponseHeaders() // gives nothing", [](WebRequestHolder&) {}},
                {"abort() // does nothing", [](WebRequestHolder&) {}},
                {"responseToFile(path) -> boolean // the folder must be there", saveToFile}},
};
