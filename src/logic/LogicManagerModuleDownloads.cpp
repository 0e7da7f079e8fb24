// Commands that download files, packages of the client and previews, and the one that clears the caches.
#include "conn/Http.h"
#include "conn/events/ConnentURLEvent.h"
#include "conn/events/DownloadEvent.h"
#include "event/Alerts.h"
#include "event/EventManager.h"
#include "html/view/core/ViewTree.h"
#include "logic/LogicManagerModule.h"
#include "logic/SrvManager.h"
#include "markup/HtmlIds.h"
#include "os/base/DateTime.h"
#include "os/base/Logger.h"
#include "os/global/ResMng.h"
#include "os/image/ImageManager.h"
#include "os/net/UrlUtil.h"
#include "os/utils/ContentTypes.h"
#include "os/utils/Files.h"
#include "os/utils/Paths.h"
#include "platform/device/NSString.h"
#include "platform/loop/RunLoop.h"
#include "view/download/DownLoadManager.h"
#include "view/progress/ProgressManager.h"
#include "view/screens/ScreenUtils.h"
#include "view/screens/documentController.h"
#include "view/window/WinManagerModule.h"

namespace {

constexpr char Separator[] = ".*";
/// Somewhere in a command: a file that is there is fetched again without a question.
constexpr char AgreedMark[] = "&VANTROFILEDOWNLOAD";
constexpr double VersionQueryDelay = 1.0;  // seconds

/// Takes the text up to the next separator off the front; the last field is all that is left.
JRef<String*> takeField(JRef<String*>& rest) {
    const int end = rest->indexOf(Separator);
    const JRef<String*> field = end < 0 ? newString("") : rest->substring(0, end);
    if (end >= 0) rest = rest->substring(end + int(strlen(Separator)));
    return field;
}

/// What stands behind the command's word and its dot.
JRef<String*> fieldsOf(const JRef<String*>& command) {
    return command->substring(command->indexOf('.') + 1);
}

std::string without(std::string text, std::string_view part) {
    for (size_t at; (at = text.find(part)) != std::string::npos;) text.erase(at, part.size());
    return text;
}

/// What a file is called whose server gives it no name.
std::string nameInAddress(const std::string& address) {
    std::string name = address.substr(address.substr(0, address.find('?')).rfind('/') + 1);
    const size_t query = name.find('?');
    // That of "export.do?name=a.pdf" alone tells what kind of file it is.
    if (query != name.npos && Utils::getFileKindOfAddress(name.substr(query + 1)).empty()) name.erase(query);
    return NSString::removePercentEscapes(name).value_or(name);
}

/// The values of the page's form. What the client itself puts into a request can't come from there.
JRef<LinkerHashMap*> copyOf(const JRef<LinkerHashMap*>& parameters) {
    const JRef<LinkerHashMap*> copy = new LinkerHashMap();
    for (int i = 0; parameters && i < parameters->size(); ++i) {
        const ByteStream& name = *parameters->keyAt(i);
        if (name == "url" || name == "charset" || name == "filename" || name == "range" ||
            name == "tempfilepath")
            continue;
        copy->put(parameters->keyAt(i), parameters->valueAt(i));
    }
    return copy;
}

/// The download that the text of a "script:download..." link asks for.
std::unique_ptr<DownloadEvent> downloadOf(const JRef<String*>& command, DownloadEvent::Purpose purpose) {
    JRef<String*> rest = fieldsOf(newString(without(command->str(), AgreedMark)));
    auto download = std::make_unique<DownloadEvent>(purpose, takeField(rest), nullptr);
    download->charset = takeField(rest);
    download->fileName = takeField(rest);
    download->url = rest;
    download->mayReplace = command->indexOf(AgreedMark) >= 0;
    return download;
}

}  // namespace

