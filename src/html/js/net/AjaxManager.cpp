#include "html/js/net/AjaxManager.h"

#include <map>
#include <optional>

#include "conn/DirectFormSubmitInfo.h"
#include "conn/DirectHttp.h"
#include "conn/Faults.h"
#include "conn/RequestOwners.h"
#include "conn/request/MultipartBody.h"
#include "event/Alerts.h"
#include "event/EventManager.h"
#include "html/HtmlPage.h"
#include "html/js/net/JSAjaxValue.h"
#include "html/js/net/WebRequestHolder.h"
#include "html/js/window/JSWindowValue.h"
#include "html/view/core/View.h"
#include "os/base/Logger.h"
#include "os/global/Global.h"
#include "os/net/Network.h"
#include "os/utils/Encodings.h"
#include "view/progress/ProgressManager.h"
#include "view/screens/HandedDocuments.h"
#include "view/screens/ScreenUtils.h"
#include "view/window/WinManagerModule.h"

class AjaxSession : public Object {
  public:
    int sessionId = 0;
    JRef<WebRequestHolder*> requestHolder;  // an XMLHttpRequest
    JRef<AjaxValueInfo*> valueInfo;         // any other kind

    bool isPageClosed() const {
        return valueInfo ? !valueInfo->page : requestHolder && !requestHolder->getWindow();
    }
};

namespace {

AjaxManager* instance = nullptr;

constexpr char FormType[] = "application/x-www-form-urlencoded";

/// Puts the script's headers under their names with a prefix; answers the Content-Type, which a POST sets
/// last.
std::string putHeaders(LinkerHashMap& params, HashMap& headers, const std::string& prefix, bool isPost) {
    std::string contentType;
    headers.beginInterate();
    for (int i = 0; i < headers.size(); ++i) {
        const JRef<String*> name = jrefCast<String*>(headers.keyAt(i)),
                            value = jrefCast<String*>(headers.valueAt(i))->trim();
        if (isPost && name->equalsIgnoreCase("Content-Type"))
            contentType = value->str();
        else
            params.put((prefix + name->str()).c_str(), value->c_str());
    }
    headers.endInterate();
    return contentType;
}

/// A GET carries its data in the address.
void putAddress(LinkerHashMap& params, const AjaxValueInfo& info) {
    std::string url = cText(info.url);
    if (!info.isPost() && !isEmpty(info.data))
        url += (url.find('?') == std::string::npos ? "?" : "&") + info.data->str();
    params.put("method", info.isPost() ? "2" : "1");
    params.put("url", url.c_str());
}

void takePushMarks(HttpReqEvent& event, const HtmlPage& page) {
    if (page.carriedNumber > 0) event.pushIdentifier = page.carriedNumber;
    if (!isEmpty(page.carriedText)) event.channelId = page.carriedText;
}

void send(HttpReqEvent* event) {
    event->sourceModule = ModuleLogic;
    EventManager::getInstance()->postEvent(ModuleConnect, event);
}

/// What a script reads of the answer; its bytes stay as they came.
JRef<String*> textOf(const HttpRspEvent& answer) {
    const JRef<ByteStream*> type = answer.headers->get("Content-Type");
    return Utils::inUtf8(answer.body->toString(), type ? type->toString()->str() : "");
}

/// Kept by a page: how its requests have failed last, by their address; none once they have gone well.
struct Failures {
    std::map<std::string, std::optional<int>> codes;
};

/// Notes how the request has ended, and tells whether it did so the last time, too.
bool endsAsBefore(const AjaxValueInfo& info, std::optional<int> failure) {
    const std::string url = cText(info.url);
    // Many put the time into the query, so that no answer comes from a cache. What a tab shows may have the
    // address of what scripts ask for.
    auto& last = info.page->state<Failures>().codes[(info.view ? "tab " : "") + url.substr(0, url.find('?'))];
    return std::exchange(last, failure) == failure;
}

void take(AjaxValueInfo& info, const HttpRspEvent& answer) {
    info.status = answer.status;
    // The request never got a status.
    if (info.status == -1) info.status = Utils::getConnectionType() == ConnectionNone ? 403 : 404;
    info.responseText = textOf(answer);
    info.responseBody = answer.body;
    info.isTold = answer.isTold;
    info.failure = answer.failure;
}

}  // namespace

AjaxManager* AjaxManager::getInstance() {
    if (!instance) instance = new AjaxManager();
    return instance;
}

void AjaxManager::releaseInstance() {
    delete std::exchange(instance, nullptr);
    DirectHttp::releaseDirectHttpInstance();
}

// ---- Sessions

