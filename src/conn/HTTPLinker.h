// Carries request records over the wire: builds the native request of each, takes the answer as it arrives,
// and hands the finished or failed answer to the record. The first request of a run travels alone, later ones
// up to four at a time.
#pragma once

#include <array>
#include <optional>
#include <string>
#include <string_view>

#include "conn/request/HttpReqInfo.h"
#include "platform/loop/Moment.h"
#include "platform/net/HttpQueue.h"

class HTTPLinker : public Weakable, public HttpQueueDelegate {
  public:
    static HTTPLinker* getInstance();
    static void releaseInstance();

    void processHTTPRequest(const JRef<HttpReqInfo*>& record);
    /// The record has another address now, which counts unless the request is on its way.
    void takeAddress(const HttpReqInfo& record);
    /// The same for a session of its own.
    void takeSession(const HttpReqInfo& record);
    /// Ends the request without a word about it; the record must have left the list of pending ones.
    void cancel(HttpReqInfo& record);
    /// Drops everything.
    void networkQueueCancelAll();

    /// Scrambles bytes, or reads scrambled ones, from where the record's key position stands.
    static std::string getDataWithSecretKey(std::string_view bytes, HttpReqInfo& record);

  private:
    HTTPLinker();
    void networkQueueInitialization();
    HttpQueue& queueOf(const HttpReqInfo& record);
    std::array<HttpQueue*, 8> sideQueues() {
        return {&errands_, &downloads_, &apps_, &scriptFiles_, &pictures_, &albums_, &charts_, &attachments_};
    }
    /// Puts the body in place, that of a form or any other.
    void processFormSubmitData(HttpRequest& request, HttpReqInfo& record);

    void requestReceivedResponseHeader(HttpRequest& request) override;
    void requestReceivedData(HttpRequest& request, std::string_view bytes) override;
    void requestSentBytes(HttpRequest& request, int64_t bytes) override;
    void requestFinished(HttpRequest& request) override;
    void requestFailed(HttpRequest& request) override;

    JRef<HttpReqInfo*> getRequestInfoByRequest(HttpRequest& request);
    void let4RequestsRun();
    /// Whether the platform has answered: until then its requests travel one by one.
    bool hasSession() const { return networkQueue_.maxConcurrentOperationCount() > 1; }
    void readKeepCookie(const HttpRequest& request, OaSetInfo& server);
    void keepCookies(const HttpRequest& request);
    void chooseResponseFile(HttpRequest& request, HttpReqInfo& record);
    void chooseFileName(const HttpRequest& request, HttpReqInfo& record);
    void continueFile(HttpRequest& request, HttpReqInfo& record);
    void reportReceived(HttpRequest& request, const JRef<HttpReqInfo*>& record, long currentSize);
    void askWherePlatformIs(const HttpReqInfo& record);
    /// Tells whoever waits that nothing came.
    void fail(const JRef<HttpReqInfo*>& record, const RequestOutcome& outcome);

    HttpQueue networkQueue_;
    HttpQueue errands_;  // what nobody sees, as scripts' data: no page waits behind these
    // These may take long, or be many: nothing else waits behind them.
    HttpQueue downloads_, apps_, scriptFiles_, pictures_, albums_, charts_, attachments_;
    HttpQueue farewells_;  // to a server that is left, perhaps because it is silent: nothing waits for these
    std::optional<Moment> sought_;  // when the platform was last looked for
    int fileMark_ = 0;              // numbers the files of answers that nobody names
};

/// The headers that tell the platform who asks: user, device and client.
void addDefaultHeadersToRequest(HttpRequest& request, const OaSetInfo& server);
