// How a request ends: an answer that its type can have is handed on, everything else is its failure. Whoever
// waits hears of it, and the user when nobody tells him.
#include <algorithm>
#include <initializer_list>

#include "conn/ConnectDelegate.h"
#include "conn/ContentDisposition.h"
#include "conn/Faults.h"
#include "conn/Http.h"
#include "conn/JsonRefusal.h"
#include "conn/Registration.h"
#include "conn/request/RequestTable.h"
#include "event/Alerts.h"
#include "os/base/Logger.h"
#include "os/base/Texts.h"
#include "os/global/Global.h"
#include "os/global/ResMng.h"
#include "os/json/JsonObject.h"
#include "os/utils/ContentTypes.h"
#include "os/utils/Encodings.h"
#include "os/utils/Paths.h"
#include "os/utils/Text.h"
#include "os/xml/DomParser.h"
#include "os/xml/MarkupFault.h"
#include "platform/net/HttpRequest.h"

namespace {

constexpr int NoConnectionFault = 7001;
constexpr int NotFound = 404;

/// Pages for browsers needn't be good XML.
bool isWebPage(const ByteStream& contentType, const std::string& text) {
    const std::string start = newString(text.substr(0, 20))->toLowerCase()->str();
    return contentType.startsWith("text/html") || start.starts_with("<!doctype html") ||
           start.starts_with("<html") || DomParser::isRoot("html", newString(text)) ||
           DomParser::isRoot("htmlgroup", newString(text));
}

}  // namespace

void HttpReqInfo::end(RequestOutcome outcome) {
    const JRef<HttpReqInfo*> self(this);  // who hears of it may drop it
    const RequestRow& row = RequestRow::of(requestType);
    const bool isAnswered = outcome.how == RequestOutcome::Answered;
    bool isRefusalKept = false;  // from the user
    if (isFollowedLink())
        background = false;  // its page is missed, also when it was to come without progress
    if (isForView() && page.isGone()) background = true;  // a chart whose page was left isn't
    // Who ends the request of a form himself doesn't take back what the server may have by now.
    const std::shared_ptr<HttpRequest> sent = nativeRequest.lock();
    const bool mayArrive = !isAnswered && outcome.reason.empty() && requestType == RequestFormSubmit &&
                           !isQuery && sent && sent->hasSentAll();
    if (mayArrive) outcome.reason = ResMng::getResVal("connection.uncertain")->str();
    // Whoever has sent a form hears also that it was dropped with all others.
    outcome.isTold |= (outcome.how == RequestOutcome::Interrupted && !mayArrive) ||
                      (outcome.how == RequestOutcome::Dropped && !isForm());
    // The box of a package stays until the app is installed.
    if (!isAnswered || !hasPackage()) postProgressEnded();
    if (isAnswered) {
        readFeatures();
        const int kind = answerKind();
        const bool isRefused = kind == AnswerFault && row.fail != &HttpReqInfo::nobodyWaits;
        if (isRefused && isForServerInForce()) Registration::doubt();
        JsonObject words;  // who takes any may mean no
        const bool isNo = row.answers == AnyOwnWords && words.parse(newString(textOf(responseText.get()))) &&
                          refusalIn(words) != 0;
        if ((kind & row.answers) && !isNo && (!row.read || (this->*row.read)())) return;
        if (isRefused) {
            processFaultResponse();
            outcome.isTold = true;
            isRefusalKept = background;
        }
        if (kind != AnswerFault) {
            const JRef<String*> text = newString(textOf(responseText.get()))->trim();
            const bool isBroken = text->startsWith("<") && !DomParser::parseXmlText(text);
            KEST_LOG(LogWarn, "The answer to %s can't be used; its type is \"%s\"%s", row.command,
                     contentType.toString()->c_str(),
                     isBroken ? (", " + Utils::markupFault(text)).c_str() : "");
            // An error document that nobody can read says no more than its status.
            if (!outcome.reason.empty()) outcome.how = RequestOutcome::Failed;
            if (outcome.reason.empty()) outcome.reason = ResMng::getResVal(row.failure)->str();
            becomeFault(foundNoRoom ? "" : outcome.reason);
        }
    } else {
        becomeFault(outcome.reason);
    }
    if (row.fail && (this->*row.fail)(outcome)) return;
    if (isRefusalKept && !background) return processFaultResponse();  // the page that kept it has closed
    if (!outcome.isTold && !background) tellWhereAsked([self, outcome] { self->tellUser(outcome); });
}

