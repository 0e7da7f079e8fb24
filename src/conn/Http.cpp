#include "conn/Http.h"

#include <algorithm>

#include "conn/ConnectDelegate.h"
#include "conn/Faults.h"
#include "conn/HTTPLinker.h"
#include "conn/PartialDownload.h"
#include "conn/events/ExecuteScriptEvent.h"
#include "conn/request/RequestTable.h"
#include "event/EventManager.h"
#include "event/PushEvent.h"
#include "os/base/Logger.h"
#include "os/global/Global.h"
#include "os/net/Address.h"
#include "os/net/PlatformPath.h"
#include "os/utils/Paths.h"
#include "platform/net/CookieStore.h"
#include "platform/web/UIWebView.h"

namespace {

constexpr int LastRequestId = 1999999999;
Http* instance = nullptr;

}  // namespace

Http* Http::getInstance() {
    if (!instance) {
        instance = new Http();
        instance->parametersInitialization();
    }
    return instance;
}

void Http::releaseInstance() {
    HTTPLinker::releaseInstance();
    delete std::exchange(instance, nullptr);
}

void Http::parametersInitialization() {
    server_ = Global::getGlobal()->getOaSetInfo();
    knownAs_ = new OaSetInfo(server_);
    KEST_LOG(LogInfo, "Http server : [%s]", server_->ownAddress().text().c_str());
}

bool Http::isFor(const OaSetInfo& server) const {
    return knownAs_->ip_->equals(server.ip_) && knownAs_->port_ == server.port_ &&
           knownAs_->sslport_ == server.sslport_ && knownAs_->usessl_ == server.usessl_;
}

// ---- Numbers and URLs

void Http::processHTTPRequestID(const JRef<HttpReqInfo*>& request) {
    request->requestId = nextRequestId_;
    nextRequestId_ = nextRequestId_ == LastRequestId ? 0 : nextRequestId_ + 1;
}

namespace {

JRef<ByteStream*> urlAt(const OaSetInfo& server, int requestType, bool useOwnServer) {
    const ServerOfRequest asked = RequestRow::of(requestType).server;
    const ServerAddress address = asked == ServerOfRequest::Store ? server.storeAddress()
                                  : useOwnServer                  ? server.ownAddress()
                                                                  : server.platformAddress();
    const char* path = asked == ServerOfRequest::Preview ? PlatformPath::Previews : PlatformPath::Requests;
    return new ByteStream((address.text() + path).c_str());
}

}  // namespace

void Http::processHTTPRequestURL(const JRef<HttpReqInfo*>& request) {
    request->url = urlAt(*request->server, request->requestType, request->useOwnServer);
}

JRef<ByteStream*> Http::getHTTPRequestURL(int requestType, bool useOwnServer) {
    return urlAt(*Global::getGlobal()->getOaSetInfo(), requestType, useOwnServer);
}

JRef<ByteStream*> Http::getStoreHTTPRequestURL(bool https) {
    const OaSetInfo& server = *Global::getGlobal()->getOaSetInfo();
    const ServerAddress address{https, cText(server.ip_), https ? server.sslport_ : server.port_};
    return new ByteStream(address.text().c_str());
}

void Http::askServer() {
    Global::getGlobal()->setIsFirstNetRequest(false);
    RunLoop::main().cancel(std::exchange(getInstance()->nextQuestion_, 0));
    EventManager::getInstance()->postEvent(
        ModuleLogic, new ExecuteScriptEvent(newString("script:gokestupdate_background")));
}

void Http::askServerLater() {
    RunLoop::main().cancel(nextQuestion_);
    nextQuestion_ = RunLoop::main().callAfter(pause_, this, [this] { askServerAgain(); });
    pause_ = std::min(2 * pause_, LongestPause);
}

void Http::askServerAgain() {
    Global& global = *Global::getGlobal();
    const OaSetInfo& server = *global.getOaSetInfo();
    if (isEmpty(server.ip_)) return;
    if (global.isFirstNetRequest() || nextQuestion_) return askServer();
    if (server.serverKind_ != ServerKindPlain && isEmpty(server.pushServiceHost_))
        EventManager::getInstance()->postEvent(ModulePush, new PushEvent(PushGetParams));
}

