#include "platform/net/HttpNetwork.h"

#include <algorithm>

#include "platform/net/HttpTransfer.h"

namespace {

constexpr int longestPause = 250;  // milliseconds between two looks at transfers that may hang

}  // namespace

HttpNetwork& HttpNetwork::shared() {
    static HttpNetwork network;  // ends its thread before the libraries under it are cleaned up
    return network;
}

HttpNetwork::HttpNetwork() {
    curl_global_init(CURL_GLOBAL_DEFAULT);
    multi_ = curl_multi_init();
    thread_ = std::thread([this] { run(); });
}

HttpNetwork::~HttpNetwork() {
    call([this] { stopping_ = true; });
    thread_.join();
}

void HttpNetwork::call(std::function<void()> job) {
    {
        std::lock_guard lock(mutex_);
        jobs_.push_back(std::move(job));
    }
    curl_multi_wakeup(multi_);
}

void HttpNetwork::add(const std::shared_ptr<HttpTransfer>& transfer) {
    call([this, transfer] {
        transfer->lastActivity_ = RunLoop::machineTime();
        transfer->leaveConnectionsFromBeforeSleep();
        running_.push_back(transfer);
        curl_multi_add_handle(multi_, transfer->easy_);
    });
}

void HttpNetwork::cancel(const std::shared_ptr<HttpTransfer>& transfer) {
    call([this, transfer] {
        transfer->cancelled_ = true;
        remove(*transfer, CURLE_ABORTED_BY_CALLBACK);
    });
}

void HttpNetwork::resume(const std::shared_ptr<HttpTransfer>& transfer) {
    call([this, transfer] {
        const bool runs = std::find(running_.begin(), running_.end(), transfer) != running_.end();
        if (!runs || !transfer->paused_) return;
        transfer->paused_ = false;
        transfer->lastActivity_ = RunLoop::machineTime();
        curl_easy_pause(transfer->easy_, CURLPAUSE_CONT);
    });
}

void HttpNetwork::remove(HttpTransfer& transfer, CURLcode code) {
    const auto it =
        std::find_if(running_.begin(), running_.end(),
                     [&](const std::shared_ptr<HttpTransfer>& known) { return known.get() == &transfer; });
    if (it == running_.end()) return;
    const std::shared_ptr<HttpTransfer> kept = *it;
    running_.erase(it);
    curl_multi_remove_handle(multi_, kept->easy_);
    kept->ended(code);
}

void HttpNetwork::endWhatHangs() {
    const double now = RunLoop::machineTime();
    for (const auto& transfer : std::vector(running_)) {
        if (!transfer->isIdleTooLong(now)) continue;
        transfer->timedOut_ = true;
        remove(*transfer, CURLE_OPERATION_TIMEDOUT);
    }
}

void HttpNetwork::run() {
    while (!stopping_) {
        std::vector<std::function<void()>> jobs;
        {
            std::lock_guard lock(mutex_);
            jobs.swap(jobs_);
        }
        for (const auto& job : jobs) job();
        if (stopping_) return;

        int left = 0;
        curl_multi_perform(multi_, &left);
        while (const CURLMsg* message = curl_multi_info_read(multi_, &left)) {
            if (message->msg != CURLMSG_DONE) continue;
            void* transfer = nullptr;
            curl_easy_getinfo(message->easy_handle, CURLINFO_PRIVATE, &transfer);
            remove(*static_cast<HttpTransfer*>(transfer), message->data.result);
        }
        endWhatHangs();
        curl_multi_poll(multi_, nullptr, 0, running_.empty() ? 60000 : longestPause, nullptr);
    }
}
