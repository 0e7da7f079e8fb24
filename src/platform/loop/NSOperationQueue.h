// A queue that runs operations in order, so many at a time: worker functions, uploads, downloads. It can be
// filled, listed and cancelled from any thread; operations start and end on the main thread.
#pragma once

#include <atomic>
#include <functional>
#include <memory>
#include <mutex>
#include <vector>

#include "platform/base/WeakRef.h"

class NSOperation : public std::enable_shared_from_this<NSOperation> {
  public:
    virtual ~NSOperation() = default;
    bool isExecuting() const { return state_ == Executing; }
    bool isFinished() const { return state_ == Finished; }
    bool isCancelled() const { return cancelled_; }
    /// A waiting operation never starts; a running one ends as soon as it can. Any thread.
    virtual void cancel();

  protected:
    /// Starts it outside any queue. Main thread.
    void run();
    /// Begins the work and returns; finish() is to be called on the main thread when it is over, also after
    /// cancel().
    virtual void start() = 0;
    void finish();
    /// Called in place of start() when it was cancelled while it waited. Main thread.
    virtual void endedUnstarted() {}

  private:
    friend class NSOperationQueue;
    enum State { Waiting, Executing, Finished };
    std::atomic<State> state_{Waiting};
    std::atomic<bool> cancelled_{false};
    std::function<void()> lookAgain_;  // makes the queue see that the state has changed; any thread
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
    NSOperationQueue();
    /// Cancels what is left.
    virtual ~NSOperationQueue();

    void addOperation(const std::shared_ptr<NSOperation>& operation);
    void addOperationWithBlock(std::function<void()> work);
    /// The queue knows it no longer; one that runs goes on.
    void letGo(const NSOperation& operation);
    /// All that wait or run, in the order in which they were added.
    std::vector<std::shared_ptr<NSOperation>> operations() const;
    void cancelAllOperations();

    /// How many run at a time; 1 unless set. Can be changed while the queue runs.
    int maxConcurrentOperationCount() const;
    void setMaxConcurrentOperationCount(int count);

  protected:
    /// The last operation has ended. Main thread.
    virtual void becameEmpty() {}

  private:
    struct State {
        std::mutex mutex;
        std::vector<std::shared_ptr<NSOperation>> operations;
        int width = 1;
        NSOperationQueue* queue = nullptr;  // none once the queue is gone; main thread
    };
    static void advance(const std::shared_ptr<State>& state);
    std::shared_ptr<State> state_;
};
