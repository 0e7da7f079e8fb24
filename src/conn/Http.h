// The connection layer's view of the server: its address and ports, the numbers and URLs of requests, and
// the list of those that wait for their answer.
#pragma once

#include <functional>
#include <map>
#include <optional>
#include <set>
#include <string>
#include <vector>

#include "conn/request/HttpReqInfo.h"
#include "platform/loop/Moment.h"
#include "platform/loop/RunLoop.h"

class OaSetInfo;
class NSHTTPCookieStorage;

class Http : public Weakable {
  public:
    static Http* getInstance();
    static void releaseInstance();

    /// Turns to the server whose settings are in force.
    void parametersInitialization();
    /// Whether that is the one that these settings name.
    bool isFor(const OaSetInfo& server) const;
    /// Servers that have heard of the client, and not yet that it leaves: the company's, the demo centre's.
    const std::vector<JRef<OaSetInfo*>>& greetedServers() const { return greeted_; }
    /// Those with which the server's apps ask, whomever they ask.
    static NSHTTPCookieStorage& cookiesOf(const OaSetInfo& server);
    /// The session with this server is about to end. Forms that still wait belong to the user who has sent
    /// them.
    void leaveFormsTheirSession(const OaSetInfo& server);

    void processHTTPRequestID(const JRef<HttpReqInfo*>& request);
    void processHTTPRequestURL(const JRef<HttpReqInfo*>& request);
    /// Sends a record that is complete.
    void processHTTPRequestInfo(const JRef<HttpReqInfo*>& request);
    /// At the server in force.
    JRef<ByteStream*> getHTTPRequestURL(int requestType, bool useOwnServer);
    /// Its own address without a path.
    JRef<ByteStream*> getStoreHTTPRequestURL(bool https);

    void addInfoToRequestList(const JRef<HttpReqInfo*>& request);
    JRef<HttpReqInfo*> getInfoByRequestID(int requestId);
    /// The only way out of the list, but for a reset: whoever waits for the request hears how it has ended.
    void removeInfoByRequestID(int requestId, const RequestOutcome& outcome);
    /// The pages that the app waits for don't open it again; what it has sent goes on. One that has closed
    /// itself may have made room for the page that the user still waits for.
    void appClosed(const JRef<String*>& appId, bool byItsPages);
    /// Somebody else may use the app from now on: nothing opens there that its old pages have asked for. What
    /// they have sent goes on.
    void appStartsAnew(const JRef<String*>& appId);
    /// The first pending request of that kind, or null.
    JRef<HttpReqInfo*> findRequest(const std::function<bool(const HttpReqInfo&)>& isMeant) const;
    /// What the user downloads by that key, also while its server has yet to answer; null for a script's.
    JRef<HttpReqInfo*> findDownload(const JRef<String*>& key, bool openAfterwards) const;
    /// Whether an answer is being written into this file, by another request than the one given.
    bool isWriting(const std::string& path, const HttpReqInfo* asking = nullptr) const;

    /// Asks the server quietly who it is, where its platform lies and whether there is a newer client.
    static void askServer();
    /// It hasn't told: it is asked again after a while, each time a longer one.
    void askServerLater();
    /// Now, if it still owes the answer, or where its push messages are: something has changed that may have
    /// kept it back, such as the network or the user's registration.
    void askServerAgain();
    void serverHasAnswered();
    /// The server has announced other addresses: pending requests get their URL again.
    void reset();
    /// The settings have changed: tells the old server that the client leaves, drops all requests and asks
    /// for the push parameters again. Who looks into the demo centre, or comes back, leaves apps open, and so
    /// doesn't leave their server.
    void resetNetworkInfo(bool background);
    void processResetNetwork(bool staysLoggedIn = false);
    /// Somebody else uses the client from now on: whoever was logged in is so nowhere any more, not even by
    /// an answer that is still on its way, and nobody gets what he has waited for. What he has sent goes on.
    void forgetUser();

    /// Apps that have talked to the server and must say when they leave.
    std::set<std::string> openSessions;
    /// By app: the version query whose user waits for the app, while the update that it found is under way.
    std::map<std::string, JRef<HttpReqInfo*>> awaitedApps;
    /// By app: the newest version as the server calls it, and as the package says that has come since.
    struct AnnouncedVersion {
        std::string version;
        std::optional<std::string> packaged;
        /// When that has come. For a day it isn't fetched again: somebody has forgotten to raise the version
        /// in the package, or has announced it before that lay there.
        Moment since = {};
        bool isOptional = false;  // the server leaves it to the user
        /// Who has asked: see RequestFields. The update stays with him.
        JRef<String*> askingPage = new String();
        JRef<String*> askingAppId = {};
        JRef<Object*> askedOver = {};
    };
    std::map<std::string, AnnouncedVersion> announcedVersions;
    /// What the server has said to the user about the client: a look that he hasn't asked for says it once.
    std::set<std::string> toldOfClient;

  private:
    Http() = default;

    // The record that was in force, and the settings that it had then: who leaves a server tells that one.
    JRef<OaSetInfo*> server_, knownAs_;
    std::vector<JRef<HttpReqInfo*>> pendingRequests_;  // in the order in which they were sent
    int nextRequestId_ = 1;
    std::vector<JRef<OaSetInfo*>> greeted_;
    static constexpr double FirstPause = 30, LongestPause = 3600;  // seconds
    double pause_ = FirstPause;
    RunLoop::CallId nextQuestion_ = 0;  // none: it has told, or is being asked
};
