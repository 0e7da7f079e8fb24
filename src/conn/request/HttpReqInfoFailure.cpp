// A request that got no answer becomes a fault of the client's own, told to whoever waits: scripts and forms
// get it as an answer, users as an alert, and background work ends silently.
#include "conn/ConnectDelegate.h"
#include "conn/Faults.h"
#include "os/base/Texts.h"
#include "os/global/Global.h"
#include "os/global/ResMng.h"

namespace {
constexpr int NoConnectionFault = 7001;
constexpr int NotFound = 404;
constexpr int PushListAnswer = 6;  // the push module's list, which fails without a word
}  // namespace

void HttpReqInfo::processFailure(const std::string& reason) {
    const JRef<String*> message =
        !reason.empty() ? newString(reason)
                        : ResMng::getResVal(foundNoRoom ? "logic.noroom" : "dialog.box.connection.timeout");
    const NSData fault("<fault> <faultcode>" + std::to_string(NoConnectionFault) +
                       "</faultcode><faultstring>" +
                       replaced(replaced(message->str(), "&", "&amp;"), "<", "&lt;") +
                       "</faultstring><faultactor></faultactor><detail></detail></fault>");
    const auto becomeFault = [&] {
        statusCode = NotFound;
        responseData = fault;
        responseText = new ByteStream(fault.bytes(), 0, int(fault.length()));
    };
    const auto showFailed = [this] { postProgressMsgToNcView(new HttpResponseProgressInfo(ProgressFailed)); };
    const bool runsOneApp = Global::getGlobal()->isDirectLoadApp();

    switch (requestType) {
        case RequestGetApp:
        case RequestDownload:
            processDownloadCache();
            showFailed();
            tellInstaller(false);
            if (quietProgress && processJSDownloadFileCallBack(false, String::nullString())) return;
            break;
        case RequestAjax:
            becomeFault();
            return processHttpResponse();
        case RequestQueryLatestApp:
            if (!runsOneApp) break;
            processHttpResponse();
            return showFailed();
        case RequestUserRegister:
            processHttpResponse();
            return showFailed();
        case RequestExitClient:
            return postProgressEnded();  // a farewell that nobody hears is no fault
        case RequestClientPackage:
            if (runsOneApp) return showFailed();
            if (background) return;
            break;
        default:
            break;
    }

    if (imageRequest && background) {
        becomeFault();
        return processImageResponse(false);
    }
    // A form hears of it also when it hides its progress: without the server's word it sends everything.
    if (requestType == RequestQueryFormSubmitState) return processHttpResponse();
    if (requestType == RequestFormSubmit) {
        becomeFault();
        if (processFormCallBack()) return;
    }
    postProgressEnded();
    if (background || (directRequest && responseEventType == PushListAnswer)) return;
    Utils::showHtmlFault(
        NoConnectionFault, message,
        AuthenticationManager::getInstance()->getAttributeFromCode(appId, NoConnectionFault));
}
