#include "os/global/AppState.h"

#include "os/global/ResMng.h"

const AppState& AppState::of(AppListStatus status) {
    static constexpr AppState states[] = {
        {.status = AppNeedsUpdate,
         .textKey = "common.needUpdate",
         .pageTextKey = "common.newinfotip",
         .sectionKey = "common.canupdate",
         .scriptText = "update",
         .actionKey = "common.shengji",
         .command = "update",
         .markKey = "manage.mark.update"},
        {.status = AppNotInstalled,
         .textKey = "common.notsetup",
         .pageTextKey = "common.notsetup",
         .sectionKey = "common.notsetup",
         .scriptText = "unsetup",
         .actionKey = "common.setup",
         .command = "setup",
         .markKey = nullptr},
        {.status = AppNewerThanServer,
         .textKey = "common.highversion",
         .pageTextKey = "common.highversion",
         .sectionKey = "common.canSync",
         .scriptText = "update",
         .actionKey = "common.asy",
         .command = "sync",
         .markKey = "manage.mark.newer"},
        {.status = AppCurrent,
         .textKey = "common.setuped",
         .pageTextKey = "common.setuped",
         .sectionKey = "common.setuped",
         .scriptText = "setup",
         .actionKey = nullptr,
         .command = nullptr,
         .markKey = nullptr},
        {.status = AppOnlyLocal,
         .textKey = "common.localsetuped",
         .pageTextKey = "common.localsetuped",
         .sectionKey = "common.offline",
         .scriptText = "local",
         .actionKey = nullptr,
         .command = nullptr,
         .markKey = nullptr},
    };
    return states[status - AppNeedsUpdate];
}

const AppState& AppState::of(const AppDataInfo& app) {
    return of(app.status);
}

void AppState::set(AppDataInfo& app, AppListStatus status) {
    app.status = status;
    app.statusText = ResMng::getResVal(of(status).textKey);
}
