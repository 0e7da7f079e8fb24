// The client's app manager: asks the server for its apps, compares them with the installed ones, installs,
// updates and removes apps, and builds the pages that list them.
//
// SrvManager.cpp keeps the lists and sends the requests, SrvManagerRemoval.cpp removes apps,
// SrvManagerListPage.cpp and SrvManagerDetailPage.cpp build the pages.
#pragma once

#include "conn/RequestOwners.h"
#include "os/base/ArrayList.h"
#include "os/base/String.h"
#include "platform/base/WeakRef.h"

class AppDataInfo;
class ByteStream;
class ExecuteScriptEvent;
class HtmlPage;
class HttpReqEvent;
class HttpReqInfo;
class OaSetInfo;

class SrvManager : public Object {
  public:
    // Ids of the two pages, as their files in the bundle name them.
    static constexpr char ListPageId[] = "srvmng";
    static constexpr char DetailPageId[] = "appinfo";

    /// The installed apps by name. The client's own start page is none.
    static JRef<ArrayList*> installedApps();

    // ---- The server's list
    /// Asks for it. A page's app manager object hears the answer, else the list page shows it.
    void processSrvMngList(ExecuteScriptEvent& event);
    void processSrvMngListRsp(const JRef<ByteStream*>& reply, const WeakRef<Object>& caller);
    /// No list came: tells who asked for it.
    void processSrvMngListFailure(const WeakRef<Object>& caller, const JRef<String*>& reason);
    /// Appends the apps of a reply to serverApps.
    void parseServiceAppToList(const JRef<ByteStream*>& reply);
    /// Gives every app its status and fills comparedApps.
    void CheckServicesInfo();
    /// Reads the installed apps again.
    void updateLocalServiceList();
    /// An app has come or gone: brings lists and pages up to date, then tells the screens with that notice.
    void appsChanged(const char* notice, const JRef<String*>& appId);
    /// Whether the server in force has said in this run what it offers.
    bool hasServerList() const;
    /// The server's record of an app, or none.
    JRef<AppDataInfo*> serverApp(const JRef<String*>& appId) const;
    /// The same, as it stands against what is installed.
    JRef<AppDataInfo*> comparedApp(const JRef<String*>& appId) const;

    // ---- Installing and removing. An id that is no single folder name is refused.
    void processSetupScript(const JRef<String*>& appId, const WeakRef<Object>& caller,
                            bool backgroundDownload, const JRef<Object*>& keptCaller = nullptr,
                            const JRef<String*>& askingPage = nullptr);
    /// From the server that the app belongs to, whichever is in force.
    void updateApp(const JRef<String*>& appId);
    /// Whether the server may send only what has changed.
    bool isIncrementUpdate(const JRef<String*>& appId) const;
    /// 1 when the app is gone. The caller, an AppListCaller, hears of it in place of the pages that list
    /// apps.
    int processRemoveScript(const JRef<String*>& appId, const WeakRef<Object>& caller = nullptr);
    /// The same behind a box that tells of it.
    void removeBehindDialog(const JRef<String*>& appId, const WeakRef<Object>& caller = nullptr);
    /// Removes the app's folder and nothing else.
    static int removeService(const JRef<String*>& appId);
    static void sendRemoveServiceReq(const JRef<String*>& appId, const JRef<OaSetInfo*>& server = nullptr);

    // ---- Pages
    JRef<String*> constructorSrvListPageHtml();
    /// Writes the list page anew where it is open, or opens it.
    void updateSrvManagerPage(bool opens);
    void handleOpenAppInfo(const JRef<String*>& appId);

    ArrayList serverApps;                          // AppDataInfo of the latest reply
    JRef<ArrayList*> localApps = new ArrayList();  // the installed ones, the server's others in front of them
    JRef<ArrayList*> comparedApps = new ArrayList();  // grouped by status, see CheckServicesInfo

  private:
    static JRef<HttpReqInfo*> packageUnderWay(const JRef<String*>& appId);
    HttpReqEvent* packageRequest(const JRef<String*>& appId) const;
    /// An app may have pages of these names, too. The client's come from no file.
    static bool isOwnPage(const HtmlPage& page, const char* id);
    /// Closes the page about an app, and writes the list page anew.
    void upDateAppList();
    JRef<String*> detailPage(AppDataInfo& app);

    std::string listedFor_;  // the server and the user whose apps serverApps holds
};
