#include "html/preview/PreviewManager.h"

#include "conn/events/ConnentURLEvent.h"
#include "event/EventManager.h"
#include "html/HtmlPage.h"
#include "html/preview/PreviewCtrlInfo.h"
#include "html/view/core/View.h"
#include "os/base/Texts.h"
#include "os/global/Origin.h"
#include "os/net/UrlUtil.h"
#include "os/utils/Encodings.h"
#include "platform/device/NSBundle.h"
#include "platform/device/NSFileManager.h"
#include "platform/device/NSString.h"
#include "platform/dialogs/Toast.h"
#include "view/screens/ScreenUtils.h"

namespace {

JRef<PreviewManager*> instance;

bool isBlank(const JRef<String*>& text) {
    return !text || isEmpty(text->trim());
}

void makeKey(PreviewDataInfo& page) {
    if (page.origin.empty()) page.origin = Origin::ofApp(page.appId);
    page.url = newString(UrlUtil::plainAddress(cText(page.url)));
    page.urlMd5 = Utils::md5(page.url)->toString();
    page.cacheKey = PreviewManager::getUUid(newString(page.url->str() + page.formContents()),
                                            isBlank(page.previewPath) ? page.pageNum : page.previewPath);
}

/// Of an archive, whose address goes with it.
bool isEntry(const PreviewDataInfo& page) {
    return page.extra && page.extra->get("srcfileurl");
}

/// The list of an archive is its own parent, so that it is found together with its entries.
void nameArchive(PreviewDataInfo& list) {
    if (!list.previewType->equals(PreviewType::Archive) || isEntry(list)) return;
    list.extra = list.extra ? list.extra->clone() : new HashMap();
    list.extra->put(newString("srcfileurl"), list.url);
    list.extra->put(newString("srcfilemd5"), list.urlMd5);
    list.extra->put(newString("parenturl"), list.url);
}

void takeForm(PreviewDataInfo& request) {
    const View* view = request.callerView.get();
    const HtmlPage* page = view ? view->getPage() : nullptr;
    const JRef<Object*> kept = page ? page->params->get(newString(PreviewedForm::Parameter)) : nullptr;
    if (const auto* asked = dynamic_cast<const PreviewedForm*>(kept.get())) request.formEvent = asked->form;
}

void send(PreviewDataInfo& request) {
    auto* event = new ConnentURLEvent(request.appId, request.isSignature ? RequestSignature : RequestPreview);
    event->target = request.targetFlag;
    event->fromView = request.targetFlag != 0;
    event->pageUrl = request.pageUrl;
    event->callerView = request.callerView;
    event->formEvent = request.formEvent;
    event->extra = request.extra;
    event->background = request.isReadahead || request.hidesProgress;
    request.dataType = newString("1");

    LinkerHashMap& params = *event->params;
    params.put("appid", cText(request.appId));
    params.put("url", cText(request.url));
    params.put("charset", cText(request.charset));
    params.put("pagenum", cText(request.pageNum));
    if (!isEmpty(request.fileName)) params.put("filename", request.fileName->c_str());
    if (!isEmpty(request.previewType)) params.put("type", request.previewType->c_str());
    if (!isBlank(request.previewPath)) params.put("path", request.previewPath->c_str());
    params.put("datatype", "1");
    if (request.isReadahead) params.put("isReadahead", 1);
    if (request.isReadonly) params.put("isReadonly", 1);
    EventManager::getInstance()->postEvent(ModuleConnect, event);
}

}  // namespace

PreviewManager* PreviewManager::getInstance() {
    if (!instance) instance = new PreviewManager();
    return instance.get();
}

void PreviewManager::releaseInstance() {
    instance = nullptr;
}

PreviewManager::PreviewManager() {
    createCacheDirectory();
}

void PreviewManager::createCacheDirectory() {
    for (const std::string& folder :
         {getTextCacheDirPath(), getImgCacheDirPath(), getZipCacheDirPath(), getExcelCacheDirPath()})
        NSFileManager::createFolder(folder);
}

JRef<ByteStream*> PreviewManager::getUUid(const JRef<String*>& url, const JRef<String*>& pathOrNumber) {
    return Utils::md5(newString(std::string(cText(url)) + cText(pathOrNumber)));
}

// ---- Asking

