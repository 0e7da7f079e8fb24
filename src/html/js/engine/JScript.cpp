#include "html/js/engine/JScript.h"

#include <js/CompilationAndEvaluation.h>
#include <js/Object.h>
#include <js/PropertyAndElement.h>
#include <js/SourceText.h>

#include "html/HtmlPage.h"
#include "html/js/engine/ScriptBinder.h"
#include "html/js/engine/ScriptEngine.h"
#include "html/js/engine/ScriptErrors.h"
#include "html/js/window/JSWindowValue.h"
#include "os/base/Texts.h"
#include "platform/base/Ascii.h"
#include "platform/base/Unicode.h"
#include "view/progress/ProgressManager.h"
#include "view/window/Window.h"

JScript::JScript(HtmlPage* page) : page_(page), realm_(std::make_unique<Realm>()) {
    realm_->window = new JSWindowValue(page);
    JSObject* global = ScriptEngine::get().makeGlobal(*this);
    if (!global) return;
    ScriptBinder::setNative(global, realm_->window.get());
    realm_->global = ScriptEngine::hold(global);
}

void JScript::prepare() {
    ScriptEngine::get();
}

JScript::~JScript() {
    if (!realm_->global) return;
    JS::SetReservedSlot(getGlobalObj(), ScriptBinder::ScriptSlot, JS::UndefinedValue());
    ScriptEngine::get().forget(*this);
}

JSContext* JScript::getContext() const {
    return ScriptEngine::get().context();
}
JSObject* JScript::getGlobalObj() const {
    return realm_->global ? realm_->global.held()->object.get() : nullptr;
}
bool JScript::isRunning() {
    return ScriptEngine::get().isRunning();
}
int JScript::runNumber() {
    return ScriptEngine::get().runNumber();
}
void JScript::keepForCallers(const JRef<Object*>& used) {
    ScriptEngine::get().keepForCallers(used);
}
void JScript::undoAfterError(std::function<void()> undo) {
    ScriptEngine::get().undoAfterError(std::move(undo));
}
bool JScript::hasPageClosed() const {
    HtmlPage* page = page_.get();
    return page && page->window && page->window->getPageIndex(page) < 0;
}

bool JScript::isLeftBehind() const {
    const auto isBehind = [](const JScript& script) {
        HtmlPage* page = script.getPage();
        return page && page->window && page->window->isLeftBehind(*page);
    };
    const ScriptEngine& engine = ScriptEngine::get();
    const JScript* starter = engine.starter();
    return isBehind(*this) && (!starter || isBehind(*starter) || engine.hasOpenedPage);
}

void JScript::pageOpened() {
    ScriptEngine::get().hasOpenedPage = true;
}

JSWindowValue* JScript::getWindowValue() const {
    return realm_->window.get();
}
void JScript::collectGarbage(void (*orphaned)(Object& native)) {
    ScriptEngine::get().collectGarbage(orphaned);
}

/// Runs a text as one script. Lines are counted from 1 here.
static bool evaluate(JScript& script, const JRef<String*>& text, const char* source, ScriptValue* result) {
    if (isEmpty(text)) return true;
    if (!script.getGlobalObj()) return false;
    ScriptEngine::Run run(script);
    JSContext* context = script.getContext();
    JS::CompileOptions options(context);
    options.setFileAndLine(source, 1);
    JS::SourceText<char16_t> characters;
    JS::RootedValue value(context);
    const auto* utf16 = reinterpret_cast<const char16_t*>(text->getJunichars());
    const bool ok = characters.init(context, utf16, text->getJunicharLen(), JS::SourceOwnership::Borrowed) &&
                    JS::Evaluate(context, options, characters, &value);
    if (!run.finish(ok)) return false;
    if (result) *result = ScriptBinder::fromScript(context, value);
    return true;
}

int JScript::parseScript(const JRef<String*>& text) {
    return evaluate(*this, text, ScriptEngine::sourceOf(*this).c_str(), nullptr);
}

