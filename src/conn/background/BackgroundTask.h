// Uploads background jobs one at a time. What the server already got of an earlier try isn't sent again; the
// jobs' screen and store hear how it goes, and the user is told when a job is done.
#pragma once

#include <map>
#include <memory>
#include <set>

#include "conn/background/BackgroundTaskItem.h"
#include "conn/background/BgServiceStatus.h"
#include "platform/net/HttpQueue.h"
#include "platform/net/Reachability.h"

/// The store and the screen of background jobs.
class BackgroundJobs {
  public:
    virtual ~BackgroundJobs() = default;
    /// The largest id in the store; -1 when it is empty.
    virtual int getCurrentMaxRequestId() { return -1; }
    virtual void updateBackgroundTask(const JRef<BgServiceStatus*>&) {}
    /// Hands every stored job that isn't queued to the uploader.
    virtual void startProcessBackgroundTasks() {}
    virtual void uploadTableViewCell(const JRef<BgServiceStatus*>&, bool /*started*/) {}
    virtual void updateUploadProgress(long /*sent*/, long /*total*/, int /*requestId*/) {}
    virtual void openScreen() {}
};

class BackgroundTask : public Weakable, public HttpRequestDelegate {
  public:
    static BackgroundTask* backgroundTaskInstance();
    static void releaseBackgroundTaskInstance();
    /// Not owned; null: jobs run, but nobody keeps or shows them.
    void setJobs(BackgroundJobs* jobs);

    /// Starts the stored jobs, or stops all uploads when there is no network.
    void startProcessBackgroundTasks();
    void openBgServiceManagerUI() { jobs_->openScreen(); }
    /// The number of a new job.
    int createHTTPRequestID();
    bool isCanSendRequest(bool onlyWifi);
    void processBackgroundTaskHTTPRequestInfo(const JRef<BackgroundTaskItem*>& job);
    /// Being prepared, waiting or running.
    bool isInProcessQueue(int requestId);
    /// Running now, by the id of its content.
    bool isProcessing(const JRef<String*>& formSubmitId);
    /// The user gives the job up: what was kept of it goes too.
    void cancelRequest(int requestId);

  private:
    struct Upload;
    BackgroundTask();
    void send(const std::shared_ptr<Upload>& upload);
    void requestStarted(HttpRequest& request) override;
    void requestSentBytes(HttpRequest& request, int64_t bytes) override;
    void requestFinished(HttpRequest& request) override { requestBackgroundTaskDone(request); }
    void requestFailed(HttpRequest& request) override { requestBackgroundTaskDone(request); }
    void requestBackgroundTaskDone(HttpRequest& request);
    std::shared_ptr<HttpRequest> findRequest(int requestId);

    HttpQueue queue_;
    Reachability defaultHostReach_;
    BackgroundJobs* jobs_;
    std::map<int, JRef<BackgroundTaskItem*>> preparing_;
    std::set<int> givenUp_;
    int currentHttpRequestId_ = 0;
};
