// Uploads background jobs one at a time. What the server already got of an earlier try isn't sent again; the
// jobs' screen and store hear how it goes, and the user is told when a job is done.
#pragma once

#include <atomic>
#include <memory>
#include <mutex>
#include <string>

#include "conn/background/BackgroundTaskItem.h"
#include "conn/background/BgServiceStatus.h"

class HTTPRequest;
class NSOperationQueue;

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

class BackgroundTask : public Weakable {
  public:
    static BackgroundTask* backgroundTaskInstance();
    static void releaseBackgroundTaskInstance();
    /// Not owned; null: jobs run, but nobody keeps or shows them.
    void setJobs(BackgroundJobs* jobs);
    ~BackgroundTask();

    /// Starts the stored jobs, or stops all uploads when there is no network.
    void startProcessBackgroundTasks();
    void openBgServiceManagerUI();
    /// The number of a new job.
    int createHTTPRequestID();
    bool isCanSendRequest(bool onlyWifi);
    void processBackgroundTaskHTTPRequestInfo(const JRef<BackgroundTaskItem*>& job);
    /// Waiting or running.
    bool isInProcessQueue(int requestId);
    /// Running now, by the id of its content.
    bool isProcessing(const JRef<String*>& formSubmitId);
    void cancelRequest(int requestId);

  private:
    BackgroundTask();
    struct Upload;
    void prepare(const std::shared_ptr<Upload>& upload);
    void send(const std::shared_ptr<Upload>& upload);
    void done(const std::shared_ptr<Upload>& upload);

    std::unique_ptr<NSOperationQueue> queue_;
    std::mutex taskLock_;
    BackgroundJobs* jobs_;
    int currentHttpRequestId = 0;
};
