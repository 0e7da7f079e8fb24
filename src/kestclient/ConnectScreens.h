// Carries what the connection layer reports to the pages, boxes and managers of the running client.
#pragma once

#include "conn/ConnectDelegate.h"

class ConnectScreens : public ConnectDelegate {
  public:
    /// From now on the connection layer asks this one.
    static void install();

    bool isLoginPage(HtmlPage* page) override;
    bool asksFromBelow(const RequestFields& request) override;
    void userHasRegistered(HtmlPage* page, bool byForm) override;
    void deviceHandedOn(HtmlPage* page) override;
    void stopPages() override;
    void pagecallback(HtmlPage* group, int child, const JRef<String*>& markup) override;
    bool hasOpenWindows() override;
    JRef<String*> pageShownAt(const JRef<String*>& appId, const JRef<String*>& link) override;
    void keepTexts(const JRef<String*>& appId, const JRef<HashMap*>& openedWith) override;
    bool isPageOpen(const JRef<String*>& pageId) override;
    void tellWhereAsked(const JRef<HttpReqInfo*>& request, const std::function<void()>& tell) override;
    WeakRef<HtmlPage> activePage() override;
    JRef<Object*> seenNow(const HttpReqInfo* request) override;
    JRef<String*> appOfAsker(const HttpReqInfo& request) override;

    void processAjaxResponse(HttpRspEvent& event) override;
    bool processAjaxRsp(HttpRspEvent& event) override;
    void processDirectHttpResponse(HttpRspEvent& event) override;
    void processAjaxInterrupt(int sessionId) override;

    void processSrvMngListRsp(const JRef<ByteStream*>& list, const WeakRef<Object>& caller) override;
    void processSrvMngListFailure(const WeakRef<Object>& caller, const JRef<String*>& reason) override;
    AppDataInfo* serverApp(const JRef<String*>& appId) override;
    bool removeApp(const JRef<String*>& appId) override;
    void appInstalled(const JRef<String*>& appId) override;

    void showProgressDialog(const JRef<HttpResponseProgressInfo*>& progress,
                            const JRef<HttpReqInfo*>& request) override;
    void showNetConnectPage(const JRef<HttpResponseProgressInfo*>& progress) override;
    void openFileByOtherApp(const JRef<String*>& path, const JRef<String*>& name) override;
    void showUnlocked(std::function<void()> show) override;
    void popTopScreen() override;
    bool tryloadDirectLoadApp() override;
    void processUpgradeResponse(const JRef<String*>& newest, const JRef<String*>& running) override;

    JRef<String*> getUUidString(const JRef<String*>& key, const char* type) override;
    std::optional<PartialFile> getCacheFile(const JRef<String*>& id) override;
    void processDownloadCache(const JRef<HttpReqInfo*>& request) override;
    void deleteRecord(const JRef<String*>& id) override;
    void setTransactionInfo(const JRef<HttpReqInfo*>& request,
                            const JRef<HttpResponseProgressInfo*>& progress,
                            const JRef<String*>& url) override;
    void downloadComplete(const JRef<String*>& id, const std::string& file) override;
    bool isDownloadScreenShowing() override;
    void showDownloads() override;
    void reloadDownloadScreen() override;
    void checkIsDownloadingAndShow(const HttpReqInfo& asked, const JRef<String*>& id) override;
    void showOpenFileDownLoading(const JRef<HttpReqInfo*>& request,
                                 const JRef<HttpResponseProgressInfo*>& progress, long total) override;

    bool processPreviewResponse(const JRef<PreviewDataInfo*>& preview) override;
    void processPreviewFailure(const JRef<String*>& pageNum) override;
    bool showKeptPreview(const JRef<PreviewDataInfo*>& page) override;
    void setNSImageBody(View* view, const NSData& picture) override;
    void setOriginAppid(const JRef<String*>& appId) override;
    std::string getDownAddrWithInfoAddr(const std::string& address) override;
    JRef<ArrayList*> installedNativeApps() override;
    JRef<String*> startUsageAgent(const UsageStart& start) override;
    void createSysDataBase(const JRef<String*>& appId) override;
    void completeImageFetch(const JRef<String*>& key, const NSData& picture) override;
};
