#include "conn/ConnectModule.h"

#include "conn/ConnectManager.h"
#include "conn/DirectHttp.h"
#include "conn/Http.h"
#include "conn/request/RequestTable.h"
#include "event/Alerts.h"
#include "event/EventTypeId.h"
#include "event/SubmitFormEvent.h"
#include "os/base/Logger.h"
#include "os/global/Global.h"
#include "os/utils/Paths.h"
#include "platform/services/AuthHelper.h"

int ConnectModule::handleEvent(EventObj& event) {
    switch (event.typeId) {
        case EventInit:
            // Learns from the server which version, addresses and features it has.
            if (!AuthHelper::getisusevpn()) {
                HttpReqEvent query(newString(HomeAppId), RequestQueryLatestClient);
                query.background = true;
                readyHandleHttpReqEvent(query);
            }
            network_.startNotifier([](NetworkStatus status) {
                if (status != NotReachable) Http::getInstance()->askServerAgain();
            });
            break;
        case EventHttpReq:
            readyHandleHttpReqEvent(event);
            break;
        case EventConnentURL:
            handleConnentURLEvent(static_cast<ConnentURLEvent&>(event));
            break;
        case EventSubmitForm:
            processSubmitFormEvent(static_cast<SubmitFormEvent&>(event));
            break;
        default:
            break;
    }
    return 0;
}

void ConnectModule::readyHandleHttpReqEvent(EventObj& event) {
    auto& request = static_cast<HttpReqEvent&>(event);
    switch (request.requestType) {
        case RequestDirectImage:
            return DirectHttp::directHttpInstance()->processImageHTTPRequestInfo(request);
        case RequestDirectAjax:
        case RequestDirectDownload:
        case RequestDirectFormSubmit:
            return DirectHttp::directHttpInstance()->processHTTPRequestInfo(request);
        default:
            break;
    }
    if (!request.appId) return;
    if (RequestRow::of(request.requestType).server == ServerOfRequest::Own) request.useOwnServer = true;

    Global& global = *Global::getGlobal();
    if (!request.server) request.server = global.getServerOf(request.appId);
    const ServerAddress address =
        request.useOwnServer ? request.server->ownAddress() : request.server->platformAddress();
    if (address.host.empty() && !request.background) {
        const JRef<HttpReqInfo*> unsent = new HttpReqInfo();
        unsent->takeFields(request);
        const bool opensApp = bool(unsent->nextEvent);
        unsent->end({.how = RequestOutcome::Dropped, .isTold = true});
        const bool isOpened = opensApp && !unsent->nextEvent;
        // Beside a start app only who has sent a form is told: what he has entered doesn't go anywhere.
        if (!isOpened && (unsent->isForm() || !global.isDirectLoadApp()))
            Utils::showAlertTexts(AlertPlain, "common.tip", "http.setipport");
        return;
    }
    // What the user himself has entered is answered to him.
    if (Http::getInstance()->greetedServers().empty() && global.isDirectLoadApp() &&
        request.requestType != RequestUserRegister)
        request.background = true;
    dispatchMessage(request);
}

void ConnectModule::dispatchMessage(EventObj& event) {
    if (event.typeId == EventDisConnect) return handDisConnectEvent(static_cast<DisConnectEvent&>(event));

    auto& request = static_cast<HttpReqEvent&>(event);
    if (request.requestType < RequestGetAppList || request.requestType > RequestStoreOfficeApps) return;
    // Only an app that has talked to the server has something to end there.
    if (request.requestType == RequestExitApp &&
        (isEmpty(request.appId) || Http::getInstance()->openSessions.erase(request.appId->str()) == 0))
        return;
    const auto isInBackground = RequestRow::of(request.requestType).isInBackground;
    const bool background = isInBackground ? isInBackground(request) : request.background;
    if (background)
        BackGroundConnectManager::getInstance()->handleKestReqEvent(request);
    else
        ForeGroundConnectManager::getInstance()->handleKestReqEvent(request);
}

int ConnectModule::handleConnentURLEvent(ConnentURLEvent& link) {
    auto* request = new HttpReqEvent();
    request->takeFields(link);
    request->params->put("target", link.target);
    if (!isEmpty(link.charset)) request->params->put("charset", link.charset->c_str());
    if (request->formEvent) {
        request->formHeaders = request->formEvent->headers;
        request->formFields = request->formEvent->params;
    }
    aSend(ModuleConnect, request);
    return 0;
}

void ConnectModule::processSubmitFormEvent(SubmitFormEvent& form) {
    KEST_LOG(LogDebug, "ConnectModule process submit form event!");
    auto* request = new HttpReqEvent(form.appId_, form.requestType);
    // An earlier try may have brought a part of its files there: the answer to that submits the form.
    if (form.caller && HttpReqInfo::hasFile(*form.params) &&
        Global::getGlobal()->getIsNeedQureyFormSubmitState())
        request->requestType = RequestQueryFormSubmitState;
    request->formFields = form.params;
    request->formHeaders = form.headers;
    request->targetFlag = form.target;
    request->pageUrl = form.pageId;
    request->pageLocation = Utils::getPageLocation(form.url);
    request->pushIdentifier = form.pushId;
    request->channelId = form.pushText;
    request->keepCaller(form.caller);
    request->underWay = form.underWay;
    request->background = request->backgroundSubmit = form.hideProgress;
    request->isUnasked = form.isUnasked;
    request->isQuery = form.method && form.method->equalsIgnoreCase("get");
    request->showProgress = false;
    aSend(ModuleConnect, request);
}

void ConnectModule::handDisConnectEvent(DisConnectEvent& event) {
    ForeGroundConnectManager::getInstance()->clearAllReqs();
    if (event.kind != 2) Global::getGlobal()->setCookie(String::nullString());
}
