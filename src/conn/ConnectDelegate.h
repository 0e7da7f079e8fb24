// What the connection layer asks of the pages, screens and managers above it. The client sets its delegate
// when it starts; until then every answer is that of a client without pages, downloads and screens.
#pragma once

#include <optional>
#include <string>

#include "conn/request/HttpReqInfo.h"

class AppDataInfo;
class HttpRspEvent;

class ConnectDelegate {
  public:
    /// Never null.
    static ConnectDelegate* current();
    /// Not owned; null goes back to the one that knows nothing.
    static void setCurrent(ConnectDelegate* delegate);
    virtual ~ConnectDelegate() = default;

    // ---- pages
    /// A login page: what the server remembers of the last user is dropped before its requests.
    virtual bool isLoginPage(HtmlPage*) { return false; }
    /// Whether a page that is covered by another asks for news. The session that its answer begins isn't to
    /// take the place of one that has begun meanwhile: somebody may log in above.
    virtual bool asksFromBelow(const RequestFields&) { return false; }
    /// With the page's form or by its script: the app starts anew, as after an update.
    virtual void userHasRegistered(HtmlPage*, bool /*byForm*/) {}
    /// To another user, perhaps by the form of a page: so do the other apps.
    virtual void deviceHandedOn(HtmlPage*) {}
    /// The client is left: what the pages in front still send has a moment for its way.
    virtual void stopPages() {}
    /// Gives a page group the markup of one of its children.
    virtual void pagecallback(HtmlPage* /*group*/, int /*child*/, const JRef<String*>& /*markup*/) {}
    virtual bool hasOpenWindows() { return false; }
    /// The id of the app's page that the link leads to, if the user has it before him.
    virtual JRef<String*> pageShownAt(const JRef<String*>& /*appId*/, const JRef<String*>& /*link*/) {
        return nullptr;
    }
    /// The app's first page was refused, and a login may lead there.
    virtual void keepTexts(const JRef<String*>& /*appId*/, const JRef<HashMap*>& /*openedWith*/) {}
    /// By its running number.
    virtual bool isPageOpen(const JRef<String*>& /*pageId*/) { return true; }
    /// Runs what is to be said about the request where it was asked for: when the user is there.
    virtual void tellWhereAsked(const JRef<HttpReqInfo*>&, const std::function<void()>& tell) { tell(); }
    /// The app whose page has made the request. Without one, that in front.
    virtual JRef<String*> appOfAsker(const HttpReqInfo& request);
    virtual WeakRef<HtmlPage> activePage() { return {}; }
    /// What the user sees now, for a later look whether he has turned to another app. If a page behind has
    /// made the request, what he saw there.
    virtual JRef<Object*> seenNow(const HttpReqInfo* /*request*/ = nullptr) { return nullptr; }

    // ---- requests of scripts
    /// Answers: of an XMLHttpRequest, of an "Ajax" object, of a direct request.
    virtual void processAjaxResponse(HttpRspEvent&) {}
    /// False when nobody hears of that failure, and it has no words for the user.
    virtual bool processAjaxRsp(HttpRspEvent&) { return true; }
    virtual void processDirectHttpResponse(HttpRspEvent&) {}
    virtual void processAjaxInterrupt(int /*sessionId*/) {}

    // ---- the app manager
    /// The server's list of apps, for the object that asked for it.
    virtual void processSrvMngListRsp(const JRef<ByteStream*>& /*list*/, const WeakRef<Object>& /*caller*/) {}
    virtual void processSrvMngListFailure(const WeakRef<Object>& /*caller*/,
                                          const JRef<String*>& /*reason*/) {}
    /// How an app of the server's list stands; null when that names none such.
    virtual AppDataInfo* serverApp(const JRef<String*>& /*appId*/) { return nullptr; }
    virtual bool removeApp(const JRef<String*>& /*appId*/) { return false; }
    /// Installed or updated.
    virtual void appInstalled(const JRef<String*>& /*appId*/) {}

