#include "html/js/controls/browser/JSHtmlViewValue.h"

#include "html/PageLinks.h"
#include "html/js/controls/form/FormRows.h"
#include "html/js/dom/ElementRows.h"
#include "html/js/dom/JSElementValue.h"
#include "html/view/browser/AdaptedContent.h"
#include "html/view/browser/HtmlView.h"
#include "os/base/Logger.h"
#include "os/net/UrlUtil.h"
#include "platform/device/NSRegularExpression.h"
#include "platform/web/UIWebView.h"

using enum ScriptProperty::Access;

namespace {

bool hasTextAndBase(const ScriptCall& call) {
    return call.count() == 1 || call.count() == 2;
}

JRef<String*> baseOf(const ScriptCall& call) {
    return call.count() == 2 ? call[1].text() : nullptr;
}

void loadData(HtmlView& view, ScriptCall& call) {
    if (hasTextAndBase(call)) view.loadData(call[0].text(), baseOf(call), view.isAdapter());
}

void loadUrl(HtmlView& view, ScriptCall& call) {
    if (hasTextAndBase(call)) view.loadUrl(call[0].text(), baseOf(call), true);
}

void setCookie(HtmlView& view, ScriptCall& call) {
    if (call.count() == 2) view.setCookie(call[0].text(), call[1].text());
}

ScriptValue executeScript(HtmlView& view, ScriptCall& call) {
    if (!view.webView()) return {};
    const std::string script = call[0].text()->str();
    KEST_LOG(LogDebug, "A script of %zu bytes runs in a web page", script.size());
    return view.webView()->stringByEvaluatingJavaScriptFromString(script);
}

ScriptValue setAction(HtmlView& view, ScriptCall& call) {
    if (!view.webView() || call.count() == 0) return {};
    const int number = call[0].isNumber() ? JSVALTOINT(call[0], -1) : -1;
    const bool isOff =
        call[0].isNull() || (call[0].isBoolean() && !call[0].truth()) || (number >= 0 && number <= 3);
    const std::string answer = view.webView()->stringByEvaluatingJavaScriptFromString(
        std::string("window.nativePage && window.nativePage.setAction(") + (isOff ? "false" : "true") + ");");
    view.setAction(!isOff);
    return answer;
}

ScriptValue getAdapterUrlPath(HtmlView& view, ScriptCall& call) {
    if (call.count() != 1) return {};
    const JRef<String*> address = UrlUtil::withPlainScheme(call[0].text());
    if (address->startsWith("http:") || address->startsWith("https:"))
        return AdaptedContent::proxiedAddress(address->str(), view.getAppId());
    return Utils::getAbsolutionPath(address, view.getPage());
}

ScriptValue getAdapterHtml(HtmlView& view, ScriptCall& call) {
    return call.count() == 1 ? view.stringByReplaceFilter(call[0].text()) : ScriptValue();
}

std::string oneLine(const ScriptArgument& value) {
    std::string text = value.text()->str();
    std::erase_if(text, [](char c) { return c == '\n' || c == '\r'; });
    return text;
}

void bridgeReturnStr(HtmlView& view, ScriptCall& call) {
    const std::string result = AdaptedContent::scriptString(oneLine(call[1]), '\'');
    view.tellWebPage("Bridge.result=" + result + ";");
}

/// Literals and JSON arrive as the values that they are; nothing else in the text is ever run.
std::string harmlessArguments(const std::string& text) {
    static const std::string literal =
        R"(\s*(?:'(?:[^'\\]++|\\.)*+'|"(?:[^"\\]++|\\.)*+"|-?\d+(?:\.\d+)?|true|false|null|undefined)\s*)";
    if (matchesWhole(text, literal + "(?:," + literal + ")*+")) return text;
    return "...(text => { try { return JSON.parse('[' + text + ']'); } catch (error) { return [text]; } })(" +
           AdaptedContent::scriptString(text, '\'') + ")";
}

void bridgeNotify(HtmlView& view, ScriptCall& call) {
    const std::string arguments = harmlessArguments(oneLine(call[0]));
    view.tellWebPage("Bridge.bridgeNotify(" + arguments + ");");
}

void nothing(HtmlView&) {}

}  // namespace

const ScriptClass JSHtmlViewValue::browserClass_{
    .name = "browser",
    .base = &JSElementValue::elementClass_,
    .construct = [](ScriptCall&) -> Object* { return nullptr; },
    .properties = {FormRows::disabled(0),
                   {"form", 1, ReadOnly},
                   ElementRows::id(2),
                   ElementRows::name(3),
                   {"value", 4, Enumerable},
                   {"readonly", 5, Enumerable},
                   {"className", 6, Enumerable},
                   {"onchange", 7, Enumerable},
                   {"url", 8, Enumerable, [](HtmlView& view) { return view.getUrl(); }},
                   {"baseurl // where relative addresses start", 9, Enumerable,
                    [](HtmlView& view) { return view.getBaseUrl(); }},
                   {"islink // whether links stay in the view", 10, Enumerable,
                    [](HtmlView& view) { return view.getIsLink(); },
                    [](HtmlView& view, ScriptArgument value) { view.setIsLink(value.boolean(true)); }},
                   {"objName", 11, ReadOnly, "browser"}},
    .methods = {FormRows::blur(),
                FormRows::focus(),
                {"loadData(html, baseAddress?) // browser.loadData('<h1>Hello</h1>')", loadData},
                {"loadUrl(address, baseAddress?) // browser.loadUrl('res:web/index.html')", loadUrl},
                {"setCookie(address, cookie) // for a loadUrl of exactly that address: "
                 "setCookie('https://acme.example/a', 'session=abc')",
                 setCookie},
                {"refresh()", [](HtmlView& view) { view.refresh(); }},
                {"setZoomSize(ignored...) // has no effect", nothing},
                {"forward() -> boolean", [](HtmlView& view) { return view.goForward(); }},
                {"goHome() // has no effect", nothing},
                {"stop()", [](HtmlView& view) { view.stop(); }},
                {"back() -> boolean", [](HtmlView& view) { return view.goBack(); }},
                {"executeScript(script) -> text // runs it in the web page", executeScript},
                {"setAction(isOn) -> text // whether links are followed", setAction},
                {"isAction() -> boolean", [](HtmlView& view) { return view.webView() && view.isAction(); }},
                {"getAdapterUrlPath(address) -> text // see [web pages](../web-pages.md)", getAdapterUrlPath},
                {"getAdapterHtml(html) -> text", getAdapterHtml},
                {"bridgeReturnStr(ignored, result) // for the client's own scripts in the web page",
                 bridgeReturnStr},
                {"bridgeNotify(arguments) // calls the web page's Bridge.bridgeNotify", bridgeNotify}},
};
