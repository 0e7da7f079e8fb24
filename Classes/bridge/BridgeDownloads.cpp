// The bridge's share in downloads: the download manager's two lists as entries, what the user does to them,
// and the coming and going of their screen.
#include "Classes/bridge/Bridge.h"
#include "conn/Http.h"
#include "conn/PartialDownload.h"
#include "conn/events/DownloadEvent.h"
#include "event/EventManager.h"
#include "os/utils/Files.h"
#include "os/utils/Paths.h"
#include "platform/device/NSBundle.h"
#include "platform/screens/UINavigationController.h"
#include "view/download/DownLoadManager.h"
#include "view/screens/HandedDocuments.h"
#include "view/screens/ScreenUtils.h"
#include "view/screens/Screens.h"
#include "view/screens/documentController.h"

namespace {

DownLoadManager& downloads() {
    return *DownLoadManager::getInstance();
}

DownloadEntry entryOf(const DownLoadInfo& download) {
    return {.taskId = download.number,
            .uuid = download.id->str(),
            .appId = cText(download.appId),
            .url = download.url->c_str(),
            .fileName = download.name->str(),
            .extension = Utils::getFileExtByString(download.name)->toLowerCase()->str(),
            .currentBytes = download.currentSize,
            .totalBytes = download.totalSize,
            .isPaused = !download.isActive || download.isPausedByUser,
            .isPausedByUser = download.isPausedByUser};
}

DownloadEntries entriesOf(const ArrayList& list) {
    DownloadEntries entries;
    for (int i = 0; i < list.length(); ++i)
        if (list.at<DownLoadInfo*>(i)->visible) entries.push_back(entryOf(*list.at<DownLoadInfo*>(i)));
    return entries;
}

JRef<DownLoadInfo*> withNumber(const ArrayList& list, int number) {
    for (int i = 0; i < list.length(); ++i)
        if (list.at<DownLoadInfo*>(i)->number == number) return list.at<DownLoadInfo*>(i);
    return nullptr;
}

/// Empty for a name that would lead out of the download folder.
std::string pathOf(const DownLoadInfo& file) {
    return Utils::isSingleName(file.name) ? Utils::rootPath() + "/data/download/" + file.name->str() : "";
}

/// At once, so that nothing comes any more for what is asked for next.
void stop(DownLoadInfo& download) {
    download.isPausedByUser = true;
    Http& http = *Http::getInstance();
    // The number of a download that doesn't run may be that of somebody else's request.
    const JRef<HttpReqInfo*> request = std::exchange(download.isActive, false)
                                           ? http.getInfoByRequestID(download.number)
                                           : http.findDownload(download.key, false);
    if (request) http.removeInfoByRequestID(request->requestId, {RequestOutcome::Interrupted});
}

}  // namespace

// ---- The lists

void Bridge::processDownloadingInfoRequest() {
    if (downloadManagementBridgetDelegate)
        downloadManagementBridgetDelegate->processDownloadingInfoResponse(
            entriesOf(downloads().downloading()));
}

void Bridge::processDownloadedInfoRequest() {
    HandedDocuments::keepChanged();
    downloads().loadData();
    DownloadEntries files = entriesOf(downloads().downloaded());
    std::ranges::reverse(files);
    if (downloadManagementBridgetDelegate)
        downloadManagementBridgetDelegate->processDownloadedInfoResponse(files);
}

void Bridge::forEachShowingDownloads(const std::function<void(Bridge&)>& visit) {
    forEach([&](Bridge& bridge) {
        const auto screen = bridge.downloadManagementBridgetDelegate;
        if (screen && screen->isShow()) visit(bridge);
    });
}

void Bridge::processDownloadSetTransactionInfo(const DownLoadInfo& download) {
    forEachShowingDownloads([&](Bridge& bridge) {
        bridge.downloadManagementBridgetDelegate->processDownloadSetTransactionInfo(entryOf(download));
    });
}

void Bridge::downloadComplete() {
    forEachShowingDownloads(
        [](Bridge& bridge) { bridge.downloadManagementBridgetDelegate->downloadComplete(); });
}

void Bridge::downloadInterrupted() {
    forEachShowingDownloads([](Bridge& bridge) { bridge.downloadManagementBridgetDelegate->refreshData(); });
}

// ---- What the user does

/// Its part is remembered since its first bytes, so it can go on from there.
void Bridge::processDownloadPause(const DownloadEntry& entry) {
    if (const JRef<DownLoadInfo*> download = downloads().findDownloading(newString(entry.uuid)))
        stop(*download);
}

void Bridge::processDownloadRestart(const DownloadEntry& entry) {
    const JRef<DownLoadInfo*> download = downloads().findDownloading(newString(entry.uuid));
    if (!download) return;
    download->isPausedByUser = false;
    auto* request =
        new DownloadEvent(DownloadEvent::Purpose::Keep, download->appId, download->url->toString());
    request->formValues = new LinkerHashMap();
    RequestFields::readKeyOfDownload(download->key, *request->formValues);
    EventManager::getInstance()->postEvent(ModuleLogic, request);
}

void Bridge::processDeleteDownloadFile(bool unfinished, const DownloadEntry& entry) {
    // An unfinished one that rests may have the number of a request that runs.
    const JRef<DownLoadInfo*> download = unfinished ? downloads().findDownloading(newString(entry.uuid))
                                                    : withNumber(downloads().downloaded(), entry.taskId);
    if (!download) return;
    if (unfinished) {
        stop(*download);
        downloads().downloading().remove(download);
        downloads().deleteData(download->id);
        // No row names a part of unknown length.
        if (!Http::getInstance()->isWriting(download->path->str()))
            PartialDownload(download->path->str()).remove();
    } else {
        const std::string path = pathOf(*download);
        if (!path.empty()) Utils::deleteFile(path.c_str());
        if (!path.empty() && Utils::isFileExist(newString(path)))
            return showProcessDialog(Dialog::Text, NSLocalizedString("manage.deletefailed"));
        downloads().downloaded().remove(download);
    }
    showProcessDialog(Dialog::Success, NSLocalizedString("manage.deleted"));
}

void Bridge::processDownloadOpenFile(int taskId, const CGRect& from,
                                     const std::shared_ptr<UIViewController>& screen) {
    const JRef<DownLoadInfo*> file = withNumber(downloads().downloaded(), taskId);
    if (!file) return;
    const std::string path = pathOf(*file);
    documentController::openFileOrTell(path, from, screen);
    if (!path.empty() && !Utils::isFileExist(newString(path))) processDownloadedInfoRequest();
}

// ---- The screen

bool Bridge::isDownloadViewShown() {
    bool isShown = false;
    forEachShowingDownloads([&](Bridge&) { isShown = true; });
    return isShown;
}

void Bridge::showDownloadView(bool fromClient) {
    const auto top = getCurrentActiveViewController();
    if (!top || isDownloadViewShown()) return;
    // A new one each time: another app's, or the client's own, may still lie below.
    const std::shared_ptr<UIViewController> screen = Screens::make(ScreenId::Downloads);
    auto* list = dynamic_cast<DownloadScreen*>(screen.get());
    if (!list) return;
    list->setIsShowFromClient(fromClient);
    if (fromClient && top->navigationController())
        top->navigationController()->pushViewController(screen, true);
    else
        Utils::presentViewController(top, screen, true);
}

void Bridge::hideDownloadView() {
    if (!downloadManagementBridgetDelegate) return;
    downloads().continueInBackground();
    showProcessDialog(Dialog::Remove);
    downloadManagementBridgetDelegate->hideDownloadView();
}
