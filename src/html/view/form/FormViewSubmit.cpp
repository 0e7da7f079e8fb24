// How a form is sent: to the server, where an upload that was cut off goes on; to another page of the app; or
// to be answered with a file.
#include "conn/events/DownloadEvent.h"
#include "conn/request/BodyFields.h"
#include "event/Alerts.h"
#include "event/EventManager.h"
#include "event/HttpReqEvent.h"
#include "event/OpenLinkEvent.h"
#include "event/SubmitFormEvent.h"
#include "html/HtmlPage.h"
#include "html/js/engine/ScriptClass.h"
#include "html/js/net/JSFormCallBackValue.h"
#include "html/view/form/FormView.h"
#include "markup/HtmlIds.h"
#include "os/base/Logger.h"
#include "os/global/Global.h"
#include "os/net/UrlUtil.h"
#include "os/utils/Files.h"
#include "os/utils/Paths.h"

namespace {

/// By this text an upload is known again: everything that is sent but the bytes of the files.
JRef<String*> uploadCheckOf(const SubmitFormEvent& event) {
    std::string text;
    for (const auto& map : {event.headers, event.params}) {
        for (int i = 0; i < map->size(); ++i) {
            const std::string key = BodyFields::escapedKey(map->keyAt(i));
            text += key;
            if (map == event.headers || !BodyFields::isFile(key))
                text += ":" + map->valueAt(i)->toString()->str();
        }
    }
    return newString(text);
}

/// As pages name files of the client.
std::string asClientFile(const std::string& path) {
    const std::string root = Utils::rootPath();
    return path.starts_with(root + "/") ? "sys:" + path.substr(root.size()) : path;
}

void tellNoPreview() {
    Utils::showAlertTexts(AlertPlain, "common.tip", "core.nopreview");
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

void FormView::submit() {
    const JRef<FormView*> kept = this;
    const std::string kind = getAttribute(AttrUrltype)->trim()->toLowerCase()->str();
    if (kind != "normal" && isEmpty(getAttribute(AttrAction))) return;
    if (kind == "preview" || kind == "signpreview" || kind.starts_with("signature")) {
        tellNoPreview();
    } else if (kind == "download") {
        download();
    } else if (kind == "openfile") {
        downloadAndOpen();
    } else if (isLocalAction()) {
        submitToLocalPage();
    } else {
        submitToServer();
    }
}

void FormView::previewSubmit(const JRef<String*>& link) {
    if (!isEmpty(link)) tellNoPreview();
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
    event->formView = this;

    event->addAddress();
    hasFiles_ = !attachments_.empty();
    for (int i = 0; i < values->size(); ++i) {
        const std::string name = values->keyAt(i)->toString()->str();
        const JRef<String*> value = values->valueAt(i)->toString();
        if (const auto path = SubmitFormEvent::fileOf(value)) {
            event->addFile(name, *path);
            hasFiles_ = hasFiles_ || !path->empty();
        } else {
            event->addValue(name, value->str());
        }
    }
    for (const Attachment& file : attachments_) event->addFile(file.name, file.path, file.description);
    return event;
}

// ---- To the server

void FormView::submitToServer() {
    std::unique_ptr<SubmitFormEvent> event = getFormSubmitEvent();
    if (!event) return;
    KEST_LOG(LogDebug, "A form is submitted");
    sentLength_ = 0;
    if (hasFiles_) {
        Utils::createFolder((Utils::rootPath() + "/data/formsubmit").c_str());
        uploadCheck_ = uploadCheckOf(*event);
        if (Global::getGlobal()->getIsNeedQureyFormSubmitState()) {
            // An earlier try may have brought a part of it there: the answer submits the form.
            auto* query = new HttpReqEvent(event->appId_, RequestQueryFormSubmitState);
            query->background = query->backgroundSubmit = hidesProgress_;
            query->formView = this;
            EventManager::getInstance()->postEvent(ModuleConnect, query);
            return;
        }
    }
    EventManager::getInstance()->postEvent(ModuleConnect, event.release());
}

void FormView::processSubmitWithSubmitState(long receivedLength) {
    std::unique_ptr<SubmitFormEvent> event = getFormSubmitEvent();
    if (!event) return;
    // What the user has changed since the question makes another upload, of which the server has nothing.
    const JRef<String*> check = uploadCheckOf(*event);
    sentLength_ = check->equals(uploadCheck_) ? receivedLength : 0;
    uploadCheck_ = check;
    EventManager::getInstance()->postEvent(ModuleConnect, event.release());
}

bool FormView::callResultFunction(int status, const JRef<ByteStream*>& answer) {
    HtmlPage* page = getPage();
    const JRef<JScript*> script = page ? page->script : nullptr;
    if (!script) return false;
    const JRef<FormValueInfo*> result = new FormValueInfo();
    result->status = status;
    result->responseBody = answer;
    result->responseText = newString(answer->GetNSString());
    result->page = page;
    const bool isSuccess = status == 200;
    return JSFormCallBackValue::callHandler(*script, ScriptClass::objectOf(this), isSuccess,
                                            getAttribute(isSuccess ? AttrSuccess : AttrFail), result);
}

// ---- To a page of the app

void FormView::submitToLocalPage() {
    const JRef<LinkerHashMap*> values = getPostParams();
    HtmlPage* page = getPage();
    if (!page || !Global::getGlobal()->getCanFormSubmitData()) return;
    auto* event = new OpenLinkEvent();
    JRef<String*> address = getAttribute(AttrAction)->trim();
    Utils::getPageParameter(address, *event->params);
    for (int i = 0; i < values->size(); ++i) {
        const JRef<String*> value = values->valueAt(i)->toString();
        const auto path = SubmitFormEvent::fileOf(value);
        event->params->put(values->keyAt(i)->toString(), path ? newString(asClientFile(*path)) : value);
    }
    std::map<std::string, std::string> files;
    for (const Attachment& file : attachments_) {
        std::string& paths = files[file.name];
        paths += (paths.empty() ? "" : "&") + asClientFile(file.path);
    }
    for (const auto& [name, paths] : files) event->params->put(newString(name), newString(paths));

    event->url = page->getUrlPath(address);
    event->target = targetCode();
    event->appId = page->appId;
    event->senderId = page->uniqueId;
    event->basePath = Utils::getPageLocation(event->url);
    event->pushId = page->carriedNumber;
    event->pushText = page->carriedText;
    aSend(ModuleWindows, event);
}

// ---- To be answered with a file

void FormView::download() {
    const std::unique_ptr<SubmitFormEvent> event = getFormSubmitEvent();
    if (!event) return;
    auto* download = new DownloadEvent(DownloadEvent::Purpose::Keep, event->appId_, event->url);
    download->charset = getPage()->charset;
    download->fileName = getAttribute(AttrFilename);
    event->headers->remove(event->headers->getKeyByValue("url"));
    download->formValues = event->headers;
    aSend(ModuleLogic, download);
}

void FormView::downloadAndOpen() {
    const std::unique_ptr<SubmitFormEvent> event = getFormSubmitEvent();
    if (!event) return;
    auto* request = new HttpReqEvent(event->appId_, RequestDownload);
    request->params = event->headers;
    const int slash = event->url->lastIndexOf('/');
    const JRef<String*> name = slash < 0 ? getAttribute(AttrFilename) : event->url->substring(slash + 1);
    if (!isEmpty(name)) request->params->put("filename", cText(name));
    request->openAfterDownload = true;
    request->background = hidesProgress_;
    aSend(ModuleConnect, request);
}
