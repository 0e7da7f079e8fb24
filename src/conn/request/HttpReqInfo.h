// The record of one server request, from the event that asks for it to the last handler of its answer. What
// is asked for and by whom stands in RequestFields, how it goes over the wire in WireForm, what has come in
// HttpAnswer; this class leads from each to the next.
//
// RequestTable.cpp has a row for each request type. The builders that it names are in HttpReqInfoBuilders.cpp
// and HttpReqInfoForms.cpp, what it does with answers in the files named after them; HttpReqInfoEnd.cpp sorts
// the answers and tells how a request has ended.
#pragma once

#include <functional>
#include <string>

#include "conn/HttpResponseProgressInfo.h"
#include "conn/PreviewDataInfo.h"
#include "conn/request/HttpAnswer.h"
#include "conn/request/WireForm.h"
#include "event/HttpReqEvent.h"

enum class Hearer;
struct AppPackage;
namespace Utils {
struct FaultyRequest;
}

/// How a request has ended.
struct RequestOutcome {
    enum How {
        Answered,
        Failed,       // no answer came, or one that says no more than that
        Interrupted,  // by the user, or by the view that asked
        Dropped       // with all others: the client turns to another server
    } how = Answered;
    std::string reason = {};  // of a failure, for the user; empty when the server was silent
    bool isTold = false;      // the user has heard it in the server's own words, or wants no word
    bool isAway = false;      // a proxy has answered that nobody is there, or a network that wants a login
    bool isNothingThere = false;  // the server has said so
};

class HttpReqInfo : public Object, public RequestFields, public WireForm, public HttpAnswer {
  public:
    HttpReqInfo();
    ~HttpReqInfo() override;

    int sourceModule = ModuleNone;
    bool hadCaller = false;       // formView was set; empty now, it has gone
    std::string origin;           // whose it was when it was asked for
    std::string user;             // who was registered then
    JRef<String*> downloadKey;    // see keyOfDownload; of that moment, too
    JRef<ByteStream*> targetUrl;  // the address behind a request for a page
    bool firstProgress = true;    // nothing was reported yet

    /// What such an answer says of its server counts for the client.
    bool isForServerInForce() const;
    /// What it says of its user counts until another one has registered.
    bool isForUserInForce() const;
    /// Names the request ("cmd") and builds its headers and body.
    void processHttpRequest();
    /// Of a file that it would have gone on with.
    void askForAll();
    /// Writes the body of a form with files; `done` follows on the main thread.
    void prepareUpload(std::function<void()> done);
    /// Tells everybody who waits for the request how it has ended. Http calls it when the request leaves its
    /// list, and nobody else does. Main thread.
    void end(RequestOutcome outcome);
    /// What the bytes that have come are, by their type and by what they hold.
    int answerKind();
    /// Whether the server says that it is a file and no page.
    bool isCalledFile() const;
    /// Whether a form with these fields brings files, whose upload can go on where an earlier one stopped.
    static bool hasFile(const LinkerHashMap& formFields);
    /// Whether a page's link has asked, or what an alert leads to at once, which comes without progress.
    bool isFollowedLink() const;
    /// Whether a page is to open with the answer. A link may have led to a file, which comes without its app.
    bool isForPage() const { return requestType == RequestUrl && !imageRequest && !saveToFile; }
    /// Whether the user waits for something that opens with the answer: a page, a preview or a document.
    bool isAwaited() const {
        return openAfterDownload || requestType == RequestPreview || requestType == RequestSignature ||
               isForPage();
    }
    /// Whose rules for faults hold; null once that app has been closed, or its login would open it again.
    JRef<String*> appOfRules() const { return isAppClosed || isAskerClosed ? nullptr : askingAppId; }
    /// Whether a page sends what the user has entered or signed, or asks first how much of it is there.
    bool isForm() const {
        return requestType == RequestFormSubmit || requestType == RequestQueryFormSubmitState ||
               requestType == RequestSignatureSubmit;
    }
    /// Whether a page or the user asks, and the answer may begin a session. That to the client's own
    /// questions doesn't.
    bool mayLogIn() const {
        return requestType == RequestUrl || requestType == RequestAjax || requestType == RequestDownload ||
               requestType == RequestPreview || requestType == RequestSignature ||
               requestType == RequestUserRegister || isForm();
    }
    /// Whether a view reads the file that it has asked for, unseen by the user, as a chart does.
    bool isForView() const;
    /// Reports how far the request has come; the text is the address of a download, or missing.
    void postProgressMsgToNcView(const JRef<HttpResponseProgressInfo*>& progress,
                                 const JRef<String*>& text = nullptr);
    /// Closes the request's progress dialog.
    void postProgressEnded();

    /// The key under which a package's download is remembered: server, port, app and version.
    JRef<String*> getAppUrl() const;
    void processDownloadCache();
    /// Tells the script that asked for a download; false when no function was called.
    bool processJSDownloadFileCallBack(bool success, const JRef<String*>& path);
    void setTransactionInfo(const JRef<HttpResponseProgressInfo*>& progress, const JRef<String*>& url);

