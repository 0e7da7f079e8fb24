// "AppManager" for page scripts: fetches the server's list of apps, installs and removes apps. The logic
// module does the work and tells the outcome here.
#pragma once

#include "conn/RequestOwners.h"
#include "html/js/client/ScriptTask.h"
#include "html/js/dom/JSCtrlValue.h"

class JSAppManager : public JSCtrlValue, public AppListCaller, public AppInstallCaller {
  public:
    explicit JSAppManager(HtmlPage* page) : JSCtrlValue(page) {}

    void startGetApps();
    /// For an id that can't be meant these fail, as late as any other outcome comes.
    void startSetupApp(const JRef<String*>& appId);
    void startRemoveApp(const JRef<String*>& appId);

    bool isGetAppsShowProgress() override { return listing.showsProgress; }
    bool isSetupAppShowProgress() override { return setup.showsProgress; }
    bool isRemoveAppShowProgress() override { return removal.showsProgress; }
    void onGetAppsCallBack(bool success, const JRef<ArrayList*>& list) override;
    Hearer onSetupCallBack(bool success, const JRef<String*>&) override;
    void onRemoveCallBack(bool success) override { removal.finish(success); }

    ScriptTask listing{.showsProgress = true}, setup{.showsProgress = true}, removal{.showsProgress = true};
    ArrayList apps;  // AppDataInfos of the last list

    static const ScriptClass appManagerInfoClass_;

  private:
    void start(ScriptTask& task, const std::string& command, bool isPossible);

    bool isKeptByPage_ = false;
};