void LogicManagerModule::processDownloadEvent(const DownloadEvent& download) {
    if (download.purpose == DownloadEvent::Purpose::Script) return requestForScript(download);
    const bool isThere = Utils::isSingleName(download.fileName) &&
                         Utils::isFileExist(newString("/data/download/" + download.fileName->str()));
    if (download.purpose == DownloadEvent::Purpose::Keep && isThere && !download.mayReplace) {
        const std::string question =
            download.fileName->str() + ResMng::getResVal("common.downloadfileareadyexist")->str();
        return Utils::ask(newString(question), [fields = DownloadFields(download)] {
            instance()->processDownloadRequest(fields);
        });
    }
    processDownloadRequest(download);
}

void LogicManagerModule::processDownloadRequest(const DownloadFields& download) {
    const bool openAfterwards = download.purpose == DownloadEvent::Purpose::Open;
    const bool background = download.background;
    JRef<String*> fileName = newString(cText(download.fileName));

    auto event = std::make_unique<HttpReqEvent>(download.appId, RequestDownload);
    event->openAfterDownload = openAfterwards;
    event->pageUrl = download.pageId;
    event->params = copyOf(download.formValues);
    event->params->put("url", UrlUtil::plainAddress(cText(download.url)).c_str());

    DownLoadManager& downloads = *DownLoadManager::getInstance();
    const JRef<String*> key = event->keyOfDownload();
    const JRef<String*> id =
        DownLoadManager::getUUidString(key, openAfterwards ? DownloadType::FileToOpen : DownloadType::File);
    JRef<DownLoadDataInfo*> part = downloads.getCacheFile(id, true);
    if (part && part->downloadedSize == part->totalSize) {
        if (!openAfterwards) {
            // The client was killed between the last byte and the move to the download folder: there is no
            // rest to ask for, so it begins anew.
            downloads.deleteData(id);
        } else if (part->updateTime->equals(DateTime().toDateString())) {
            return documentController::openFileOrTell(
                part->path->str(), Utils::rectOfFocusedView(),
                WinManagerModule::instance()->getTopViewControllerWithinAllChildsIncludeSelf(),
                cText(isEmpty(part->fileName) ? fileName : part->fileName));
        }
        part = nullptr;  // another day may have brought another document
    }

    const JRef<DownLoadInfo*> task = downloads.findDownloading(id);
    // Asked for again before the server has answered.
    const JRef<HttpReqInfo*> asked = Http::getInstance()->findDownload(key, openAfterwards);
    if (asked && !(task && task->number == asked->requestId)) {
        asked->background = background;
        asked->pageUrl = download.pageId;
        // The user may have put its box away.
        if (!background)
            asked->postProgressMsgToNcView(new HttpResponseProgressInfo(ProgressDownloadStarted));
        return;
    }
    if (task) {
        fileName = task->name;
        // While it rests, its number may be that of somebody else's request.
        const JRef<HttpReqInfo*> running =
            task->isActive ? Http::getInstance()->getInfoByRequestID(task->number) : nullptr;
        if (running) {
            running->background = background;
            return;
        }
    }
    event->params->put("charset", cText(download.charset));
    event->background = event->backgroundDownload = background;
    if (!isEmpty(fileName)) event->params->put("filename", fileName->c_str());
    if (part) {
        event->params->put("range", ("bytes=" + std::to_string(part->downloadedSize) + "-").c_str());
        event->params->put("tempfilepath", part->path->c_str());
    }
    aSend(ModuleConnect, event.release());
}

void LogicManagerModule::requestForScript(const DownloadEvent& download) {
    auto* event = new HttpReqEvent(download.appId, RequestDownload);
    event->keepCaller(download.callbackRecord);
    event->pageUrl = download.pageId;
    event->params->put("url", download.url->c_str());
    event->params->put("charset", cText(download.charset));
    // One without an ending gets that of the answer's type.
    const std::string name = nameInAddress(download.url->str());
    if (name.find('.') != name.npos) event->params->put("filename", name.c_str());
    event->background = event->backgroundSubmit = download.background;
    event->isUnasked = download.isUnasked;
    event->quietProgress = true;
    aSend(ModuleConnect, event);
}

