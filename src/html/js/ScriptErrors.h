// How an error of a page's script reaches the user: one alert with the message, the file, the line in it and
// the function.
#pragma once

#include <string>

class HtmlPage;

/// The name under which the engine knows the page's joined scripts. Handler texts have another one, so that
/// their lines aren't taken for lines of the page.
inline constexpr const char PageSource[] = "page";

struct ScriptError {
    std::string message;
    std::string function;  // innermost; empty outside of functions
    int line = -1;         // of the page's joined scripts, from 0; -1: the error lies elsewhere
};

void showScriptError(HtmlPage* page, const ScriptError& error);