/// Whether the user need hear no more. In place of a page that has closed he hears of a failure, also of what
/// was asked for without a word.
bool HttpReqInfo::isHeard(Hearer hearer, bool success) {
    const bool isMissed = hearer == Hearer::Gone && !success && !isUnasked;
    if (isMissed) background = false;
    return hearer != Hearer::Client && !isMissed;
}

/// What the server says it can do, and which apps have to say when they leave.
void HttpReqInfo::readFeatures() {
    if (isForServerInForce() && Global::hasFeature(answerHeader("Accept-Feature"), "breakpointupload"))
        Global::getGlobal()->setIsNeedQureyFormSubmitState(true);
    if (directRequest || requestType == RequestExitApp || requestType == RequestQueryLatestApp ||
        requestType == RequestDemoCentre)
        return;
    if (!isEmpty(appId) && !appId->startsWith(HomeAppId))
        Http::getInstance()->openSessions.insert(appId->str());
}

// ---- What an answer is

int HttpReqInfo::answerKind() {
    const int id = httpContentTypeToId(contentType);
    // What was sent as a file is one, whatever its type.
    const bool isForFiles = requestType == RequestDownload || requestType == RequestClientPackage ||
                            requestType == RequestGetApp || requestType == RequestUrl;
    if (saveToFile && !imageRequest && (id == ContentTypeOther || isForFiles)) return AnswerFile;
    if (id == ContentTypePng || id == ContentTypeJpeg || id == ContentTypeGif) return AnswerPicture;
    if (id == ContentTypeBinary) return AnswerFile;

    const std::string text = decodeResponse()->trim()->str();
    const bool wantsPage = RequestRow::of(requestType).answers & AnswerPage;
    const bool isMarkup = text.starts_with("<");
    // A page may be long, and is read by who shows it.
    const bool isToBeRead = isMarkup && (!wantsPage || DomParser::isRoot("fault", newString(text)));
    if (isToBeRead && Fault(newString(text)).found) return AnswerFault;
    // Who asks for a page gets what the type says; who asks for data gets what can be read, whatever its
    // type.
    if (wantsPage) {
        if (contentType.getLength() == 0) return AnswerNothing;
        if (id == ContentTypeJson) return AnswerJson;
        return id == ContentTypeXml && !isWebPage(contentType, text) ? AnswerXml : AnswerPage;
    }
    if (text.empty()) return AnswerNothing;
    const JRef<DomElement*> root = isMarkup ? DomParser::parseWhole(newString(text)) : nullptr;
    const auto isRoot = [&root](const char* name) { return root && root->getName()->equalsIgnoreCase(name); };
    // Many servers call whatever a program of theirs writes "text/html".
    const bool isData = isRoot(RequestRow::of(requestType).root);
    const bool isPage = id == ContentTypePage || (isMarkup && !isData && isWebPage(contentType, text));
    // Or half of what should have come, or the word of a machine on the way.
    if (isPage || (!root && isMarkup) || isRoot("html") || isRoot("error")) return AnswerPage;
    if (root) return AnswerXml;
    return id == ContentTypeJson || text.starts_with("{") || text.starts_with("[") ? AnswerJson : AnswerText;
}

/// A file may come from a stranger, and as a page it would have all rights of the app. But many servers send
/// their pages as XML of any kind, as plain text, or under a type that says nothing.
bool HttpReqInfo::isCalledFile() const {
    if (httpContentTypeToId(contentType) != ContentTypeOther) return false;
    const std::string all = contentType.toString()->str(), type = all.substr(0, all.find(';'));
    const auto isAnyOf = [&type](std::initializer_list<std::string_view> parts) {
        return std::ranges::any_of(parts, [&type](auto part) { return type.find(part) != type.npos; });
    };
    if (isAnyOf({"image/", "audio/", "video/", "font/"})) return true;
    if (isAnyOf({"html", "/xml", "+xml", "uixml", "wml", "jsp", "asp", "unknown", "urlencoded"}))
        return false;
    if (!isAnyOf({"text/plain"})) return isAnyOf({"text/", "application/"});

    const ContentDisposition disposition(textOf(responseHeaders->get("Content-Disposition").get()));
    const std::string name = newString(disposition.fileName(true))->toLowerCase()->str();
    if (name.empty()) return targetUrl && !Utils::getFileKindOfAddress(targetUrl->c_str()).empty();
    // Pages, and what programs write: a common framework calls that "f.txt".
    constexpr std::string_view pages = " .htm .html .xhtml .xml .jsp .do .action .asp .aspx .php .cgi ";
    const std::string extension = name.substr(std::min(name.rfind('.'), name.size()));
    return !extension.empty() && name != "f.txt" && pages.find(" " + extension + " ") == pages.npos;
}

