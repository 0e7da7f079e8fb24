// How a form is sent: to the server, to another page of the app, or to be answered with a file.
#include <fstream>

#include "conn/PreviewDataInfo.h"
#include "conn/events/DownloadEvent.h"
#include "conn/request/BodyFields.h"
#include "event/Alerts.h"
#include "event/EventManager.h"
#include "event/HttpReqEvent.h"
#include "event/OpenLinkEvent.h"
#include "event/SentBefore.h"
#include "event/SubmitFormEvent.h"
#include "event/UnderWay.h"
#include "html/HtmlPage.h"
#include "html/PageLinks.h"
#include "html/js/engine/JScript.h"
#include "html/js/window/JSWindowValue.h"
#include "html/preview/PreviewManager.h"
#include "html/view/form/FormAnswer.h"
#include "html/view/form/FormValues.h"
#include "html/view/form/FormView.h"
#include "markup/HtmlIds.h"
#include "os/base/Logger.h"
#include "os/global/Global.h"
#include "os/global/ResMng.h"
#include "os/net/UrlUtil.h"
#include "os/utils/Files.h"
#include "os/utils/Paths.h"
#include "os/xml/MarkupFault.h"
#include "platform/device/NSFileManager.h"

namespace {

/// What a page has sent.
struct SentForms {
    SentBefore::ByAddress to;
};

/// None for a second tap.
std::shared_ptr<UnderWay> beginSending(HtmlPage& page, const SubmitFormEvent& form) {
    // The same form once more, from the same page, holds the same in all of this.
    const std::string what = form.pageId->str() + '\0' + form.contents();
    const bool isByTimer = page.script && page.script->start() == JScript::Start::Again;
    const auto repetition =
        SentBefore::add(page.state<SentForms>().to, cText(form.url), what, JScript::runNumber(), isByTimer);
    const bool isSecondTap = repetition == SentBefore::SecondTap ||
                             (repetition == SentBefore::PerhapsSecondTap && UnderWay::contains(what));
    return isSecondTap ? nullptr : std::make_shared<UnderWay>(what);
}

/// As pages name files of the client.
std::string asClientFile(const std::string& path) {
    const std::string root = Utils::rootPath();
    return path.starts_with(root + "/") ? "sys:" + path.substr(root.size()) : path;
}

/// Tells the user when one of the files can't be sent.
bool areFilesReadable(const SubmitFormEvent& event) {
    for (int i = 0; i < event.params->size(); ++i) {
        const JRef<String*> path = event.params->valueAt(i)->toString();
        const std::string key = BodyFields::escapedKey(event.params->keyAt(i));
        if (isEmpty(path) || !BodyFields::isFile(key)) continue;
        const std::string file = Utils::allowedPath(path->str());
        // No byte is sent of a file whose size couldn't be told.
        const bool hasSize = !key.ends_with("=0") || NSFileManager::fileSize(file) == 0;
        if (hasSize && !NSFileManager::isFolder(file) && std::ifstream(file)) continue;
        const std::string message = ResMng::getResVal(std::string("form.unreadablefile"));
        Utils::showAlert(AlertError, ResMng::getResVal("common.tip"),
                         newString(message + Utils::getFileShortName(path)->str()));
        return false;
    }
    return true;
}

/// Every preview and signature that a form asks for ends here.
void requestPreview(const JRef<PreviewDataInfo*>& request) {
    if (request) PreviewManager::getInstance()->processPreviewRequest(request);
}

}  // namespace

JRef<String*> FormView::charset() const {
    const JRef<String*> own = getAttribute(AttrAcceptCharset);
    const HtmlPage* page = getPage();
    return isEmpty(own) && page && page->charset ? page->charset : own;
}

/// The address in full.
JRef<String*> FormView::resolvedAction() const {
    HtmlPage* page = getPage();
    const JRef<String*> action = getAttribute(AttrAction)->trim();
    return page && !isEmpty(action) ? page->getUrlPath(action) : action;
}

