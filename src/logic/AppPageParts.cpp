#include "logic/AppPageParts.h"

#include "os/global/AppState.h"
#include "os/global/ResMng.h"
#include "os/utils/Files.h"
#include "os/utils/Paths.h"

namespace {

struct Action {
    const char *textKey, *command, *cssClass;
};

std::vector<Action> actionsOf(const AppState& state) {
    std::vector<Action> actions;
    if (state.command) actions.push_back({state.actionKey, state.command, "primary"});
    if (state.isInstalled()) actions.push_back({"common.unload", "remove", "danger"});
    return actions;
}

}  // namespace

void AppPageParts::writeText(MarkupWriter& page, const char* cssClass, const JRef<String*>& text) {
    page.open("div").attribute("class", cssClass).text(text).close();
}

JRef<String*> AppPageParts::pictureOr(const AppDataInfo& app, const JRef<String*>& picture,
                                      const char* other) {
    const JRef<String*> path = Utils::getAppStoreFilePath(app.appId, picture);
    return !isEmpty(picture) && Utils::isFileExist(path) ? path : newString(other);
}

void AppPageParts::openHead(MarkupWriter& page, const AppDataInfo& app) {
    page.open("img").attribute("class", "logo");
    page.attribute("src", pictureOr(app, app.logo, "bundle:desktop_app_tab_img.png")).close();
    page.open("div").attribute("class", "beside");
    writeText(page, "name", app.name);
}

void AppPageParts::writeActions(MarkupWriter& page, const AppDataInfo& app, bool withDetails) {
    std::vector<Action> actions = actionsOf(AppState::of(app));
    if (withDetails) actions.push_back({"common.detail", "open", "secondary"});
    for (const Action& action : actions) {
        page.open("div").attribute("style",
                                   "padding:0 4dp;width:" + std::to_string(100 / actions.size()) + "%");
        page.open("div").attribute("class", action.cssClass);
        page.attribute("href", std::string("script:srvmng.") + action.command + "?id=" + app.appId->str());
        page.text(ResMng::getResVal(action.textKey)).close().close();
    }
}
