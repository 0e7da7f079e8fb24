// All commands of the logic module in the order in which they are tried. A name may stand for itself or
// begin a longer text with arguments; the first row that fits runs.
#pragma once

#include "os/base/String.h"

class ExecuteScriptEvent;
class LogicManagerModule;

struct Command {
    enum Match {
        Whole,   // the whole command, in any case
        Named,   // the same, perhaps with "?id=" and an app id behind it
        Begins,  // the command begins with the name, its case as written
    };
    Match match;
    const char* name;
    /// The text is what follows "script:".
    void (*run)(LogicManagerModule& module, ExecuteScriptEvent& event, JRef<String*>& text);

    bool fits(const String& text) const;
    /// The row for a command, or null.
    static const Command* find(const String& text);

  private:
    static const Command Table[];
};
