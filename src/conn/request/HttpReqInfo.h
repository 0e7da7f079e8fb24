// The record of one server request, from the event that asks for it to the last handler of its answer: what
// it is, how it goes over the wire, what the caller wants done with the answer, and the answer itself.
//
// The builders of the request types are in HttpReqInfoBuilders.cpp and HttpReqInfoForms.cpp; the answers are
// sorted in HttpReqInfoDispatch.cpp and handled in the files named after them.
#pragma once

#include <functional>
#include <memory>
#include <string>

#include "conn/HttpResponseProgressInfo.h"
#include "conn/PreviewDataInfo.h"
#include "event/HttpReqEvent.h"

class HttpRequest;
class UploadFile;
struct AppPackage;

/// What kind of answer the Content-Type names.
enum HttpContentTypeId {
    ContentTypeOther = -1,
    ContentTypePng = 1,
    ContentTypeJpeg = 2,
    ContentTypeGif = 3,
    ContentTypeBinary = 4,
    ContentTypeXml = 5,
    ContentTypeJson = 6,
    ContentTypePage = 7
};

class HttpReqInfo : public Object, public RequestFields {
  public:
    HttpReqInfo();
    ~HttpReqInfo() override;

    // ---- from the event
    int sourceModule = ModuleNone;
    bool hadCaller = false;  // formView was set; empty now, it has gone

    // ---- from the parameters
    JRef<String*> photoId;
    bool isAlbum = false;
    bool isReadahead = false;
    bool isReadonly = false;
    JRef<String*> pageNum;
    JRef<String*> previewType;
    JRef<String*> previewPath;
    JRef<ByteStream*> targetUrl;  // the address behind a request for a page
    int pageSize = -1;            // of the app list; -1 asks for all
    int pageNumber = -1;

    // ---- on the wire
    int requestId = -1;  // under which Http knows it while it is pending
    JRef<ByteStream*> url = new ByteStream();
    JRef<LinkerHashMap*> headers = new LinkerHashMap();
    std::shared_ptr<UploadFile> upload;               // the body of a form with files
    JRef<ByteStream*> uploadPath = new ByteStream();  // what of it is sent
    long sentBefore = 0;                              // bytes that the server has already
    bool postAsForm = false;                          // always a POST, and with a report on what was sent
    bool scrambled = false;                           // fixed when it is sent: body and answer are scrambled
    int scramblePosition = 0;                         // how far into the key the scrambling has come
    std::weak_ptr<HttpRequest> nativeRequest;         // while it runs

    // ---- the answer
    int statusCode = -1;  // -1: none came
    JRef<LinkerHashMap*> responseHeaders = new LinkerHashMap();
    ByteStream contentType;
    JRef<ByteStream*> responseText = new ByteStream();
    std::string receivedBytes;  // what has come so far
    NSData responseData;        // nil when the answer went into a file
    long contentLength = -1;    // of the whole file
    JRef<String*> fileName;     // of a download
    bool saveToFile = false;    // the answer goes into filePath
    JRef<ByteStream*> filePath = new ByteStream();
    bool isResume = false;  // goes on with a file that an earlier download began
    bool progressShown = false;
    bool firstProgress = true;  // nothing was reported yet
    int transactionCount = 0;
    bool foundNoRoom = false;     // the file of its body or answer could not be written
    bool partIsOutdated = false;  // the rest of its file doesn't fit to the part that is there
    bool isInstalled = false;     // the app package that came is in its place

    /// Names the request ("cmd") and builds its headers and body.
    void processHttpRequest();
    /// Writes the body of a form with files; `done` follows on the main thread.
    void prepareUpload(std::function<void()> done);
    /// No answer came: tells whoever waits for one. Without a reason the server was silent.
    void processFailure(const std::string& reason = {});
    /// Whether the client asks on its own behalf, and expects no page.
    bool isOwnQuery() const;
    /// Sorts the answer and hands it on. Main thread.
    void processHttpResponse();
    static int httpContentTypeToId(const ByteStream& contentType);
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

    /// Installs the downloaded app package. Any thread; false when nothing was changed.
    bool processAppZipArchive();
    void processJSAppMagerSetupCallBack(bool success);

    /// Calls the function that the form's page gave for this outcome; 1 when there was one.
    int processFormCallBack();
    void processAjaxInterrupt();
    /// 1 when the answer is a fault, which is then shown.
    int processFaultResponse();

  private:
    friend class HTTPLinker;

    // Requests.
    void processGetAppListRequest();
    void processGetAppRequest();
    void processURLReqRequest();
    void processFormSubmitRequest();
    void processDownloadRequest();
    void processAjaxReqRequest();
    void processQueryLatestAppRequest();
    void processInterruptRequest();
    void processExpandRequest();
    void processPreViewRequest();
    void processClosePush();
    void processGetUpgradeClientRequest();
    void processFormSubmitStateRequest();
    void processSignatureSubmitRequest();
    void processNativeReqRequest(int type);
    void processFormSubmitNormalData();
    void processFormSubmitSpecialData();
    void resumePackage();
    void askToUpdateAgain();
    JRef<ByteStream*> param(const char* name) const;
    void appendFileName();

    // Answers.
    void processExpandResponse();
    void processNetworkInfo();
    void processDemoCentreResponse();
    void processRegisterResponse();
    void processWithoutContentType();
    void tellWaiting();
    void tellNothingCame() const;
    bool processByRequestType(int contentTypeId);
    void processByContentType(int contentTypeId);
    void processXmlByRequestType();
    void processStoreResponse();
    void processPageResponse();
    void processXMLResponse();
    void processImageResponse(bool isGif);
    void processBinaryResponse();
    void processAjaxResponse();
    void processAjaxJSONResponse();
    void processPreViewResponse();
    void processSignatureSubmitResponse();
    void processPushResponse(int responseEventType);
    void processClientUpdateRsp();
    void parseQuerylatestClientRsp(const JRef<String*>& text);
    void processQueryLatestAppResponse();
    void processGetUpgradeClientResponse();
    void processGetclinetimageResponse();
    void processGetAppListResponse();
    void processGetAppResponse();
    /// The package of an app has come and lies in its file.
    bool hasPackage() const;
    /// Whoever asked for the app hears of it, once.
    void tellInstaller(bool success);
    void installEnded(const AppPackage& package, bool installed);
    void processFormSubmitStateResponse();
    void sendFileToView(const std::string& path);
    JRef<PreviewDataInfo*> previewData();
    JRef<String*> decodeResponse();
};
