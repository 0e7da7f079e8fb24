// Runs web requests in order, one at a time unless widened, and tells one delegate about all of them.
#pragma once

#include "platform/net/HttpRequest.h"

class HttpQueueDelegate : public HttpRequestDelegate {
  public:
    /// The last request has ended.
    virtual void queueFinished() {}
};

class HttpQueue : public NSOperationQueue {
  public:
    HttpQueue() : self_(this) {}
    /// Hears of every request of the queue, after the request's own delegate.
    void setDelegate(WeakRef<HttpQueueDelegate> delegate) { delegate_ = delegate; }
    /// Any thread. One that runs in another queue goes on in this one, also beyond its number.
    void addRequest(const std::shared_ptr<HttpRequest>& request);
    std::vector<std::shared_ptr<HttpRequest>> requests() const;
    /// Cancels all requests, forgets the delegate and is as new.
    void reset();

  protected:
    void becameEmpty() override;

  private:
    friend class HttpRequest;
    WeakRef<HttpQueue> self_;  // made here, as requests may be added from another thread
    WeakRef<HttpQueueDelegate> delegate_;
};