void Http::serverHasAnswered() {
    pause_ = FirstPause;
    RunLoop::main().cancel(std::exchange(nextQuestion_, 0));
}

void Http::reset() {
    for (const JRef<HttpReqInfo*>& request : pendingRequests_) {
        // The word to the server that was left goes there.
        const bool isFarewell = request->requestType == RequestExitClient;
        if (request->useOwnServer || request->directRequest || isFarewell) continue;
        processHTTPRequestURL(request);
        HTTPLinker::getInstance()->takeAddress(*request);
    }
}

// ---- Pending requests

void Http::processHTTPRequestInfo(const JRef<HttpReqInfo*>& request) {
    // Fixed here: the next answer may turn the switch while this request is on its way.
    request->scrambled =
        request->server->wantsScrambledBodies_ && Utils::isReqSupportSecretWithHttpReq(request);
    if (request->scrambled) {
        // The server goes by this header. None comes of a key that is missing or can't be read.
        const JRef<ByteStream*> value = Global::getGlobal()->getSessionKeepCookieValue();
        request->scrambled = value->getLength() > 0;
        if (request->scrambled) request->headers->put("session-keepcookie", value);
    }
    addInfoToRequestList(request);
    if (std::ranges::find(greeted_, request->server) == greeted_.end()) greeted_.push_back(request->server);
    if (!request->upload) return HTTPLinker::getInstance()->processHTTPRequest(request);
    request->prepareUpload([request] {
        // It may have been interrupted meanwhile.
        if (instance && instance->getInfoByRequestID(request->requestId) == request)
            HTTPLinker::getInstance()->processHTTPRequest(request);
    });
}

void Http::addInfoToRequestList(const JRef<HttpReqInfo*>& request) {
    pendingRequests_.push_back(request);
}

JRef<HttpReqInfo*> Http::getInfoByRequestID(int requestId) {
    for (const JRef<HttpReqInfo*>& request : pendingRequests_)
        if (request->requestId == requestId) return request;
    return nullptr;
}

void Http::removeInfoByRequestID(int requestId, const RequestOutcome& outcome) {
    const JRef<HttpReqInfo*> request = getInfoByRequestID(requestId);
    if (!request) return;
    std::erase(pendingRequests_, request);
    if (outcome.how == RequestOutcome::Interrupted) HTTPLinker::getInstance()->cancel(*request);
    request->end(outcome);
}

void Http::appClosed(const JRef<String*>& appId, bool byItsPages) {
    for (const JRef<HttpReqInfo*>& request : std::vector(pendingRequests_)) {
        if (!request->appId->equals(appId) || isEmpty(request->pageUrl)) {
            request->isAskerClosed |= appId->equalsIgnoreCase(request->askingAppId);
            continue;
        }
        const bool isFile = request->requestType == RequestDownload || request->requestType == RequestGetApp;
        if (byItsPages && !request->background && !isFile) continue;
        request->isAppClosed = true;
        const bool isAction = bool(request->params->get("actionid"));  // the server still carries it out
        if (request->isForPage() && !isAction)
            removeInfoByRequestID(request->requestId, {RequestOutcome::Interrupted});
    }
}

void Http::appStartsAnew(const JRef<String*>& appId) {
    for (const JRef<HttpReqInfo*>& request : std::vector(pendingRequests_)) {
        if (!request->appId->equals(appId)) continue;
        if (request->openAfterDownload)
            removeInfoByRequestID(request->requestId, {RequestOutcome::Interrupted});
        else if (!isEmpty(request->pageUrl) && (request->isAwaited() || request->isForm()))
            request->isAppClosed = true;  // it goes on: it may have ended the session at the server
    }
}

JRef<HttpReqInfo*> Http::findRequest(const std::function<bool(const HttpReqInfo&)>& isMeant) const {
    for (const JRef<HttpReqInfo*>& request : pendingRequests_)
        if (isMeant(*request)) return request;
    return nullptr;
}

JRef<HttpReqInfo*> Http::findDownload(const JRef<String*>& key, bool openAfterwards) const {
    return findRequest([&](const HttpReqInfo& request) {
        return request.requestType == RequestDownload && !request.quietProgress &&
               request.openAfterDownload == openAfterwards && key->equals(request.downloadKey);
    });
}

