#include "html/HtmlPage.h"
#include "html/js/net/JSParamerInfo.h"
#include "html/js/window/WindowMethods.h"
#include "os/global/Global.h"
#include "os/utils/Encodings.h"
#include "view/window/Window.h"

namespace {

// ---- sessions: for all pages of the app, while it is open

void setStringSession(HtmlPage& page, ScriptCall& call) {
    const bool isNamed = call.count() == 1 || call.count() == 2;
    page.setStringSession(isNamed ? call[0].text() : String::nullString(), call.text(1, 2));
}

ScriptValue getStringSession(HtmlPage& page, ScriptCall& call) {
    const JRef<String*> value = call.count() == 1 ? page.getStringSession(call[0].text()) : nullptr;
    return value ? ScriptValue(value) : nullptr;
}

void setArraySession(HtmlPage& page, ScriptCall& call) {
    const bool isNamed = call.count() == 1 || call.count() == 2;
    JRef<JsValObj*> value = new JsValObj;
    if (call.count() == 2 && (call[1].isObject() || call[1].isNull())) value->values = call[1].texts();
    page.setArraySession(isNamed ? call[0].text() : String::nullString(), value);
}

ScriptValue getArraySession(HtmlPage& page, ScriptCall& call) {
    const JRef<JsValObj*> value = page.getArraySession(call.text(0, 1));
    return ScriptValue::texts(value ? value->values : nullptr);
}

void clearStringSession(HtmlPage& page) {
    const JRef<Window*> app = page.appWindow();
    if (!app) return;
    app->stringSessions->clear();
    app->openedFor->clear();
}

void clearArraySession(HtmlPage& page) {
    if (const JRef<Window*> app = page.appWindow()) app->arraySessions->clear();
}

// ---- saved data: for good

template <bool (HtmlPage::*operation)(const JRef<String*>&)>
bool withKey(HtmlPage& page, ScriptCall& call) {
    const JRef<String*> key = call.text(0, 1);
    return !isEmpty(key) && (page.*operation)(key);
}

template <bool (HtmlPage::*operation)(const JRef<String*>&, const JRef<String*>&)>
bool withKeyAndControl(HtmlPage& page, ScriptCall& call) {
    const JRef<String*> key = call.text(0, 2), id = call.text(1, 2);
    return !isEmpty(key) && !isEmpty(id) && (page.*operation)(key, id);
}

// ---- parameters

/// Null for the objects that the client hands its own pages, a preview or the file chooser, among their
/// parameters.
JRef<String*> asText(const JRef<Object*>& value) {
    return dynamic_cast<String*>(value.get());
}

JRef<String*> parameter(HtmlPage& page, const JRef<String*>& name) {
    return page.params ? asText(page.params->get(name)) : nullptr;
}

JRef<String*> getParameter(HtmlPage& page, ScriptCall& call) {
    const JRef<String*> value = call.count() == 1 ? parameter(page, call[0].text()) : nullptr;
    constexpr int prefixLength = 7;  // of "base64:"
    if (value && value->startsWith("base64:") && value->length() >= prefixLength + 2) {
        return Utils::base64Decode(value->substring(prefixLength));
    }
    return value;
}

JRef<String*> getPushParameter(HtmlPage& page, ScriptCall& call) {
    return parameter(page, call.count() > 0 ? call[0].text() : String::nullString());
}

/// Calls the function with the name and the value of each entry that is a text.
template <class F>
void forEachText(HashMap& map, F&& use) {
    map.beginInterate();
    for (int i = 0; i < map.size(); i++) {
        if (const JRef<String*> value = asText(map.valueAt(i))) use(jrefCast<String*>(map.keyAt(i)), value);
    }
    map.endInterate();
}

ScriptValue getPushParameters(HtmlPage& page) {
    if (!page.params || page.params->isEmpty()) return nullptr;
    ScriptValue::Record record;
    forEachText(*page.params, [&](const JRef<String*>& name, const JRef<String*>& value) {
        record.emplace_back(name->str(), value);
    });
    return record;
}

ScriptValue getNativeParameter(ScriptCall& call) {
    const JRef<String*> value = Global::getGlobal()->getAnotherAppParameter(call[0].text());
    return isEmpty(value) ? nullptr : ScriptValue(value);
}

ScriptValue getNativeParameters(ScriptCall&) {
    ScriptValue::List parameters;
    forEachText(Global::getGlobal()->getAnotherAppParameters(),
                [&](const JRef<String*>& name, const JRef<String*>& value) {
                    JRef<ParamerInfo*> info = new ParamerInfo;
                    info->key = name;
                    info->value = value;
                    parameters.push_back(JSParamerInfoValue::parameterInfoClass_.of(info));
                });
    return parameters;
}

}  // namespace

std::vector<ScriptMethod> windowDataMethods() {
    return {
        {"setStringSession(name, text) // for all pages of the app, until it closes or starts anew",
         setStringSession},
        {"getStringSession(name) -> text or null", getStringSession},
        {"setArraySession(name, texts[]) // setArraySession('shelves', ['A-17', 'B-2'])", setArraySession},
        {"getArraySession(name) -> text[]", getArraySession},
        {"clearStringSession()", clearStringSession},
        {"clearArraySession()", clearArraySession},
        {"savePageData(key) -> boolean // the values of the page's fields", withKey<&HtmlPage::savePageData>},
        {"loadPageData(key) -> boolean", withKey<&HtmlPage::loadPageData>},
        {"removePageData(key) -> boolean", withKey<&HtmlPage::removePageData>},
        {"isSavedPageData(key) -> boolean", withKey<&HtmlPage::isSavedPageData>},
        {"saveCtrlData(key, id) -> boolean // of one field", withKeyAndControl<&HtmlPage::saveCtrlData>},
        {"loadCtrlData(key, id) -> boolean", withKeyAndControl<&HtmlPage::loadCtrlData>},
        {"removeCtrlData(key, id) -> boolean", withKeyAndControl<&HtmlPage::removeCtrlData>},
        {"isSavedCtrlData(key, id) -> boolean", withKeyAndControl<&HtmlPage::isSavedCtrlData>},
        {"getParameter(name) -> text // of the link to a page of the app. An & ends it, and percent signs "
         "aren't decoded: any text but an empty one comes through as open('order.xhtml?name=base64:' + "
         "util.base64Encode(name))",
         getParameter},
        {"getPushParameter(name) -> text // the same, without decoding Base64", getPushParameter},
        {"getPushParameters() -> object or null // all parameters", getPushParameters},
        {"getNativeParameter(name) -> text or null // of the program that opened the client",
         getNativeParameter},
        {"getNativeParameters(ignored...) -> ParameterInfo[]", getNativeParameters},
        // The client's own conversions, by the names that page scripts know.
        {"vantroJsonToString(value) -> text // as JSON.stringify",
         [](ScriptCall& call) { return call[0].json(); }},
        {"vantroStringToJson(text) -> value // as JSON.parse",
         [](ScriptCall& call) { return ScriptJson{call[0].text()->str()}; }},
    };
}