JRef<AjaxSession*> AjaxManager::openSession(const JRef<AjaxValueInfo*>& info) {
    // A request that was interrupted or never sent gets no answer that would close its session.
    for (const JRef<AjaxSession*>& old : std::vector(sessions_))
        if (old->isPageClosed()) deleteWebRequestHolder(old->sessionId);
    const JRef<AjaxSession*> session = new AjaxSession();
    session->sessionId = Global::getGlobal()->getDlgId();
    session->valueInfo = info;
    sessions_.push_back(session);
    const JRef<JScript*> script = info ? info->page->script : nullptr;
    if (script) info->start = script->start();
    if (info && info->view) info->view->processSessionId(session->sessionId);
    return session;
}

JRef<AjaxSession*> AjaxManager::getSessionById(int sessionId) {
    for (auto session = sessions_.rbegin(); session != sessions_.rend(); ++session)
        if ((*session)->sessionId == sessionId) return *session;
    return nullptr;
}

void AjaxManager::deleteWebRequestHolder(int sessionId) {
    const JRef<AjaxSession*> session = getSessionById(sessionId);
    // Held here: the end of its record may close further sessions.
    if (session) std::erase(sessions_, session);
}

// ---- Requests

void AjaxManager::processAjaxRequest(WebRequestHolder* holder) {
    HtmlPage* page = holder ? holder->getWindow() : nullptr;
    if (!page) return;
    const JRef<AjaxSession*> session = openSession(nullptr);
    session->requestHolder = holder;

    auto* event = new HttpReqEvent(page->appId, RequestAjax);
    event->background = !holder->isShowProgress;
    event->formView = holder;  // the box stays with its page
    event->params->put("url", cText(holder->url));
    event->params->put("method", holder->isPost ? "2" : "1");
    takePushMarks(*event, *page);
    putHeaders(*event->params, *holder->requestHeaders, "c_", false);
    event->refId = session->sessionId;
    event->body->append("content:").append(holder->data);
    send(event);
}

void AjaxManager::processAjaxReq(JSAjaxValue* value) {
    const JRef<AjaxValueInfo*> info = value ? value->info : nullptr;
    if (!info || !info->page) return;
    const JRef<AjaxSession*> session = openSession(info);
    auto* event = new HttpReqEvent(info->page->appId, RequestAjax);
    event->scriptRequest = true;
    event->background = !info->isShowProgress;
    event->page = info->page;
    event->formView = info->view;
    event->timeoutSeconds = info->timeout;
    putAddress(*event->params, *info);
    takePushMarks(*event, *info->page.get());
    const std::string type = putHeaders(*event->params, *info->requestHeaders, "c_", info->isPost());
    if (info->isPost()) event->params->put("c_Content-Type", type.empty() ? FormType : type.c_str());
    event->refId = session->sessionId;
    event->body->append("content:").append(info->data);
    send(event);
}

void AjaxManager::processDirectAjaxReq(JSAjaxValue* value) {
    if (value) sendDirect(value->info, RequestDirectAjax);
}

void AjaxManager::processDirectDownloadReq(JSAjaxValue* value) {
    if (value) sendDirect(value->info, RequestDirectDownload);
}

void AjaxManager::processDirectFormSubmitReq(JSAjaxValue* value) {
    if (value) sendDirect(value->info, RequestDirectFormSubmit);
}

void AjaxManager::sendDirect(const JRef<AjaxValueInfo*>& info, int requestType) {
    if (!info || !info->page) return;
    const JRef<AjaxSession*> session = openSession(info);
    auto* event = new HttpReqEvent(info->page->appId, requestType);
    event->background = !info->isShowProgress;
    event->page = info->page;
    event->formView = info->view;
    event->timeoutSeconds = info->timeout;
    event->refId = session->sessionId;
    event->isUnasked = event->background && JSWindowValue::isRepeating(*info->page.get());
    if (requestType == RequestDirectDownload) {
        event->extra = new HashMap();
        event->extra->put(DirectHttp::TargetPath, cText(info->path));
    }
    LinkerHashMap& params = *event->params;
    putAddress(params, *info);
    // A form is always posted, in the shape that its fields need.
    const bool isForm = requestType == RequestDirectFormSubmit, isPosted = isForm || info->isPost();
    std::string type = putHeaders(params, *info->requestHeaders, "", isPosted);
    if (isForm) {
        const bool hasFile = DirectFormSubmitInfo::isFileAmong(*info->formItems);
        if (hasFile) HandedDocuments::keepChanged();
        event->storeParams = takenFields(*info->formItems);
        params.remove(params.getKeyByValue("method"));
        params.put("method", "2");
        type = DirectFormSubmitInfo::contentType(hasFile);
    } else {
        event->body->append(info->data);
        if (type.empty()) type = DirectFormSubmitInfo::contentType(false);
    }
    if (isPosted) params.put("Content-Type", type.c_str());
    DirectFormSubmitInfo::addDefaultHeaders(params);
    send(event);
}