bool Http::isWriting(const std::string& path, const HttpReqInfo* asking) const {
    const JRef<HttpReqInfo*> writing = findRequest([&](const HttpReqInfo& request) {
        const std::string file = request.filePath->toString()->str();
        return &request != asking && (path == file || path == file + PartialDownload::VersionEnding);
    });
    return writing.get() != nullptr;
}

// ---- Another server

/// The session with a server, as a request names it.
static std::string cookiesFor(const JRef<ByteStream*>& address, const OaSetInfo& server) {
    const auto url = webAddress(address);
    std::string text;
    if (!url) return text;
    for (const auto& cookie : Http::cookiesOf(server).cookiesForURL(*url))
        text += (text.empty() ? "" : "; ") + cookie.name + "=" + cookie.value;
    return text;
}

NSHTTPCookieStorage& Http::cookiesOf(const OaSetInfo& server) {
    return &server == &Global::getGlobal()->demoCentre() ? NSHTTPCookieStorage::demoStorage()
                                                         : NSHTTPCookieStorage::sharedHTTPCookieStorage();
}

void Http::leaveFormsTheirSession(const OaSetInfo& server) {
    for (const JRef<HttpReqInfo*>& request : pendingRequests_) {
        if (!request->isForm() || !request->session.empty() ||
            &cookiesOf(*request->server) != &cookiesOf(server))
            continue;
        request->session = cookiesFor(request->url, *request->server);
        HTTPLinker::getInstance()->takeSession(*request);
    }
}

void Http::resetNetworkInfo(bool background) {
    const bool staysLoggedIn = server_ != Global::getGlobal()->getOaSetInfo();
    const bool isGreeted = std::ranges::find(greeted_, server_) != greeted_.end();
    JRef<HttpReqInfo*> farewell;
    if (isGreeted && !staysLoggedIn && !Global::getGlobal()->isDirectLoadApp() &&
        ConnectDelegate::current()->hasOpenWindows()) {
        // For the server that is left, and with the user that it knows.
        farewell = new HttpReqInfo();
        farewell->appId = newString(HomeAppId);
        farewell->requestType = RequestExitClient;
        farewell->background = background;
        farewell->server = server_;
        static_cast<AnnouncedServer&>(*knownAs_) = *server_;
        farewell->url = urlAt(*knownAs_, RequestExitClient, false);
        farewell->processHttpRequest();
        // Which the reset forgets, and the server is to end.
        if (const std::string session = cookiesFor(farewell->url, *server_); !session.empty())
            farewell->headers->put("Cookie", session.c_str());
    }
    processResetNetwork(staysLoggedIn);
    if (farewell) {
        processHTTPRequestID(farewell);
        processHTTPRequestInfo(farewell);
        std::erase(greeted_, farewell->server);
    }
    EventManager::getInstance()->postEvent(ModulePush, new PushEvent(PushGetParams));
}

void Http::processResetNetwork(bool staysLoggedIn) {
    const auto dropped = std::exchange(pendingRequests_, {});
    HTTPLinker::getInstance()->networkQueueCancelAll();
    if (!staysLoggedIn) {
        cookiesOf(*server_).clearSession();
        std::erase_if(openSessions, [this](const std::string& app) {
            return Global::getGlobal()->getServerOf(newString(app)) == server_;
        });
        std::erase(greeted_, server_);
    }
    parametersInitialization();
    pause_ = FirstPause;
    Global::getGlobal()->setIsNeedQureyFormSubmitState(false);
    // Last: who hears of it may ask the new server at once.
    for (const JRef<HttpReqInfo*>& request : dropped) request->end({RequestOutcome::Dropped});
}

void Http::forgetUser() {
    Global::getGlobal()->setCookie(nullptr);
    Global::getGlobal()->setCookieRequest(nullptr);
    NSHTTPCookieStorage::sharedHTTPCookieStorage().endSession();
    NSHTTPCookieStorage::demoStorage().endSession();
    UIWebView::forgetUser();
    const auto isAwaited = [](const HttpReqInfo& request) {
        return request.isAwaited() || request.requestType == RequestGetAppList;
    };
    while (const JRef<HttpReqInfo*> awaited = findRequest(isAwaited))
        removeInfoByRequestID(awaited->requestId, {RequestOutcome::Interrupted});
}
