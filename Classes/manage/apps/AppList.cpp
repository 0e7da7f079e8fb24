#include "Classes/manage/apps/AppList.h"

#include "Classes/common/Look.h"
#include "event/Alerts.h"
#include "logic/LogicManagerModule.h"
#include "logic/SrvManager.h"
#include "os/utils/Apps.h"
#include "os/utils/Paths.h"
#include "platform/base/Ascii.h"
#include "platform/controls/UIImageView.h"
#include "platform/graphics/ShownImage.h"
#include "view/window/WinManagerModule.h"

AppRecords AppList::installed() {
    AppRecords apps;
    const JRef<ArrayList*> all = SrvManager::installedApps();
    for (int i = 0; i < all->length(); ++i) apps.emplace_back(all->at<AppDataInfo*>(i));
    return apps;
}

bool AppList::isServerKnown() {
    const LogicManagerModule* logic = LogicManagerModule::instance();
    return logic && logic->srvManager().hasServerList();
}

AppRecords AppList::known() {
    AppRecords apps, offered;
    const LogicManagerModule* logic = LogicManagerModule::instance();
    if (!logic) return apps;  // screens close last when the client ends
    SrvManager& manager = logic->srvManager();
    manager.updateLocalServiceList();
    for (int i = 0; i < manager.localApps->length(); ++i) {
        const JRef<AppDataInfo*> app = manager.localApps->at<AppDataInfo*>(i);
        if (app->status == AppNotInstalled)
            offered.insert(offered.begin(), app);  // the list has the last one first
        else
            apps.push_back(app);
    }
    apps.insert(apps.end(), offered.begin(), offered.end());
    return apps;
}

void AppList::open(const AppDataInfo& app) {
    if (!WinManagerModule::instance()->openApp(app.appId, true))
        Utils::showAlertTexts(AlertError, "common.tip", "common.openappfail");
}

std::shared_ptr<UIImage> AppList::picture(const JRef<String*>& path) {
    const std::string file = isEmpty(path) ? "" : Utils::allowedPath(path->str());
    return file.empty() ? nullptr : ShownImage::ofFile(file, true);
}

std::string AppList::version(const AppDataInfo& app, const std::string& mark) {
    const std::string own = cText(app.version);
    return own.empty() || toLower(own[0]) == 'v' ? own : mark + own;
}

std::shared_ptr<UIImage> AppList::logo(const AppDataInfo& app) {
    const auto own = picture(app.logo);
    return own ? own : UIImage::imageNamed("applistview_deficon.png");
}

std::shared_ptr<UIImageView> AppList::logoView() {
    const auto view = std::make_shared<UIImageView>();
    view->setContentMode(UIViewContentMode::ScaleAspectFit);
    return view;
}

unsigned AppList::stateColor(const AppDataInfo& app) {
    if (app.status == AppNeedsUpdate) return Palette::Accent;
    return app.status == AppCurrent ? Palette::Success : Palette::SecondaryText;
}

AppList::Action AppList::mainAction(const AppDataInfo& app) {
    const AppState& state = AppState::of(app);
    if (!state.command) return {NSLocalizedString("common.setuped"), ""};
    return {NSLocalizedString(state.actionKey),
            "script:srvmng." + std::string(state.command) + "?id=" + app.appId->str()};
}

AppList::Action AppList::removal(const AppDataInfo& app) {
    return {NSLocalizedString("common.unload"), "script:srvmng.remove?id=" + app.appId->str()};
}