bool FormView::isLocalAction() const {
    JRef<String*> unused;
    const JRef<String*> action = getAttribute(AttrAction)->trim();
    // Of a page that lies on the device also a relative action means a page beside it.
    return UrlUtil::parseUrl(action, unused) == LinkResource ||
           resolvedAction()->startsWith((Utils::rootPath() + "/").c_str());
}

bool FormView::joinsTicks() const {
    JRef<String*> unused;
    return isReadByScript_ ? UrlUtil::parseUrl(getAttribute(AttrAction)->trim(), unused) == LinkResource
                           : isLocalAction();
}

void FormView::submit() {
    const JRef<FormView*> kept = this;
    const std::string kind = getAttribute(AttrUrltype)->trim()->toLowerCase()->str();
    if (kind != "normal" && isEmpty(getAttribute(AttrAction))) return;
    if (kind == "preview") {
        requestPreview(previewRequest(resolvedAction()));
    } else if (kind == "signpreview" || kind.starts_with("signature")) {
        submitForSignature(getAttribute(AttrUrltype)->trim());
    } else if (kind == "download") {
        download();
    } else if (kind == "openfile") {
        downloadAndOpen();
    } else if (isLocalAction()) {
        processSubmitToLocalPage();
    } else {
        submitToServer();
    }
}

std::unique_ptr<SubmitFormEvent> FormView::getFormSubmitEvent() {
    const JRef<LinkerHashMap*> values = getPostParams();
    HtmlPage* page = getPage();
    if (!page || !Global::getGlobal()->getCanFormSubmitData()) return nullptr;
    auto event = std::make_unique<SubmitFormEvent>();
    event->url = resolvedAction();
    event->enctype = getAttribute(AttrEnctype);
    event->charset = charset();
    event->method = getAttribute(AttrMethod);
    event->appId_ = page->appId;
    event->pageId = page->uniqueId;
    event->target = targetCode();
    event->pushId = page->carriedNumber;
    event->pushText = page->carriedText;
    event->hideProgress = hidesProgress_;

    event->addAddress();
    for (int i = 0; i < values->size(); ++i) {
        const std::string name = values->keyAt(i)->toString()->str();
        const JRef<String*> value = values->valueAt(i)->toString();
        if (const auto path = FormValues::fileAt(*values, i))
            event->addFile(name, *path);
        else
            event->addValue(name, value->str());
    }
    for (const Attachment& file : attachments_) event->addFile(file.name, file.path, file.description);
    return areFilesReadable(*event) ? std::move(event) : nullptr;
}

// ---- To the server

void FormView::submitToServer() {
    std::unique_ptr<SubmitFormEvent> event = getFormSubmitEvent();
    if (!event) return;
    event->underWay = beginSending(*getPage(), *event);
    if (!event->underWay) return;
    event->isUnasked = event->hideProgress && JSWindowValue::isRepeating(*getPage());
    event->takeFiles();
    KEST_LOG(LogDebug, "A form is submitted");
    event->caller = new FormAnswer(*this);
    EventManager::getInstance()->postEvent(ModuleConnect, event.release());
}

// ---- To be answered with a preview

JRef<PreviewDataInfo*> FormView::previewRequest(const JRef<String*>& link) {
    const std::shared_ptr<SubmitFormEvent> event = getFormSubmitEvent();
    if (!event) return nullptr;
    event->takeFiles();
    event->headers->remove(event->headers->getKeyByValue("url"));
    const JRef<PreviewDataInfo*> request = new PreviewDataInfo(link, newString("1"));
    request->appId = event->appId_;
    request->pageUrl = event->pageId;
    request->targetFlag = event->target;
    request->formEvent = event;
    request->hidesProgress = hidesProgress_;
    return request;
}

void FormView::previewSubmit(const JRef<String*>& link) {
    const JRef<FormView*> kept = this;
    const JRef<PreviewDataInfo*> request = isEmpty(link) ? nullptr : previewRequest(link);
    if (!request) return;
    request->extra = dynamic_cast<HashMap*>(getPage()->params->get(newString("previewparam")).get());
    requestPreview(request);
}

