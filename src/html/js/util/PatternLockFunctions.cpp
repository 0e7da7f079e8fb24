// Functions of "util" for the pattern lock and its settings.
#include "html/HtmlPage.h"
#include "html/PageLinks.h"
#include "html/js/util/UtilTables.h"
#include "os/db/PatternLock.h"
#include "view/screens/ScreenUtils.h"
#include "view/screens/Screens.h"

namespace {

/// Undefined while the lock has no settings.
template <auto Field>
ScriptValue get(ScriptCall&) {
    const auto settings = PatternLockSettings::read();
    return settings ? ScriptValue(*settings.*Field) : ScriptValue();
}

ScriptValue hasPattern(ScriptCall&) {
    const auto settings = PatternLockSettings::read();
    return settings ? ScriptValue(!settings->pattern.empty()) : ScriptValue();
}

template <auto Setter>
bool setNumber(HtmlPage& page, ScriptArgument number) {
    return (PatternLockEditor(page.appId).*Setter)(number.integer(0));
}

template <auto Setter>
bool setText(HtmlPage& page, ScriptArgument text) {
    return (PatternLockEditor(page.appId).*Setter)(text.text()->str());
}

void showLock(bool isSet, const ScriptFunction& succeeded) {
    const ScriptObject callback = succeeded;
    Screens::showPatternLock(isSet, &callback);
}

/// With the app's name, and from its folder: the lock may come over another page, or another app.
bool setForgetUrl(HtmlPage& page, ScriptArgument link) {
    std::string url = link.text()->str();
    const std::string folder = Utils::getAbsolutionPath("res:", &page)->str();
    const std::string path = url.empty() ? url : Utils::getAbsolutionPath(link.text(), &page)->str();
    if (path.starts_with(folder)) url = "res:{" + page.appId->str() + "}" + path.substr(folder.size());
    return PatternLockEditor(page.appId).setForgetUrl(url);
}

void openSetPattern(HtmlPage& page, ScriptCall& call) {
    Utils::showInFront(&page, [succeeded = call[0].function()] { showLock(true, succeeded); });
}

/// Locks at once, whatever is in front.
void openPattern(ScriptCall& call) {
    // With no pattern to ask for, the lock keeps the callback that it has.
    if (PatternLockSettings::read().value_or(PatternLockSettings()).pattern.empty()) return;
    showLock(false, call[0].function());
}

}  // namespace

UtilTable patternLockFunctions() {
    using Editor = PatternLockEditor;
    using Settings = PatternLockSettings;
    return {
        {"enablePattern() // once a pattern is set, the client itself asks for it when somebody comes back "
         "to any app after the timeout, but not after a start of the client. For a single page, such as the "
         "staff's, take a password field",
         [](HtmlPage& page) { Editor(page.appId).enable(); }},
        {"disablePattern() // ends the lock of all apps, and forgets the pattern",
         [](HtmlPage& page) { Editor(page.appId).disable(); }},
        {"isPattern() -> boolean // whether the lock is on", get<&Settings::isOn>},
        {"isSetPatternPassword() -> boolean", hasPattern},
        {"setPatternPassword(dots) -> boolean // '01258': the dots from 0 to 8, each once",
         setText<&Editor::setPattern>},
        {"getPatternPassword() -> text", get<&Settings::pattern>},
        {"setPatternTimeout(minutes) -> boolean // 0 to 30 minutes in which the client was minimised or the "
         "device asleep; 5 at first",
         setNumber<&Editor::setTimeoutMinutes>},
        {"getPatternTimeout() -> number", get<&Settings::timeoutMinutes>},
        {"setPatternCheckNumber(tries) -> boolean", setNumber<&Editor::setTries>},
        {"getPatternCheckNumber() -> number", get<&Settings::tries>},
        {"setPatternMinLength(dots) -> boolean", setNumber<&Editor::setFewestDots>},
        {"getPatternMinLength() -> number", get<&Settings::fewestDots>},
        {"setPatternForgetUrl(link) -> boolean // one page for all apps, for who has forgotten the pattern "
         "or has no tries left. Let it log in anew and then call openSetPattern: the old pattern stays until "
         "then",
         setForgetUrl},
        {"setPatternLogo(link) -> boolean // util.setPatternLogo('res:images/logo.png')",
         setText<&Editor::setLogo>},
        {"getPatternLogo() -> text", get<&Settings::logo>},
        {"setPatternPrompt(text) -> boolean", setText<&Editor::setPrompt>},
        {"getPatternPrompt() -> text", get<&Settings::prompt>},
        {"openSetPattern(succeeded()?) // needs enablePattern", openSetPattern},
        {"openPattern(succeeded()?) // does nothing as long as no pattern is set. Who can't draw it is "
         "logged out: there is no other way back",
         openPattern},
    };
}