  private:
    friend class HTTPLinker;
    friend struct RequestRow;

    // Requests.
    void nameApp();
    void processGetAppListRequest();
    void processGetAppRequest();
    void processLatestClientRequest();
    void processURLReqRequest();
    void processFormSubmitRequest();
    void processDownloadRequest();
    void processAjaxReqRequest();
    void processQueryLatestAppRequest();
    void processInterruptRequest();
    void processExpandRequest();
    void processPreViewRequest();
    void processClosePush();
    void processGetPushParamsRequest();
    void processGetUpgradeClientRequest();
    void processFormSubmitStateRequest();
    void processSignatureSubmitRequest();
    void processLogUploadRequest();
    void processNativeReqRequest();
    void processFormSubmitNormalData();
    void processFormSubmitSpecialData();
    void resumePackage();
    JRef<ByteStream*> param(const char* name) const;
    /// The other one when there is none, or an empty one.
    std::string paramOr(const char* name, const char* other) const;
    void appendFileName();
    void describeDownload();

    // Answers: false when they are of no use.
    bool processGetAppListResponse();
    bool processGetAppResponse();
    bool processQueryLatestAppResponse();
    void offerUpdate(int policy, const JRef<String*>& version, const JRef<String*>& message);
    bool processClientUpdateRsp();
    bool processLatestClientFailure(const RequestOutcome& outcome);
    bool isToBeTold(const std::string& text) const;
    bool processGetUpgradeClientResponse();
    bool processRegisterResponse();
    bool processGetclinetimageResponse();
    bool processDemoCentreResponse();
    bool deleteCrashLog();
    bool processUrlResponse();
    bool processPageResponse();
    bool processImageResponse(bool isGif);
    bool processBinaryResponse();
    /// A document that the user wants to see.
    void openReceived(std::string received);
    bool processFormSubmitResponse();
    bool processFormSubmitStateResponse();
    bool processAjaxResponse();
    bool answerScript(bool isTold);
    bool processExpandResponse();
    bool processPreViewResponse();
    bool processPushResponse();
    bool processSubscribeResponse();
    bool processStoreResponse();

    // Nothing came of the request: true when the user need hear no more.
    bool nobodyWaits(const RequestOutcome&) { return true; }
    bool showNoConnection(const RequestOutcome& outcome);
    bool processGetAppListFailure(const RequestOutcome& outcome);
    bool processGetAppFailure(const RequestOutcome& outcome);
    bool processQueryLatestAppFailure(const RequestOutcome& outcome);
    bool processRegisterFailure(const RequestOutcome& outcome);
    bool processUrlFailure(const RequestOutcome& outcome);
    bool processFormSubmitFailure(const RequestOutcome& outcome);
    bool processFormSubmitStateFailure(const RequestOutcome& outcome);
    bool processDownloadFailure(const RequestOutcome& outcome);
    bool processAjaxFailure(const RequestOutcome& outcome);
    bool processExpandFailure(const RequestOutcome& outcome);
    bool processPreViewFailure(const RequestOutcome& outcome);
    bool processStoreFailure(const RequestOutcome& outcome);
    bool processPushFailure(const RequestOutcome& outcome);

    // Steps of these.
    bool isHeard(Hearer hearer, bool success);
    void readFeatures();
    void becomeFault(const std::string& reason);
    void tellUser(const RequestOutcome& outcome);
    /// Whatever is said to the user about the request goes this way, and is said when he is where it was
    /// asked for. Who has ended that app misses none of its pages, and needs no update of it. What he has
    /// sent himself he takes for done: of that he hears at once, wherever he is.
    void tellWhereAsked(const std::function<void()>& tell);
    Utils::FaultyRequest asFaulty() const;
    void processFaultResponse();
    void submitFrom(long received);
    bool processFormCallBack();
    void openQueriedApp();
    /// Nothing comes of the app's update: what is installed opens for him who waits for it. False when nobody
    /// does.
    static bool openWithoutUpdate(const JRef<String*>& appId);
    void parseQuerylatestClientRsp(const JRef<String*>& text);
    /// The package of an app has come and lies in its file.
    bool hasPackage() const;
    void processAppZipArchive(bool isQuiet);
    void installEnded(const AppPackage& package, bool installed, bool isQuiet);
    void showInstalled(bool installed, bool isNative);
    void processJSAppMagerSetupCallBack(bool success);
    /// Whoever asked for the app hears of it, once.
    void tellInstaller(bool success);
    /// The running app's update has stopped half-way: try again, or leave the app?
    void askToUpdateAgain();
    void sendPicture(const NSData& picture, bool isGif);
    bool sendFileToView(const std::string& path);
    bool openKeptDocument();
    static bool isServerSilent(const RequestOutcome& outcome) {
        return outcome.how == RequestOutcome::Failed && (outcome.reason.empty() || outcome.isAway);
    }
    /// False when half of the data is missing.
    bool sendToView(const JRef<ByteStream*>& text, const NSData& content);
    JRef<PreviewDataInfo*> previewData();
    JRef<String*> decodeResponse();
};
