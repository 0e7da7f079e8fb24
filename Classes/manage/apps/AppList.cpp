#include "Classes/manage/apps/AppList.h"

#include "Classes/common/Look.h"
#include "event/Alerts.h"
#include "os/utils/Apps.h"
#include "os/utils/Paths.h"
#include "platform/controls/UIImageView.h"
#include "platform/graphics/UIImage.h"
#include "view/window/WinManagerModule.h"

AppRecords AppList::installed() {
    AppRecords apps;
    const JRef<ArrayList*> all = Utils::getAllAppDataInfo();
    for (int i = 0; i < all->length(); ++i)
        if (!all->at<AppDataInfo*>(i)->appId->equals(HomeAppId)) apps.emplace_back(all->at<AppDataInfo*>(i));
    return apps;
}

void AppList::open(const AppDataInfo& app) {
    if (!WinManagerModule::instance()->openApp(app.appId, true))
        Utils::showAlertTexts(AlertError, "common.tip", "common.openappfail");
}

std::shared_ptr<UIImage> AppList::picture(const JRef<String*>& path) {
    const std::string file = isEmpty(path) ? "" : Utils::allowedPath(path->str());
    return file.empty() ? nullptr : UIImage::imageWithContentsOfFile(file);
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
    const std::string id = "?id=" + app.appId->str();
    switch (app.status) {
        case AppNeedsUpdate:
            return {NSLocalizedString("common.shengji"), "script:srvmng.update" + id};
        case AppNotInstalled:
            return {NSLocalizedString("common.setup"), "script:srvmng.setup" + id};
        case AppNewerThanServer:
            return {NSLocalizedString("common.asy"), "script:srvmng.sync" + id};
        default:
            return {NSLocalizedString("common.setuped"), ""};
    }
}

AppList::Action AppList::removal(const AppDataInfo& app) {
    return {NSLocalizedString("common.unload"), "script:srvmng.remove?id=" + app.appId->str()};
}
