// How an error of a page's script reaches the user: one alert with the message, the file, the line in it and
// the function.
#pragma once

#include <functional>
#include <string>

class HtmlPage;

struct ScriptError {
    std::string message;
    std::string function = {};  // innermost; empty outside of functions
    int line = -1;              // of a page's joined scripts, from 0; -1: the error lies elsewhere
    HtmlPage* page = nullptr;   // whose scripts those are: not always the page that runs
};

/// The page is the one whose script runs.
void showScriptError(HtmlPage* page, const ScriptError& error);
void logScriptError(HtmlPage* page, const ScriptError& error);
/// For what the running script does wrongly without being stopped: only the log tells it, once in each page.
void noteScriptFault(const std::string& message);
/// The same for what the script may still put right: `lasts` is asked when it has ended, with all that stands
/// behind an "await" without having to wait. The log names the place of now.
void noteScriptFaultIf(const std::string& message, std::function<bool()> lasts);
/// For a native function that a script has called wrongly: the alert names that place, and the script goes
/// on. Outside of scripts it names the page.
void reportScriptError(HtmlPage* page, const std::string& message);
