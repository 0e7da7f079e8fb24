// The event with which every part of the client asks for something from a server. It goes to the connection
// module, which copies it into a request record (HttpReqInfo); the fields of the same names mean the same.
#pragma once

#include <memory>

#include "event/EventObj.h"
#include "os/base/ArrayList.h"
#include "os/base/ByteStream.h"
#include "os/base/HashMap.h"
#include "os/base/LinkerHashMap.h"
#include "os/base/String.h"
#include "platform/base/WeakRef.h"

class HtmlPage;
class SubmitFormEvent;
class View;

/// What the server is asked for. The names are sent as the header "cmd".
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

class HttpReqEvent : public EventObj {
  public:
    static constexpr int Type = 22;

    /// Without an app: the sender sets appId, else the request is dropped.
    HttpReqEvent() : EventObj(Type) {}
    /// The app id is copied; a missing one becomes the empty text.
    HttpReqEvent(const JRef<String*>& app, int type)
        : EventObj(Type), requestType(type), appId(newString(cText(app))) {}

    int refId = 0;        // a script request's session; for RequestInterrupt the request to cancel
    int requestType = 0;  // an HttpRequestType
    JRef<ByteStream*> body = new ByteStream();
    JRef<String*> pageUrl = new String();  // uniqueId of the page that asks
    JRef<LinkerHashMap*> params = new LinkerHashMap();
    JRef<String*> appId;
    JRef<String*>
        tagText;  // the requester's own text, handed back with the answer; GETAPP: the app's version
    JRef<String*> extraText = new String();
    JRef<String*> getType;                      // "1": GETAPP may answer with the difference only
    std::unique_ptr<EventObj> nextEvent;        // goes on after a version query that allows it
    bool extraFlag = false;                     // nextEvent goes to the connection module, not to the windows
    JRef<String*> pageLocation = new String();  // folder of the address that is asked for
    WeakRef<View> callerView;
    WeakRef<HtmlPage> page;      // the page, or page group, that the answer is for
    signed char targetFlag = 1;  // a LinkTarget
    JRef<LinkerHashMap*> formHeaders = new LinkerHashMap();
    JRef<LinkerHashMap*> formFields = new LinkerHashMap();
    bool pageFlag = true;                    // an image answer goes to the document preview
    JRef<String*> pageParam = new String();  // key under which the image cache waits for the answer
    bool openAfterDownload = false;
    bool quietProgress = false;  // a script's download: reports to its callback record
    bool background = false;     // no progress page, no alerts
    int method = 2;              // 1: POST
    bool showProgress = true;
    bool directRequest = false;  // goes to directUrl with exactly directHeaders
    JRef<ByteStream*> directUrl = new ByteStream();
    JRef<LinkerHashMap*> directHeaders = new LinkerHashMap();
    int responseEventType = -1;                      // handed back in the HttpRspEvent
    JRef<ArrayList*> storeParams = new ArrayList();  // of store requests and direct forms
    std::shared_ptr<SubmitFormEvent> formEvent;      // the form whose answer is to be previewed
    bool imageRequest = false;
    WeakRef<Object> formView;  // who hears the outcome: a form, an app manager, a script's callback record
    int pushIdentifier = 0;
    JRef<String*> channelId = new String();
    bool backgroundDownload = false;
    bool backgroundSubmit = false;
    bool scriptRequest = false;  // the answer belongs to an "Ajax" script object
    bool useOwnServer = false;   // never the platform server that the own server announced
    WeakRef<Object> storeCallback;
    int linkData = 0;       // above 0: the number of the page group's child that the answer fills
    bool urlGiven = false;  // goes to givenUrl with the headers of its type
    bool extraFlag2 = false;
    int extraInt = 0;
    JRef<String*> givenUrl = new String();
    JRef<String*> responseTag = new String();
    JRef<HashMap*> extra;
    double timeoutSeconds = 45.0;
};