/// "signpreview", or "signature" and perhaps a style in brackets.
void FormView::submitForSignature(const JRef<String*>& kind) {
    const bool isReadonly = kind->equalsIgnoreCase("signpreview");
    const std::string signStyle = isReadonly ? "" : kind->str().substr(std::string_view("signature").size());
    const JRef<PreviewDataInfo*> request = previewRequest(newString(signStyle + resolvedAction()->str()));
    if (!request) return;
    request->isSignature = true;
    request->isReadonly = isReadonly;
    if (!isEmpty(request->previewParam)) {
        request->extra = new HashMap();
        request->extra->put(newString("previewstyle"), request->previewParam);
    }
    requestPreview(request);
}

// ---- To a page of the app

void FormView::processSubmitToLocalPage() {
    const JRef<LinkerHashMap*> values = getPostParams();
    HtmlPage* page = getPage();
    if (!page || !Global::getGlobal()->getCanFormSubmitData()) return;
    auto event = std::make_unique<OpenLinkEvent>();
    event->url = resolvedAction();  // while it has its query: "?step=2" is this page
    Utils::getPageParameter(event->url, *event->params);
    if (!Utils::isFileExist(event->url)) {  // what is typed stays
        Utils::logUnreadableFile(page->pageUrl, event->url);
        Utils::showAlertTexts(AlertError, "common.tip", "http.readurlfail");
        return;
    }
    for (int i = 0; i < values->size(); ++i) {
        const JRef<String*> value = values->valueAt(i)->toString();
        const auto path = FormValues::fileAt(*values, i);
        event->params->put(values->keyAt(i)->toString(), path ? newString(asClientFile(*path)) : value);
    }
    std::map<std::string, std::string> files;
    for (const Attachment& file : attachments_) {
        std::string& paths = files[file.name];
        paths += (paths.empty() ? "" : "&") + asClientFile(file.path);
    }
    for (const auto& [name, paths] : files) event->params->put(newString(name), newString(paths));

    event->target = Utils::targetInTime(*page, targetCode());
    event->appId = page->appId;
    event->senderId = page->uniqueId;
    event->basePath = Utils::getPageLocation(event->url);
    event->pushId = page->carriedNumber;
    event->pushText = page->carriedText;
    aSend(ModuleWindows, event.release());
}

// ---- To be answered with a file

void FormView::download() {
    const std::unique_ptr<SubmitFormEvent> event = getFormSubmitEvent();
    if (!event) return;
    auto* download = new DownloadEvent(DownloadEvent::Purpose::Keep, event->appId_, event->url);
    download->charset = event->charset;
    const JRef<String*> shortName = Utils::getFileShortName(getAttribute(AttrFilename));
    if (Utils::isSingleName(shortName)) download->fileName = shortName;
    event->headers->remove(event->headers->getKeyByValue("url"));
    download->formValues = event->headers;
    download->pageId = event->pageId;
    aSend(ModuleLogic, download);
}

void FormView::downloadAndOpen() {
    const std::unique_ptr<SubmitFormEvent> event = getFormSubmitEvent();
    if (!event) return;
    const std::shared_ptr<UnderWay> underWay = beginSending(*getPage(), *event);
    if (!underWay) return;
    auto* request = new HttpReqEvent(event->appId_, RequestDownload);
    request->underWay = underWay;
    request->pageUrl = event->pageId;
    request->params = event->headers;
    // As the page wrote it: the full address always has a slash, and "filename" would never count.
    const JRef<String*> action = getAttribute(AttrAction)->trim();
    const JRef<String*> name =
        Utils::getFileShortName(action->indexOf('/') < 0 ? getAttribute(AttrFilename) : action);
    if (Utils::isSingleName(name)) request->params->put("filename", cText(name));
    request->openAfterDownload = true;
    request->background = hidesProgress_;
    aSend(ModuleConnect, request);
}
