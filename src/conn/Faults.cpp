#include "conn/Faults.h"

#include "conn/ConnectDelegate.h"
#include "conn/Http.h"
#include "conn/events/ExecuteScriptEvent.h"
#include "conn/request/HttpReqInfo.h"
#include "event/Alerts.h"
#include "event/EventManager.h"
#include "event/OpenPageEvent.h"
#include "os/base/Texts.h"
#include "os/global/Global.h"
#include "os/global/ResMng.h"
#include "os/net/Address.h"
#include "os/net/PlatformPath.h"
#include "os/net/UrlUtil.h"
#include "os/utils/Encodings.h"
#include "os/utils/Text.h"
#include "os/xml/DomParser.h"
#include "platform/base/Ascii.h"
#include "platform/loop/Moment.h"

namespace {

JRef<String*> childText(const JRef<DomElement*>& root, const char* name) {
    const JRef<DomElement*> child = root->selectChildNode(name);
    return child ? child->getText()->trim() : String::nullString();
}

/// Classes made from a schema write "<ns2:fault>", and some its parts likewise.
std::string withoutPrefix(std::string markup) {
    const size_t colon = findIgnoringCase(markup, ":fault");
    const size_t start = colon == markup.npos ? colon : markup.rfind('<', colon);
    if (start == markup.npos) return markup;
    const std::string prefix = markup.substr(start + 1, colon - start);
    if (prefix.find_first_of("/> \t\r\n") != prefix.npos) return markup;
    return replaced(replaced(std::move(markup), "<" + prefix, "<"), "</" + prefix, "</");
}

constexpr const char* StartAnew = "script:reloadapp";

/// Where a refusal has led last, without a word or by starting the app anew.
struct {
    std::string appAndLink;
    Moment since;
} followed;

std::string inApp(const JRef<String*>& appId, const JRef<String*>& link) {
    return std::string(cText(appId)) + " " + cText(link);
}

/// Whether that page of the app is on its way.
bool isComing(const JRef<String*>& appId, const JRef<String*>& link) {
    constexpr double Together = 1;  // seconds
    if (followed.appAndLink == inApp(appId, link) && followed.since.ago() < Together) return true;
    const auto isAwaited = [&](const HttpReqInfo& request) {
        return request.requestType == RequestUrl && !request.imageRequest && !request.isAppClosed &&
               request.appId->equals(appId) && request.targetUrl &&
               link->equals(request.targetUrl->toString());
    };
    return Http::getInstance()->findRequest(isAwaited) != nullptr;
}

/// Whether the action only repeats what was refused: while the server goes on so, the user could never do
/// anything else.
bool isRepeated(const JRef<String*>& appId, const JRef<String*>& action, const JRef<String*>& refusedPage) {
    constexpr double AtStart = 60;  // seconds, in which an app's first page asks by itself
    return action->equals(refusedPage) ||
           (action->equals(StartAnew) && followed.appAndLink == inApp(appId, action) &&
            followed.since.ago() < AtStart);
}

/// Where the user gets after a refusal: by the app's rule, or by what the code itself means.
JRef<String*> actionFor(int code, const JRef<FaultAttribute*>& rule) {
    if (code == 1032) return newString(StartAnew);
    if (code >= 5013 && code <= 5015) return newString("script:clearallcacheandclosepage");
    return rule && rule->nextAction ? rule->nextAction : String::nullString();
}

/// Commands that take the page away from which something was sent.
bool leavesPage(const JRef<String*>& action) {
    static constexpr const char* commands[] = {"script:close",  "script:exit",    "script:goapphome",
                                               "script:gohome", "script:refresh", "script:clearallcache",
                                               StartAnew};
    return std::ranges::any_of(commands, [&](const char* each) { return action->startsWith(each); });
}

}  // namespace

bool Utils::isPlatformAddress(const NSURL& url, const OaSetInfo& server) {
    const bool isSecure = url.scheme() == "https";
    const int asked = url.port() > 0 ? url.port() : isSecure ? 443 : 80;
    const auto isAt = [&](const JRef<String*>& host, int port, int securePort) {
        return !isEmpty(host) && host->equalsIgnoreCase(url.host().c_str()) &&
               (asked == port || (isSecure && asked == securePort));
    };
    return isAt(server.ip_, server.port_, server.sslport_) ||
           isAt(server.bcshost_, server.bcsport_, server.bcssslport_);
}

Fault::Fault(const JRef<String*>& answer) {
    found = Utils::isHtmlFault(answer, code, text, actor, detail);
}

