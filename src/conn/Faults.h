// Faults are small XML documents with which the server answers when it can't do what was asked.
#pragma once

#include "conn/AuthenticationManager.h"
#include "os/base/String.h"

class HttpReqInfo;
class NSURL;
class OaSetInfo;

/// An answer, taken apart when it is a fault document.
struct Fault {
    explicit Fault(const JRef<String*>& answer);
    bool found;
    int code = -1;
    JRef<String*> text, actor, detail;
};

namespace Utils {

/// Whether the answer is a fault document; sets the others to its parts, else to -1 and empty texts.
bool isHtmlFault(const JRef<String*>& answer, int& code, JRef<String*>& faultString,
                 JRef<String*>& faultActor, JRef<String*>& detail);
/// Any link that a server names, as if a page of the app had it. With the uniqueId of a page nobody has
/// tapped anything: an app that lies behind another one stays there. With what the user saw as he asked (see
/// RequestFields) "Back" leads there from the page that comes.
void followNextAction(const JRef<String*>& action, const JRef<String*>& appId,
                      const JRef<String*>& askingPage = nullptr, const JRef<Object*>& askedOver = nullptr);
/// Whether the user gets anywhere by such a refusal, as to the app's login page.
bool leadsOn(int code, const JRef<String*>& appId);
/// What a fault is about, as far as it decides what the user hears.
struct FaultyRequest {
    bool isByTimer = false;
    bool isKnown = false;          // he has heard of it: it counts only if it leads him on
    bool isSent = false;           // by himself, who would take it for done
    bool isGone = false;           // where he has sent it: a box that closes at once
    std::string lost = {};         // what he has to hear besides where a rule has words of its own
    JRef<String*> page = nullptr;  // the address of the page that was asked for
};
/// Tells the user, the way that the app which asked has ruled for the code, if it has. Without an app, as
/// when it has closed, nothing follows. Of a fault without a description he also hears on the page that the
/// rule leads to, unless a timer has asked, and behind another app where it means what he has sent. Where
/// "OK" may bring nothing but the same words again, there is a "Cancel", too.
void showHtmlFault(int code, const JRef<String*>& faultString, const JRef<String*>& askingAppId,
                   const JRef<String*>& askingPage = nullptr, const FaultyRequest& request = {});

/// Whether a web address leads to this server, or to the platform that it has announced.
bool isPlatformAddress(const NSURL& url, const OaSetInfo& server);
/// Whether the request goes to the platform's server, which may ask for scrambled bodies.
bool isReqSupportSecretWithHttpReq(const JRef<HttpReqInfo*>& request);

}  // namespace Utils
