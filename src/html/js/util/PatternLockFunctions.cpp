// Functions of "util" for the pattern lock and its settings.
#include "html/HtmlPage.h"
#include "html/js/util/UtilTables.h"
#include "os/db/PatternLock.h"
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

template <bool IsSet>
ScriptValue openLock(ScriptCall& call) {
    // With no pattern to ask for, the lock keeps the callback that it has.
    if (!IsSet && PatternLockSettings::read().value_or(PatternLockSettings()).pattern.empty()) return {};
    const ScriptObject callback = call[0].function();
    Screens::showPatternLock(IsSet, &callback);
    return {};
}

}  // namespace

UtilTable patternLockFunctions() {
    using Editor = PatternLockEditor;
    using Settings = PatternLockSettings;
    return {
        {"enablePattern", 0, [](HtmlPage& page) { Editor(page.appId).enable(); }},
        {"disablePattern", 0, [](HtmlPage& page) { Editor(page.appId).disable(); }},
        {"isPattern", 0, get<&Settings::isOn>},
        {"isSetPatternPassword", 0, hasPattern},
        {"setPatternPassword", 1, setText<&Editor::setPattern>},
        {"getPatternPassword", 0, get<&Settings::pattern>},
        {"setPatternTimeout", 1, setNumber<&Editor::setTimeoutMinutes>},
        {"getPatternTimeout", 0, get<&Settings::timeoutMinutes>},
        {"setPatternCheckNumber", 1, setNumber<&Editor::setTries>},
        {"getPatternCheckNumber", 0, get<&Settings::tries>},
        {"setPatternMinLength", 1, setNumber<&Editor::setFewestDots>},
        {"getPatternMinLength", 0, get<&Settings::fewestDots>},
        {"setPatternForgetUrl", 1, setText<&Editor::setForgetUrl>},
        {"setPatternLogo", 1, setText<&Editor::setLogo>},
        {"getPatternLogo", 0, get<&Settings::logo>},
        {"setPatternPrompt", 1, setText<&Editor::setPrompt>},
        {"getPatternPrompt", 0, get<&Settings::prompt>},
        {"openSetPattern", 0, openLock<true>},
        {"openPattern", 1, openLock<false>},
    };
}