int JScript::callFunction(const JRef<String*>& handler) {
    // What one declares by "let" or "const" is its own: the next tap declares it again.
    return isEmpty(handler) || evaluate(*this, newString("{" + handler->str() + "\n}"), "handler", nullptr);
}

namespace {

/// Of a call text, as its author has written it.
struct Argument {
    std::string text;
    bool isQuoted = false;
};

size_t skipBlanks(std::string_view list, size_t at) {
    return std::min(list.find_first_not_of(" \t\r\n", at), list.size());
}

/// Takes the text in quotes that begins there, if one does. 'O\'Brien' has its quotes escaped. Where quotes
/// stand in it as they are, one ends it when a comma or nothing follows: 'it's red, too' is one argument.
std::optional<std::string> takeQuoted(std::string_view list, size_t& at) {
    const char quote = at < list.size() ? list[at] : 0;
    if (quote != '\'' && quote != '"') return {};
    const auto isEnd = [list](size_t place) {
        const size_t next = skipBlanks(list, place + 1);
        return next == list.size() || list[next] == ',';
    };
    const size_t start = at + 1;
    size_t end = start;
    while (end < list.size() && list[end] != quote) end += list[end] == '\\' ? 2 : 1;
    const bool isEscaped = end < list.size() && isEnd(end);
    if (!isEscaped) end = list.find(quote, start);
    while (end != std::string::npos && !isEnd(end)) end = list.find(quote, end + 1);
    if (end == std::string::npos) return {};
    at = skipBlanks(list, end + 1);
    const std::string text(list.substr(start, end - start));
    if (!isEscaped) return text;
    // JSON.stringify has written "{\"note\":\"19\\\" wide\"}", and escaped the backslashes, too. Those of
    // "C:\new.txt", and of JSON in single quotes, stay.
    const bool isOfScript = quote == '"' && text.find("\\\"") != std::string::npos;
    std::string plain;
    for (size_t i = 0; i < text.size(); i++) {
        const char next = i + 1 < text.size() ? text[i + 1] : 0;
        if (text[i] == '\\' && (next == quote || (isOfScript && next == '\\'))) i++;
        plain += text[i];
    }
    return plain;
}

std::vector<Argument> argumentsOf(std::string_view list) {
    std::vector<Argument> arguments;
    for (size_t at = 0; at <= list.size(); at++) {
        at = skipBlanks(list, at);
        if (const auto text = takeQuoted(list, at)) {
            arguments.push_back({*text, true});
            continue;
        }
        const size_t start = at;
        at = std::min(list.find(',', start), list.size());
        arguments.push_back({std::string(trimmed(list.substr(start, at - start)))});
    }
    return arguments;
}

/// The word that an argument begins with, if it can be the name of something.
std::string firstWord(const std::string& text) {
    const auto isPart = [](char c) {
        return c == '_' || c == '$' || (c & 0x80) || isLetter(c) || isDigit(c);
    };
    if (text.empty() || isDigit(text[0])) return {};
    return {text.begin(), std::ranges::find_if_not(text, isPart)};
}

}  // namespace

bool JScript::isScript(const std::string& call) {
    ScriptEngine::Run run(*this);
    JSContext* context = getContext();
    JS::SourceText<mozilla::Utf8Unit> source;
    const bool compiles = source.init(context, call.data(), call.size(), JS::SourceOwnership::Borrowed) &&
                          JS::Compile(context, JS::CompileOptions(context), source);
    JS_ClearPendingException(context);
    return compiles;
}