namespace Utils {

bool isHtmlFault(const JRef<String*>& answer, int& code, JRef<String*>& faultString,
                 JRef<String*>& faultActor, JRef<String*>& detail) {
    code = -1;
    faultString = faultActor = detail = new String();
    JRef<String*> text = Utils::inUtf8(answer);
    // Most answers are something else, and may be long: they aren't read for this.
    const auto holds = [&text](const char* part) {
        return findIgnoringCase(text->str(), part) != std::string::npos;
    };
    if (isEmpty(text)) return false;
    if (holds(":fault")) text = newString(withoutPrefix(text->str()));
    if (!holds("<fault")) return false;
    // What web servers add behind it is no part of it.
    std::string markup = text->str();
    if (const size_t end = findIgnoringCase(markup, "</fault>"); end != std::string::npos)
        markup.resize(end + std::size("</fault>") - 1);
    markup = replaced(replaced(markup, "<br/>", " "), "<br />", " ");
    const JRef<DomElement*> root = DomParser::parseXmlText(newString(markup));
    // Many programs put the words of an exception there as they are, such as "amount <= 100".
    const bool isFault = root ? root->getName()->equalsIgnoreCase("fault")
                              : findIgnoringCase(markup, "</fault") != std::string::npos &&
                                    DomParser::isRoot("fault", text) && text->trim()->startsWith("<");
    if (!isFault) return false;
    const auto part = [&](const std::string& name) {
        return root ? childText(root, name.c_str()) : textOfElement(text, name);
    };
    code = part("faultcode")->parseToInt(-1);
    faultString = part("faultstring");
    faultActor = part("faultactor");
    detail = part("detail");
    return true;
}

/// By a page that holds nothing but the link, which the window follows at once.
void followNextAction(const JRef<String*>& action, const JRef<String*>& appId,
                      const JRef<String*>& askingPage, const JRef<Object*>& askedOver) {
    auto* event = new OpenPageEvent();
    event->content = newString(" <html type=\"alert\"><body> <alert><nextaction href = \"" +
                               std::string(cText(Utils::escapexml(action))) +
                               "\" target = \"_blank\"></nextaction></alert></body></html>");
    event->isNewPage = true;
    if (!isEmpty(appId)) event->appId = appId;
    if (askingPage) event->referrerId = askingPage;
    event->askedOver = askedOver;
    if (askedOver) event->sessions = new HashMap();  // asked for anew, as by OpenPageEvent::ofFile
    EventManager::getInstance()->postEvent(ModuleWindows, event);
}

bool leadsOn(int code, const JRef<String*>& appId) {
    return !isEmpty(actionFor(code, AuthenticationManager::getInstance()->getAttributeFromCode(appId, code)));
}

void showHtmlFault(int code, const JRef<String*>& faultString, const JRef<String*>& askingAppId,
                   const JRef<String*>& askingPage, const FaultyRequest& request) {
    const JRef<FaultAttribute*> rule =
        AuthenticationManager::getInstance()->getAttributeFromCode(askingAppId, code);
    const JRef<String*> plainWords =
        newString(cText(faultString) + (" " + ResMng::labelled("common.error.code", std::to_string(code))));
    JRef<String*> message = rule ? rule->description : plainWords;
    if (isEmpty(message)) message = nullptr;
    if (rule && !request.lost.empty())
        message = newString(request.lost + (message ? " " + message->str() : ""));
    JRef<String*> action = actionFor(code, rule);

    // Behind another app nobody sees where it leads, and would take for done what he has sent.
    const bool isBehind =
        !isEmpty(askingAppId) && !askingAppId->equalsIgnoreCase(Global::getGlobal()->getCurrentAppId());
    // So would who has closed its page, as the login comes over another one and leads back there, or whose
    // page a command closes.
    const bool isLeft = isBehind || request.isGone || !ConnectDelegate::current()->isPageOpen(askingPage) ||
                        leavesPage(action);
    if (request.isSent && isLeft && !message && !isEmpty(action)) message = plainWords;

    // Where it leads to what was refused nothing would ever come, and he wouldn't know why.
    if (!message && !isEmpty(action) && isRepeated(askingAppId, action, request.page)) message = plainWords;

    // Requests are refused together, and by several pages: each would lay another empty login over the one
    // that is being filled in.
    if (isEmpty(askingAppId) || isComing(askingAppId, action)) action = String::nullString();
    const JRef<String*> shown =
        isEmpty(action) ? nullptr : ConnectDelegate::current()->pageShownAt(askingAppId, action);
    if (shown) action = String::nullString();
    // Who has mistyped his password there has to hear of it.
    if (shown && !message && !request.isByTimer && shown->equals(askingPage)) message = plainWords;
    if (isEmpty(action) && (!message || request.isKnown)) return;
    if (!message) {
        followed = {inApp(askingAppId, action), Moment()};
        return followNextAction(action, askingAppId, askingPage);
    }
    // The alert belongs to the app in front; where its button leads, to the one that has asked. That one
    // comes to the front only with a page to show.
    AlertAnswer follow;
    JRef<String*> target;
    const int kind = isEmpty(action) ? 0 : UrlUtil::parseUrl(action, target);
    const bool isCommand = kind == LinkCommand;
    if (!isEmpty(action) && (isBehind || action->equals(StartAnew)))
        follow = [action, askingAppId, askingPage, isCommand, kind](bool isOk) {
            if (!isOk) return;
            // An answer to another alert may have led there by now.
            if (!isCommand && (isComing(askingAppId, action) ||
                               ConnectDelegate::current()->pageShownAt(askingAppId, action)))
                return;
            followed = {inApp(askingAppId, action), Moment()};
            if (!isCommand)
                return followNextAction(action, askingAppId, kind == LinkScript ? askingPage : nullptr);
            auto* command = new ExecuteScriptEvent(UrlUtil::withPlainScheme(action), askingAppId);
            command->param = newString(cText(askingPage));
            EventManager::postEvent(ModuleLogic, command);
        };
    const bool canStay = !isEmpty(action) && isRepeated(askingAppId, action, request.page);
    showAlert(canStay ? AlertAsk : AlertPlain, ResMng::getResVal("common.tip"), message,
              isEmpty(action) ? nullptr : action, nullptr, nullptr, follow,
              follow || isCommand || kind == LinkScript ? askingPage : nullptr);
}

bool isReqSupportSecretWithHttpReq(const JRef<HttpReqInfo*>& request) {
    // A page may name any address, and whoever gets the session's header can use it.
    const auto url = request && request->url ? webAddress(request->url) : std::nullopt;
    return url && isPlatformAddress(*url, *request->server) &&
           (request->url->indexOf(PlatformPath::Requests) >= 0 ||
            request->url->indexOf(PlatformPath::Previews) >= 0);
}

}  // namespace Utils
