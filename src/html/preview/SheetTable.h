// The table of a sheet, as the server's converter has written it, made fit to stand in a page of the client.
#pragma once

#include <string>

#include "os/base/JRef.h"
#include "os/base/String.h"

namespace SheetTable {

/// The first whole table in the text, with its cells, their texts and their looks; empty without one. Whoever
/// has written the sheet is a stranger to the app: nothing else comes with it, and links lead to the web
/// browser.
std::string in(const JRef<String*>& text);

}  // namespace SheetTable
