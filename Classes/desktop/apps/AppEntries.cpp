#include "Classes/desktop/apps/AppEntries.h"

#include "Classes/bridge/Bridge.h"
#include "platform/device/NSBundle.h"

namespace {

constexpr double BoxTime = 0.2;  // for the progress box to show before the work begins

struct Group {
    const char* key;
    AppListStatus status;
    const char* textKey;
};
constexpr Group Groups[] = {{AppGroup::CanUpdate, AppNeedsUpdate, "common.needUpdate"},
                            {AppGroup::Installed, AppCurrent, "common.setuped"},
                            {AppGroup::Offline, AppOnlyLocal, "common.localsetuped"},
                            {AppGroup::CanSync, AppNewerThanServer, "common.asy"},
                            {AppGroup::NotInstalled, AppNotInstalled, "common.notsetup"}};

}  // namespace

JRef<AppDataInfo*> AppEntries::record(const PropertyList& entry) {
    const auto text = [&](const char* key) { return newString(entry[key].text()); };
    const JRef<AppDataInfo*> app = new AppDataInfo();
    app->appId = text("Application ID");
    app->name = text("Application Name");
    app->version = text("Application Version");
    app->serverVersion = text("Application Server Version");
    app->date = text("Application Date");
    app->description = text("Application Description");
    app->sizeText = text("Application Size");
    app->logo = text("Application Icon");
    app->mainIcon = text("Application Center Image");
    for (const Group& group : Groups)
        if (entry["Application Status"].text() == group.key) setStatus(*app, group.status);
    return app;
}

AppRecords AppEntries::records(const PropertyList& entries) {
    AppRecords apps;
    for (const PropertyList& entry : entries.array()) apps.push_back(record(entry));
    return apps;
}

void AppEntries::setStatus(AppDataInfo& app, AppListStatus status) {
    app.status = status;
    app.statusText = newString(NSLocalizedString(std::ranges::find(Groups, status, &Group::status)->textKey));
}

void AppEntries::uninstall(const std::string& appId, const Weakable* target, std::function<void(bool)> done) {
    Bridge::showProcessDialog(Bridge::Dialog::ConnectingWithText, NSLocalizedString("pad.deleting"));
    RunLoop::main().callAfter(BoxTime, target, [appId, done = std::move(done)] {
        done(JRef<Bridge*>(new Bridge())->processApplicationUninstall(appId));
    });
}