void LogicManagerModule::doDownLoadFile(const JRef<String*>& command, const JRef<LinkerHashMap*>& parameters,
                                        bool background) {
    const auto download = downloadOf(command, DownloadEvent::Purpose::Keep);
    download->formValues = parameters;
    download->background = background;
    processDownloadEvent(*download);
}

void LogicManagerModule::doDownloadOpenFile(const JRef<String*>& command) {
    processDownloadEvent(*downloadOf(command, DownloadEvent::Purpose::Open));
}

void LogicManagerModule::doDownLoadFileScript(const JRef<String*>& command, const JRef<String*>& appId,
                                              const JRef<Object*>& callbackRecord) {
    JRef<String*> rest = fieldsOf(command);
    takeField(rest);  // where the script wants the file: its callback record knows
    DownloadEvent download(DownloadEvent::Purpose::Script, appId, takeField(rest));
    download.charset = takeField(rest);
    download.background = rest->equals("0");
    download.callbackRecord = callbackRecord;
    processDownloadEvent(download);
}

void LogicManagerModule::doPreviewFile(const JRef<String*>& command) {
    JRef<String*> url = fieldsOf(command);
    const JRef<String*> appId = takeField(url);
    const JRef<String*> fileName = takeField(url);
    auto* event = new ConnentURLEvent(appId, RequestPreview);
    event->target = LinkTargetBlank;
    event->params->put("appid", appId->c_str());
    event->params->put("url", url->c_str());
    event->params->put("filename", fileName->c_str());
    event->sourceModule = ModuleWindows;
    EventManager::getInstance()->postEvent(ModuleConnect, event);
}

// ---- The client itself

void LogicManagerModule::doGetClientVersion(bool background, bool versionInfoOnly) {
    if (!background) RunLoop::main().cancel(usersVersionQuery_);  // a second tap asks no second time
    const RunLoop::CallId query = RunLoop::main().callAfter(
        VersionQueryDelay, this,
        [background, versionInfoOnly] { resetnetworkCallBackTimeProc(background, versionInfoOnly); });
    if (!background) usersVersionQuery_ = query;
}

void LogicManagerModule::resetnetworkCallBackTimeProc(bool background, bool versionInfoOnly) {
    LogicManagerModule* logic = instance();
    if (!logic) return;
    auto* event = new HttpReqEvent(newString(HomeAppId), RequestQueryLatestClient);
    event->background = background;
    event->backgroundDownload = versionInfoOnly;
    logic->aSend(ModuleConnect, event);
}

void LogicManagerModule::doDownloadClientPackge(const JRef<String*>& url) {
    auto* event = new HttpReqEvent(newString(HomeAppId), RequestClientPackage);
    event->body = url->toByteStream();
    event->showProgress = false;
    aSend(ModuleConnect, event);
}

// ---- Caches

/// What the controls of all open pages hold, and what open apps have captured: among it the photos and
/// recordings that they are about to send.
static std::vector<std::string> valuesOfOpenForms() {
    std::vector<std::string> values;
    WinManagerModule* windows = WinManagerModule::instance();
    for (int i = 0; windows && i < windows->getWindows().length(); ++i) {
        const Window& window = *windows->windowAt(i);
        values.insert(values.end(), window.capturedFiles.begin(), window.capturedFiles.end());
        for (int page = 0; page < window.pages->length(); ++page)
            for (const std::string& value : window.pageAt(page)->heldFiles()) values.push_back(value);
    }
    return values;
}

void LogicManagerModule::doClearAllCache() {
    CacheManager::getInstance()->cleanData(valuesOfOpenForms());
    DownLoadManager::getInstance()->clearAllUnfinishedTask();
    ImageManager::getInstance()->deleteDataByCount(0);
    ProgressManager::getInstance()->showCleanCacheDialog();
}
