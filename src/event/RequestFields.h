// What a request to a server asks for and who waits for its answer. The fields travel as one record from the
// link (ConnentURLEvent) over the event (HttpReqEvent) to the running request (HttpReqInfo).
#pragma once

#include <memory>
#include <string>

#include "event/EventObj.h"
#include "os/base/ArrayList.h"
#include "os/base/ByteStream.h"
#include "os/base/HashMap.h"
#include "os/base/LinkerHashMap.h"
#include "os/base/String.h"
#include "os/net/OaSetInfo.h"
#include "platform/base/WeakRef.h"

class HtmlPage;
class SubmitFormEvent;
class UnderWay;
class View;

/// What the server is asked for. `RequestTable` has the command of each, which is sent as the header "cmd".
enum HttpRequestType {
    RequestGetAppList = 1,
    RequestGetApp = 2,
    RequestQueryLatestClient = 3,
    RequestUrl = 4,
    RequestFormSubmit = 5,
    RequestDownload = 6,
    RequestExitApp = 7,
    RequestExitClient = 8,
    RequestAjax = 9,
    RequestQueryLatestApp = 10,
    RequestInterrupt = 11,  // cancels the request whose id is in refId; never sent
    RequestExpand = 12,     // goes to a URL of the caller's; the answer comes back as an HttpRspEvent
    RequestPreview = 13,
    RequestExitPushProcess = 14,
    RequestClientPackage = 15,
    RequestGetPushParams = 16,
    RequestGetChannelList = 17,
    RequestSubscribe = 18,
    RequestUninstallApp = 19,
    RequestUserRegister = 20,
    RequestQueryFormSubmitState = 21,
    RequestStartupImages = 22,
    RequestDemoCentre = 23,
    RequestSignature = 24,
    RequestSignatureSubmit = 25,
    RequestErrorLogUpload = 26,
    RequestNormalLogUpload = 27,
    RequestStoreCategories = 28,
    RequestStoreApps = 29,
    RequestStoreOfficeApps = 30,
    RequestDirectAjax = 31,  // 31 to 34 go straight to their address, past the platform server
    RequestDirectDownload = 32,
    RequestDirectFormSubmit = 33,
    RequestDirectImage = 34
};

struct RequestFields {
    /// Takes all fields over from the step before, which is spent afterwards.
    void takeFields(RequestFields& earlier) { *this = std::move(earlier); }
    /// Who hears the outcome, and lives until then.
    void keepCaller(const JRef<Object*>& caller) {
        formView = caller.get();
        keptCaller = caller;
    }

    /// What names the file of a download: its address and the values of a form that go along. One that is
    /// opened at once is another document for another user, too.
    JRef<String*> keyOfDownload() const;
    /// Takes such a key apart: the address is the answer, the values go into the map.
    static JRef<String*> readKeyOfDownload(const JRef<String*>& key, LinkerHashMap& values);
    /// As a table may keep it: the values, a password among them, are readable only for this installation.
    static JRef<String*> sealKeyOfDownload(const JRef<String*>& key);
    /// Null when the values can't be read any more.
    static JRef<String*> unsealKeyOfDownload(const JRef<String*>& sealed);

    // ---- what is asked for
    int requestType = 0;  // an HttpRequestType
    JRef<String*> appId;
    JRef<LinkerHashMap*> params = new LinkerHashMap();
    JRef<ByteStream*> body = new ByteStream();
    JRef<LinkerHashMap*> formHeaders = new LinkerHashMap();
    JRef<LinkerHashMap*> formFields = new LinkerHashMap();
    long sentBefore = 0;                             // bytes of the form that the server has already
    JRef<ArrayList*> storeParams = new ArrayList();  // of store requests and direct forms
    JRef<String*> getType;                           // "1": GETAPP may answer with the difference only
    int refId = 0;               // a script request's session; for RequestInterrupt the request to cancel
    int method = 2;              // 1: POST
    bool directRequest = false;  // goes to the event's directUrl with exactly its directHeaders
    bool useOwnServer = false;   // never the platform server that the own server announced
    /// Without cookies: what the client asks by itself, again and again, would keep every login alive.
    bool isOutsideSession = false;
    std::string session;  // of a form: its cookies, once a login page has ended that session
    static constexpr double UsualTimeoutSeconds = 45.0;
    double timeoutSeconds = UsualTimeoutSeconds;

    // ---- who asks
    /// Missing: the server that the app belongs to.
    JRef<OaSetInfo*> server;
    /// Whose rules for faults hold. Missing: of a request about an app, or about the client, the app whose
    /// page asks, or else that in front.
    JRef<String*> askingAppId;
    WeakRef<HtmlPage> page;                // the page, or page group, that the answer is for
    JRef<String*> pageUrl = new String();  // uniqueId of the page that asks, or an app's id
    /// What the user saw when he asked (WinManagerModule::seenNow), also where this only follows from that.
    /// Missing: what he sees now, or the app of the page that asks.
    JRef<Object*> askedOver;
    WeakRef<View> callerView;
    WeakRef<Object> formView;  // who hears the outcome: a form, an app manager, a script's callback record
    JRef<Object*> keptCaller;  // the same one, when it is to live until then, whether its page does or not
    std::shared_ptr<UnderWay> underWay;
    WeakRef<Object> storeCallback;
    bool scriptRequest = false;  // the answer belongs to an "Ajax" script object
    bool isHandedOn = false;     // USERREGISTER: the device, to another user
    bool isUnasked = false;      // a "setInterval" sends it, without progress: nobody takes it for done
    bool isQuery = false;        // a form that says so itself, as a search does: it may be sent again

    // ---- what the user sees meanwhile
    bool background = false;  // no progress page, no alerts
    bool backgroundDownload = false;
    JRef<String*> nativeUrl;  // where a package of the native store lies; null for any other app
    bool showProgress = true;
    bool isByChoice = false;     // GETAPP: the user may do without, also once it has begun
    bool quietProgress = false;  // a script's download: reports to its callback record

    // ---- what becomes of the answer
    signed char targetFlag = 1;                 // a LinkTarget
    JRef<String*> pageLocation = new String();  // folder of the address that is asked for
    int linkData = 0;  // above 0: the number of the page group's child that the answer fills
    bool imageRequest = false;
    bool pageFlag = true;                        // an image answer goes to the document preview
    JRef<String*> pageParam = new String();      // key under which the image cache waits for the answer
    std::shared_ptr<SubmitFormEvent> formEvent;  // the form whose answer is to be previewed
    bool openAfterDownload = false;
    std::unique_ptr<EventObj> nextEvent;  // goes on after a version query that allows it
    bool extraFlag = false;               // nextEvent goes to the connection module, not to the windows
    bool isAppClosed = false;             // or has begun anew: what the answer brings isn't opened
    bool isAskerClosed = false;           // the app whose rules would hold, where no page waits

    // ---- handed back with the answer
    JRef<String*> tagText;  // the requester's own text; GETAPP: the app's version
    int responseEventType = -1;
    JRef<String*> responseTag = new String();
    int64_t pushIdentifier = 0;
    JRef<String*> channelId = new String();
    JRef<HashMap*> extra;
};