    // ---- screens
    /// The dialog that follows the running requests.
    virtual void showProgressDialog(const JRef<HttpResponseProgressInfo*>& /*progress*/,
                                    const JRef<HttpReqInfo*>& /*request*/) {}
    /// The net-connect page, for the kinds that no dialog shows.
    virtual void showNetConnectPage(const JRef<HttpResponseProgressInfo*>&) {}
    /// Offers the file to other programs under that name.
    virtual void openFileByOtherApp(const JRef<String*>& /*path*/, const JRef<String*>& /*name*/) {}
    /// At once or, while the pattern lock guards the client, when it has been opened.
    virtual void showUnlocked(std::function<void()> show) { show(); }
    /// Leaves the screen of the demo centre.
    virtual void popTopScreen() {}
    /// True when this entered the app that the client was loading to run alone.
    virtual bool tryloadDirectLoadApp() { return false; }
    /// A management screen shows the newest and the running version.
    virtual void processUpgradeResponse(const JRef<String*>& /*newest*/, const JRef<String*>& /*running*/) {}

    // ---- downloads
    /// The part of a file that an earlier download got.
    struct PartialFile {
        std::string path;
        long size = 0;  // of the whole file
        long held = 0;  // bytes in the part
        JRef<String*> name = {};
    };
    /// The id of a download, from its URL or key and a type: "0" a file, "1" a package, "2" a file to open.
    virtual JRef<String*> getUUidString(const JRef<String*>& key, const char* type);
    virtual std::optional<PartialFile> getCacheFile(const JRef<String*>& /*id*/) { return {}; }
    /// Remembers what the request has got of its file.
    virtual void processDownloadCache(const JRef<HttpReqInfo*>&) {}
    /// Forgets it.
    virtual void deleteRecord(const JRef<String*>& /*id*/) {}
    /// A download has come further; shown in the download list.
    virtual void setTransactionInfo(const JRef<HttpReqInfo*>&, const JRef<HttpResponseProgressInfo*>&,
                                    const JRef<String*>& /*url*/) {}
    virtual void downloadComplete(const JRef<String*>& /*id*/, const std::string& /*file*/) {}
    virtual bool isDownloadScreenShowing() { return false; }
    virtual void showDownloads() {}
    virtual void reloadDownloadScreen() {}
    virtual void checkIsDownloadingAndShow(const HttpReqInfo& /*asked*/, const JRef<String*>& /*id*/) {}
    virtual void showOpenFileDownLoading(const JRef<HttpReqInfo*>&, const JRef<HttpResponseProgressInfo*>&,
                                         long /*total*/) {}

    // ---- usage reports
    struct UsageStart {
        JRef<String*> appId, server, version, enterprise, lastStart, esn;
    };
    /// Reports the start of an app; answers the agent's present time, or nothing when there is no agent.
    virtual JRef<String*> startUsageAgent(const UsageStart&) { return nullptr; }

    // ---- what takes an answer over
    /// False when the disk has no room for the page.
    virtual bool processPreviewResponse(const JRef<PreviewDataInfo*>&) { return true; }
    /// The page of that number won't come.
    virtual void processPreviewFailure(const JRef<String*>& /*pageNum*/) {}
    /// The page as an earlier day has brought it; false without one.
    virtual bool showKeptPreview(const JRef<PreviewDataInfo*>&) { return false; }
    /// A picture that a view asked for straight from its address.
    virtual void setNSImageBody(View* /*view*/, const NSData&) {}
    /// Ends the image cache's wait for this key; nil data: the picture can't be had.
    virtual void completeImageFetch(const JRef<String*>& /*key*/, const NSData&) {}
    /// Empties the app's own database.
    virtual void createSysDataBase(const JRef<String*>& /*appId*/) {}
    /// Remembers how the server writes an app id that is known in lower case only.
    virtual void setOriginAppid(const JRef<String*>& /*appId*/) {}
    /// The full address of a download that a store answer names.
    virtual std::string getDownAddrWithInfoAddr(const std::string& address) { return address; }
    /// The installed apps of the native store, as NApplicationInfo.
    virtual JRef<ArrayList*> installedNativeApps() { return new ArrayList(); }
};