JRef<PreviewDataInfo*> PreviewManager::requestFor(const HtmlPage& page, const JRef<String*>& link,
                                                  char target) {
    const JRef<PreviewDataInfo*> request = new PreviewDataInfo(link, newString("1"));
    request->appId = page.appId;
    request->pageUrl = page.uniqueId;
    request->targetFlag = target;
    if (!isEmpty(page.charset)) request->charset = page.charset;
    // A copy: the style of this link is not that of the page's others.
    if (auto* handedOn = dynamic_cast<HashMap*>(page.params->get("previewparam").get()))
        request->extra = handedOn->clone();
    if (!isEmpty(request->previewParam)) {
        if (!request->extra) request->extra = new HashMap();
        request->extra->put(newString("previewstyle"), request->previewParam);
    }
    return request;
}

void PreviewManager::processPreviewRequest(const JRef<PreviewDataInfo*>& request) {
    if (!request->formEvent) takeForm(*request);
    makeKey(*request);
    JRef<PreviewDataInfo*> cached = getPreviewCacheDataInfo(*request);
    if (cached && cached->previewType->equals(PreviewType::Archive) && !isEntry(*request))
        cached = nullptr;  // it may have changed
    // Entries are known by their path alone, and another archive may have one of that name.
    const std::string parent = request->extra ? textOf(request->extra->get("parenturl").get()) : "";
    if (cached && !parent.empty() && !cached->parentUrl->equals(parent.c_str()))
        deletePreview(*std::exchange(cached, nullptr));

    if (cached && !request->isSignature && isOfToday(*cached)) return show(cached, *request);
    send(*request);
    if (!request->showLoading) return;
    announcedPage_ = request->pageNum;
    Utils::postMessageToStatus(
        NSString::format(NSLocalizedString("common.nowloadingpagenum"), {request->pageNum->str()}), true);
}

void PreviewManager::show(const JRef<PreviewDataInfo*>& cached, const PreviewDataInfo& request) {
    if (request.isReadahead) return;
    cached->appId = request.appId;
    cached->pageUrl = request.pageUrl;
    cached->callerView = request.callerView;
    cached->targetFlag = request.targetFlag;
    cached->charset = request.charset;
    cached->previewParam = request.previewParam;
    cached->extra = request.extra;
    cached->formEvent = request.formEvent;
    nameArchive(*cached);
    PreviewCtrlInfo::getInstance()->drawPreviewWindow(cached);
}

bool PreviewManager::showKept(const JRef<PreviewDataInfo*>& request) {
    makeKey(*request);
    const JRef<PreviewDataInfo*> kept = getPreviewCacheDataInfo(*request);
    if (!kept) return false;
    kept->isOutdated = true;
    show(kept, *request);
    return true;
}

/// With all entries that were fetched.
void PreviewManager::forgetArchive(const PreviewDataInfo& list) {
    deletePreview(list);
    const JRef<ArrayList*> rows = getAllTableData(CacheTablePreview);
    for (int i = 0; i < rows->length(); ++i) {
        const PreviewDataInfo& row = *rows->at<PreviewDataInfo*>(i);
        if (!isEmpty(row.parentUrl) && row.parentUrl->equalsIgnoreCase(list.parentUrl)) deletePreview(row);
    }
}

// ---- Answers

/// An archive and a document take each other's place at an address. Documents stay side by side: a sheet is
/// kept in two forms.
void PreviewManager::forgetOtherKind(const PreviewDataInfo& answer) {
    const auto isArchive = [](const PreviewDataInfo& page) {
        return page.previewType->equals(PreviewType::Archive);
    };
    const JRef<ArrayList*> kept = getKeptPreviews(answer, nullptr);
    for (int i = 0; i < kept->length(); ++i) {
        const PreviewDataInfo& row = *kept->at<PreviewDataInfo*>(i);
        if (isArchive(answer) || isArchive(row)) forgetArchive(row);
    }
}

void PreviewManager::forgetAnnouncedPage(const JRef<String*>& pageNum) {
    if (!announcedPage_ || !announcedPage_->equals(pageNum)) return;
    announcedPage_ = nullptr;
    StatusBarNotice::hide();
}

bool PreviewManager::processPreviewResponse(const JRef<PreviewDataInfo*>& answer) {
    forgetAnnouncedPage(answer->pageNum);
    makeKey(*answer);
    if (const JRef<Object*> style = answer->extra ? answer->extra->get("previewstyle") : nullptr)
        answer->previewParam = jrefCast<String*>(style);
    if (!isEntry(*answer)) forgetOtherKind(*answer);
    nameArchive(*answer);
    if (!processPreviewCache(*answer)) return false;
    if (!answer->isReadahead) PreviewCtrlInfo::getInstance()->drawPreviewWindow(answer);
    return true;
}
