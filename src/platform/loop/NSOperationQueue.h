// A queue that runs operations in order, so many at a time: worker functions, uploads, downloads. It can be
// filled, listed and cancelled from any thread; operations start and end on the main thread.
#pragma once

#include <atomic>
#include <functional>
#include <memory>
#include <mutex>
#include <vector>

#include "platform/base/WeakRef.h"

class NSOperationQueue;

class NSOperation : public std::enable_shared_from_this<NSOperation> {
  public:
    virtual ~NSOperation() = default;
    bool isExecuting() const { return state_ == Executing; }
    bool isFinished() const { return state_ == Finished; }
    bool isCancelled() const { return cancelled_; }
    /// A waiting operation never starts; a running one ends as soon as it can.
    virtual void cancel();

  protected:
    /// Begins the work and returns; finish() is to be called when it is over, also after cancel().
    virtual void start() = 0;
    void finish();
    /// Called in place of start() when it was cancelled while it waited. Main thread.
    virtual void endedUnstarted() {}

  private:
    friend class NSOperationQueue;
    enum State { Waiting, Executing, Finished };
    std::atomic<State> state_{Waiting};
    std::atomic<bool> cancelled_{false};
    std::function<void()> finished_;  // tells the queue
};

/// An operation that runs a function on a thread of its own.
class NSBlockOperation : public NSOperation {
  public:
    explicit NSBlockOperation(std::function<void()> work) : work_(std::move(work)) {}

  protected:
    void start() override;

  private:
    std::function<void()> work_;
};

class NSOperationQueue : public Weakable {
  public:
    virtual ~NSOperationQueue();

    void addOperation(const std::shared_ptr<NSOperation>& operation);
    void addOperationWithBlock(std::function<void()> work);
    /// All that wait or run, in the order in which they were added.
    std::vector<std::shared_ptr<NSOperation>> operations() const;
    int operationCount() const;
    void cancelAllOperations();

    /// How many run at a time; 1 unless set. Can be changed while the queue runs.
    int maxConcurrentOperationCount() const;
    void setMaxConcurrentOperationCount(int count);

  protected:
    /// The last operation has ended. Main thread.
    virtual void becameEmpty() {}

  private:
    void startNext();
    void ended(const std::shared_ptr<NSOperation>& operation);

    mutable std::mutex mutex_;
    std::vector<std::shared_ptr<NSOperation>> operations_;
    int width_ = 1;
};