JRef<String*> HttpReqInfo::decodeResponse() {
    const ByteStream raw(responseData.bytes(), 0, int(responseData.length()));
    const JRef<String*> text = Utils::inUtf8(raw.toString(), contentType.toString()->str());
    responseText = text->toByteStream();
    return text;
}

// ---- Nothing came of it

/// Scripts and forms get a failure as an answer.
void HttpReqInfo::becomeFault(const std::string& reason) {
    const std::string message =
        !reason.empty()
            ? reason
            : ResMng::getResVal(foundNoRoom ? "logic.noroom" : "dialog.box.connection.timeout")->str();
    statusCode = NotFound;
    responseData =
        NSData("<fault> <faultcode>" + std::to_string(NoConnectionFault) + "</faultcode><faultstring>" +
               replaced(replaced(message, "&", "&amp;"), "<", "&lt;") +
               "</faultstring><faultactor></faultactor><detail></detail></fault>");
    decodeResponse();
}

void HttpReqInfo::tellWhereAsked(const std::function<void()>& tell) {
    if (isForm() || requestType == RequestQueryLatestClient) return tell();  // that one is of no app
    const bool endsWithApp = isForPage() || requestType == RequestPreview ||
                             requestType == RequestSignature || requestType == RequestQueryLatestApp;
    ConnectDelegate::current()->tellWhereAsked(this, [self = JRef<HttpReqInfo*>(this), tell, endsWithApp] {
        if (!endsWithApp || !self->isAppClosed) tell();
    });
}

void HttpReqInfo::tellUser(const RequestOutcome& outcome) {
    // Who has closed the box himself needs no rule of his app for that.
    if (outcome.how == RequestOutcome::Interrupted)
        return Utils::showAlertTexts(AlertPlain, "common.tip", "connection.uncertain");
    if (outcome.how == RequestOutcome::Answered && !foundNoRoom)
        return Utils::showAlertTexts(AlertError, "common.tip", RequestRow::of(requestType).failure);
    Utils::showHtmlFault(NoConnectionFault, Fault(responseText->toString()).text, appOfRules(), pageUrl,
                         asFaulty());
}

bool HttpReqInfo::showNoConnection(const RequestOutcome& outcome) {
    // An app that runs alone has a screen of its own for this.
    if (outcome.how != RequestOutcome::Failed || !Global::getGlobal()->isDirectLoadApp()) return false;
    postProgressMsgToNcView(new HttpResponseProgressInfo(ProgressFailed));
    return true;
}

// ---- Progress

void HttpReqInfo::postProgressEnded() {
    postProgressMsgToNcView(new HttpResponseProgressInfo(ProgressEnded));
}

void HttpReqInfo::postProgressMsgToNcView(const JRef<HttpResponseProgressInfo*>& progress,
                                          const JRef<String*>& text) {
    ConnectDelegate& screens = *ConnectDelegate::current();
    const bool silent = quietProgress && background;
    switch (progress->kind) {
        case ProgressStarted:
        case ProgressPackageData:
        case ProgressFormData:
        case ProgressUnpack:
        case ProgressDownloadStarted:
        case ProgressQuietStarted: {
            if (silent || (isForm() && background && progress->kind != ProgressUnpack)) return;
            return screens.showProgressDialog(progress, this);
        }
        case ProgressEnded:
            return screens.showProgressDialog(progress, this);
        case ProgressFailed:
            if (!silent) screens.showProgressDialog(progress, this);
            return;
        case ProgressFileData: {
            screens.showProgressDialog(progress, this);
            setTransactionInfo(progress, text ? text : String::nullString());
            if (!background && !quietProgress && !screens.isDownloadScreenShowing())
                screens.checkIsDownloadingAndShow(*this,
                                                  screens.getUUidString(text, openAfterDownload ? "2" : "0"));
            firstProgress = false;
            return;
        }
        default:
            return screens.showNetConnectPage(progress);
    }
}