int JScript::callFunction(const JRef<String*>& callText, ScriptValue& result) {
    if (isEmpty(callText)) return 0;
    const std::string text = callText->str();
    const size_t open = text.find('('), close = text.rfind(')');
    const std::string name(trimmed(std::string_view(text).substr(0, open)));
    if (name.find('.', 1) != std::string::npos) return evaluate(*this, callText, "call", &result);
    std::vector<Argument> arguments;
    if (open != std::string::npos)
        arguments = argumentsOf(
            std::string_view(text).substr(open + 1, close > open ? close - open - 1 : std::string::npos));

    // Numbers with a fraction and members of objects are the script's own, if the whole call is.
    const auto isValue = [this](const Argument& one) {
        const std::string word = one.isQuoted ? "" : firstWord(one.text);
        ScriptValue type;
        return word.empty() || !isScript("typeof " + word) ||
               (evaluate(*this, newString("typeof " + word), "call", &type) && type.text() != "undefined");
    };
    const bool hasValues = std::ranges::any_of(arguments, [](const Argument& one) {
        return !one.isQuoted && one.text.find('.') != std::string::npos;
    });
    if (hasValues && isScript(text) && std::ranges::all_of(arguments, isValue))
        return evaluate(*this, callText, "call", &result);

    std::vector<ScriptValue> texts;
    for (const Argument& one : arguments) texts.emplace_back(one.text);
    const ScriptObject function = globalFunction(newString(name));
    if (function) return function.call(texts, &result);
    // Let the engine say in its own words that there is no such function.
    return evaluate(*this, newString(name + "()"), "call", &result);
}

int JScript::callFunction(const ScriptObject& function) {
    return function.call(), 1;
}

int JScript::CallJSFunction(const ScriptObject& function, const std::vector<ScriptValue>& arguments,
                            ScriptValue* result) {
    return function.call(arguments, result), 1;
}

int JScript::callJSFunction(const JRef<String*>& name, const std::vector<ScriptValue>& arguments,
                            ScriptValue* result) {
    return CallJSFunction(namedFunction(name), arguments, result);
}

bool JScript::repeat(const std::function<bool()>& call, Start start) {
    const size_t errors = realm_->repeatedErrors.size();
    const Start before = std::exchange(realm_->start, start);
    const bool ok = call();
    realm_->start = before;
    if (!ok) realm_->repeatedErrors.insert("");  // it may have ended silently
    return realm_->repeatedErrors.size() == errors;
}

JScript::Start JScript::start() const {
    return realm_->start;
}

void JScript::callBack(const ScriptObject& waiting, Start start, const std::function<bool()>& call) {
    const JRef<JScript*> script = waiting.script();
    if (start != Start::ByUser && script)
        script->repeat(call, start);
    else if (waiting)
        call();
}

bool JScript::callTimer(const JRef<String*>& code, const ScriptObject& function, Start start) {
    return repeat([&]() -> bool { return code ? callFunction(code) : function.call(); }, start);
}

void JScript::tellError(const ScriptError& error) {
    constexpr size_t MostTold = 3;  // their words may differ each time
    std::set<std::string>& told = realm_->repeatedErrors;
    const std::string known = std::to_string(error.line) + error.message;
    if (realm_->start != Start::ByUser && (told.size() > MostTold || !told.insert(known).second))
        logScriptError(getPage(), error);
    else
        showScriptError(getPage(), error);
}

void JScript::letUserGoOn() {
    if (HtmlPage* page = getPage()) page->EndPrefence();
    ProgressManager::getInstance()->letUserLeave();
}

ScriptObject JScript::namedFunction(const JRef<String*>& name) {
    const ScriptObject function = globalFunction(name);
    if (!function && !isEmpty(name))
        ScriptEngine::tellFault(*this,
                                "There is no function \"" + name->str() + "\": its bare name is needed");
    return function;
}

ScriptObject JScript::globalFunction(const JRef<String*>& name) {
    if (isEmpty(name) || !realm_->global) return {};
    if (const ScriptObject function = realm_->global.function(name->c_str())) return function;
    // What "const" and "let" declare is no property of the global object.
    return ScriptEngine::hold(JS_GlobalLexicalEnvironment(getGlobalObj())).function(name->c_str());
}
