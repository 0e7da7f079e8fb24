#include "platform/net/HttpQueue.h"

void HttpQueue::addRequest(const std::shared_ptr<HttpRequest>& request) {
    if (HttpQueue* former = request->queue_.get()) former->letGo(*request);
    request->queue_ = self_;
    addOperation(request);
}

std::vector<std::shared_ptr<HttpRequest>> HttpQueue::requests() const {
    std::vector<std::shared_ptr<HttpRequest>> result;
    for (const auto& operation : operations())
        if (auto request = std::dynamic_pointer_cast<HttpRequest>(operation))
            result.push_back(std::move(request));
    return result;
}

void HttpQueue::reset() {
    delegate_ = nullptr;
    cancelAllOperations();
    setMaxConcurrentOperationCount(1);
}

void HttpQueue::becameEmpty() {
    if (HttpQueueDelegate* delegate = delegate_.get()) delegate->queueFinished();
}
