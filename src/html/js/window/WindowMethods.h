// The methods of the window object, by theme. JSWindowValue.cpp puts them together.
#pragma once

#include <vector>

#include "html/js/engine/ScriptClass.h"

/// Alerts, the waiting box, the log, calls by text.
std::vector<ScriptMethod> windowDialogMethods();
/// Opening, closing, measuring and scrolling pages.
std::vector<ScriptMethod> windowPageMethods();
/// Sessions, saved data of pages, parameters.
std::vector<ScriptMethod> windowDataMethods();