// ---- Answers

void AjaxManager::processAjaxResponse(HttpRspEvent& event) {
    const JRef<AjaxSession*> session = getSessionById(event.refId);
    if (!session) return;
    if (const JRef<WebRequestHolder*> holder = session->requestHolder) {
        holder->responseText = textOf(event);
        holder->responseBody = event.body;
        holder->readyState = 4;
        if (event.status == 200) {
            holder->status = 200;
            holder->statusText = newString("OK");
        } else if (event.status == 404 || event.status == 412) {
            holder->status = event.status;
        } else {
            JRef<String*> actor, detail;
            Utils::isHtmlFault(holder->responseText, holder->status, holder->statusText, actor, detail);
        }
        // Many handlers look for 200 alone, and no alert tells of the failure either.
        if (event.status != 200) ProgressManager::getInstance()->letUserLeave();
        holder->callBackFun();
    }
    deleteWebRequestHolder(event.refId);
}

bool AjaxManager::processAjaxRsp(HttpRspEvent& event) {
    const JRef<AjaxSession*> session = getSessionById(event.refId);
    if (!session || !session->valueInfo) return true;
    AjaxValueInfo& info = *session->valueInfo;
    take(info, event);
    const bool isHeard = info.status == 200 || info.view || info.failFunction;
    if (!isHeard && !Fault(info.responseText).found) return false;
    callBack(session->valueInfo);
    deleteWebRequestHolder(event.refId);
    return true;
}

void AjaxManager::processDirectHttpResponse(HttpRspEvent& event) {
    const JRef<AjaxSession*> session = getSessionById(event.refId);
    if (!session || !session->valueInfo) return;
    AjaxValueInfo& info = *session->valueInfo;
    take(info, event);
    if (!isEmpty(event.savedPath)) info.savedPath = event.savedPath;
    directHttpCallBack(session->valueInfo, event.requestType);
    deleteWebRequestHolder(event.refId);
}

void AjaxManager::callBack(const JRef<AjaxValueInfo*>& info) {
    directHttpCallBack(info, RequestAjax);
}

void AjaxManager::directHttpCallBack(const JRef<AjaxValueInfo*>& info, int requestType) {
    const JRef<HtmlPage*> page = info->page.get();
    if (!page) return;  // closed meanwhile
    auto* view = dynamic_cast<AjaxView*>(info->view.get());
    // A view would take the server's refusal for its content.
    if (view && info->status == 200 && Fault(info->responseText).found) info->status = 500;
    if (info->status == 200) endsAsBefore(*info, {});
    if (view)
        view->processAjaxResponse(info->status, info->responseText);
    else if (info->callScript(requestType))
        return;
    if (info->status == 200) return;
    ProgressManager::getInstance()->letUserLeave();
    // What a page asks for again and again would hold up the user for ever, who hears of it when he is there.
    const bool comesAgain = info->start == JScript::Start::Again;
    if (info->isTold || (comesAgain && page->life() == HtmlPage::Life::Asleep)) return;
    const Fault fault(info->responseText);
    const std::string text = view                   ? "http.readurlfail"  // it stays empty
                             : info->isShowProgress ? info->failure
                                                    : "";
    if (!fault.found && text.empty()) return;
    const bool isKnown = endsAsBefore(*info, fault.found ? fault.code : info->status) && comesAgain;
    if (isKnown && view) return;  // who goes back from the login wants to see the rest of the page
    const auto tell = [=, app = page->appId, asker = page->uniqueId] {
        if (fault.found)
            Utils::showHtmlFault(fault.code, fault.text, app, asker,
                                 {.isByTimer = comesAgain,
                                  .isKnown = isKnown,
                                  .isSent = requestType == RequestDirectFormSubmit});
        else if (!isKnown)
            Utils::showAlertTexts(AlertError, "common.tip", text.c_str());
    };
    // What somebody has sent he takes for done.
    if (requestType == RequestDirectFormSubmit || Utils::isInFront(*page)) return tell();
    WinManagerModule::instance()->tellInApp(page->appWindow()->appId, tell);
}

void AjaxManager::processAjaxInterrupt(int sessionId) {
    const JRef<AjaxSession*> session = getSessionById(sessionId);
    if (!session) return;
    ProgressManager::getInstance()->letUserLeave();  // no script hears of it
    if (!session->valueInfo) return;
    if (auto* view = dynamic_cast<AjaxView*>(session->valueInfo->view.get())) view->processAjaxInterrupt();
}
