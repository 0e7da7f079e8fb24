// "AppManager" for page scripts: fetches the server's list of apps, installs and removes apps. The logic
// module does the work and tells the outcome here.
#pragma once

#include "conn/RequestOwners.h"
#include "html/js/dom/JSCtrlValue.h"
#include "html/js/engine/ScriptClass.h"

class JSAppManager : public JSCtrlValue, public AppListCaller, public AppInstallCaller {
  public:
    /// One kind of work that the script can start.
    struct Task {
        ScriptFunction callback;
        bool showsProgress = true;
        bool succeeded = false;  // the last one, once it has ended
    };

    explicit JSAppManager(HtmlPage* page) : JSCtrlValue(page) {}

    void startGetApps();
    /// For an id that can't be meant these fail, as late as any other outcome comes.
    void startSetupApp(const JRef<String*>& appId);
    void startRemoveApp(const JRef<String*>& appId);

    bool isGetAppsShowProgress() override { return listing.showsProgress; }
    bool isSetupAppShowProgress() override { return setup.showsProgress; }
    bool isRemoveAppShowProgress() override { return removal.showsProgress; }
    void onGetAppsCallBack(bool success, const JRef<ArrayList*>& list) override;
    void onSetupCallBack(bool success, const JRef<String*>&) override { finish(setup, success); }
    void onRemoveCallBack(bool success) override { finish(removal, success); }

    Task listing, setup, removal;
    ArrayList apps;  // AppDataInfos of the last list

    static const ScriptClass appManagerInfoClass_;

  private:
    void start(Task& task, const std::string& command, bool isPossible);
    void finish(Task& task, bool success);

    bool isKeptByPage_ = false;
};
