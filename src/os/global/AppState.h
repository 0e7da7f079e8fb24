// How an app stands against the server's: one row for each state, with its words and with what can be done
// about it. Screens, pages and scripts all go by these rows.
#pragma once

#include "os/global/AppDataInfo.h"

struct AppState {
    AppListStatus status;
    const char* textKey;      // as screens say it, and "statusText" of the record
    const char* pageTextKey;  // as the pages about apps say it
    const char* sectionKey;   // over the apps of that state in a long list
    const char* scriptText;   // "status" for page scripts
    const char* actionKey;    // the word for what can be done besides removing it, or null
    const char* command;      // which does that: "script:srvmng." and this
    const char* markKey;      // the word beside its name in a list, or null

    static const AppState& of(const AppDataInfo& app);
    static const AppState& of(AppListStatus status);
    /// Gives an app that state and the text for it.
    static void set(AppDataInfo& app, AppListStatus status);

    bool isInstalled() const { return status != AppNotInstalled; }
};
