// Uploads background jobs one at a time. What the server already got of an earlier try isn't sent again; the
// jobs' screen and store hear how it goes, and the user is told when a job is done.
#pragma once

#include <deque>
#include <map>
#include <memory>
#include <optional>
#include <set>

#include "conn/background/BackgroundTaskItem.h"
#include "conn/background/BgServiceStatus.h"
#include "event/SentBefore.h"
#include "platform/loop/Moment.h"
#include "platform/net/HttpQueue.h"
#include "platform/net/Reachability.h"

/// Posted after a script has added or removed jobs.
inline constexpr const char* BackgroundJobsChanged = "BackgroundJobsChanged";

/// The screen that lists the jobs. It hears on the main thread.
class BackgroundJobWatcher {
  public:
    /// A job's request has started, or ended with the result and end time of the record.
    virtual void uploadTableViewCell(const BgServiceStatus& status, bool isStart) = 0;
    virtual void updateUploadProgress(long sent, long total, int requestId) = 0;

  protected:
    ~BackgroundJobWatcher() = default;
};

class BackgroundTask : public Weakable, public HttpRequestDelegate {
  public:
    static BackgroundTask* backgroundTaskInstance();
    static void releaseBackgroundTaskInstance();
    void setWatcher(WeakRef<BackgroundJobWatcher> watcher) { watcher_ = watcher; }

    /// Sends the stored jobs that haven't arrived yet, or stops all uploads when there is no network.
    void startProcessBackgroundTasks();
    /// The number of a new job.
    int createHTTPRequestID();
    bool isCanSendRequest(bool onlyWifi);
    void processBackgroundTaskHTTPRequestInfo(const JRef<BackgroundTaskItem*>& job);
    /// Sends what an outage has held up, as the user is back, perhaps after a sleep of the machine.
    void comeToFront();
    /// Being prepared, waiting or running.
    bool isInProcessQueue(int requestId);
    /// What the page gets for a job that needs no second one; none for a new one. -1: the same contents are
    /// on their way to the same address now, or wait since this very moment, made by another script, and
    /// nothing else was sent there since but by timers, so the user has tapped twice. Or the number of the
    /// one that waits, when he was told that it could not be sent and sends it again: that one takes over the
    /// headers if the server wanted a new login. The job has its own files already, and isn't stored yet. The
    /// number of the run is JScript's.
    std::optional<int> isProcessing(const BackgroundTaskItem& job, int run, bool isByTimer);
    /// Writes into a stored job's record whether it runs now, and how far it has come.
    void addProgress(BgServiceStatus& job);
    /// The user gives the job up, with its files: it isn't sent any more. False when it couldn't be removed.
    bool removeJob(int requestId);

    /// A server has answered a request of any kind: jobs that had found nobody there are sent. The network
    /// says nothing of a VPN that has come back.
    static void hearFrom(const NSURL& server);

  private:
    struct Upload;
    BackgroundTask();
    void cancelRequest(int requestId);
    /// Sends those that an outage has held up; what was refused stays so. Called when it may have passed:
    /// when the client comes to the front, when another job has arrived, when the network has changed or the
    /// machine may have slept under one, and once an hour.
    void tryAgain();
    void tryAgainLater();
    void resend(const BgServiceStatus& job);
    bool isWaiting(int requestId) const;
    double ageOf(const BgServiceStatus& job);
    void prepareNext();
    void prepare(const JRef<BackgroundTaskItem*>& job);
    /// The job that it sends.
    static std::shared_ptr<Upload> uploadOf(HttpRequest& request);
    void send(const std::shared_ptr<Upload>& upload);
    void keepToWifi();
    void requestStarted(HttpRequest& request) override;
    void requestSentBytes(HttpRequest& request, int64_t bytes) override;
    void requestFinished(HttpRequest& request) override { requestBackgroundTaskDone(request); }
    void requestFailed(HttpRequest& request) override { requestBackgroundTaskDone(request); }
    void holdBack(const NSURL& server);
    void requestBackgroundTaskDone(HttpRequest& request);
    void finish(const Upload& upload, BgServiceStatus& status, int noticeKind);
    std::shared_ptr<HttpRequest> findRequest(int requestId);

    HttpQueue queue_;
    Reachability defaultHostReach_;
    WeakRef<BackgroundJobWatcher> watcher_;
    std::deque<JRef<BackgroundTaskItem*>> waiting_;
    std::map<int, JRef<BackgroundTaskItem*>> preparing_;
    std::set<int> givenUp_;
    std::set<std::pair<std::string, int>> silent_;  // hosts and ports where jobs have found nobody
    /// What this run knows of an open job.
    struct Notes {
        std::optional<Moment> made;   // none: in an earlier run
        int script = 0;               // the run that has made it
        std::string told;             // to the user, so that the next failure isn't news
        bool isTakenForLost = false;  // by the user, who was told so: the same again is no second order
        bool isLoggedOut = false;     // the server's last answer was that
        bool isPartlySent = false;    // the connection has ended on the way, as it may have in an earlier run
    };
    std::map<int, Notes> notes_;
    SentBefore::ByAddress sentTo_;
    bool isWorthARound_ = false;  // what stood in the way of open jobs may have passed
};
