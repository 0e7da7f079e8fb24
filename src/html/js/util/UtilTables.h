// The functions of "util", one table for each theme, and what the tables share. A new theme is a new file,
// named here and in JSUtilValue.cpp.
//
// No function raises a script error: a failure shows in the result. A missing text reads as
// "undefined", unless it may be left out: then it is empty.
#pragma once

#include <optional>

#include "html/js/engine/ScriptClass.h"

using UtilTable = std::vector<ScriptMethod>;

UtilTable archiveFunctions();
UtilTable codecFunctions();
UtilTable constantFunctions();
UtilTable contactFunctions();
UtilTable deviceFunctions();
UtilTable downloadFunctions();
UtilTable fileFunctions();
UtilTable jobFunctions();
UtilTable locationFunctions();
UtilTable networkFunctions();
UtilTable patternLockFunctions();
UtilTable phoneFunctions();
UtilTable pushFunctions();
UtilTable settingFunctions();
UtilTable soundFunctions();
UtilTable windowFunctions();

/// The whole path of the file that a link of the page names. Empty when the page may not read (write) it.
std::string readablePath(HtmlPage& page, ScriptArgument link);
std::string writablePath(HtmlPage& page, ScriptArgument link);
/// The integer nearest to an argument. What is no number or lies beyond 32 bits gives none, and is reported
/// as an error of the script, which goes on.
std::optional<int> strictInteger(ScriptCall& call, int index);
/// The same for a function.
ScriptFunction strictFunction(ScriptCall& call, int index);
/// Has the logic module run a "script:" command for the page's app.
void postCommand(HtmlPage& page, const JRef<String*>& command);
