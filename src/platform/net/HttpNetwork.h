// The network thread: runs all transfers side by side over libcurl's multi interface.
#pragma once

#include <curl/curl.h>

#include <functional>
#include <memory>
#include <mutex>
#include <thread>
#include <vector>

class HttpTransfer;

class HttpNetwork {
  public:
    static HttpNetwork& shared();
    ~HttpNetwork();

    // Any thread
    void add(const std::shared_ptr<HttpTransfer>& transfer);
    void cancel(const std::shared_ptr<HttpTransfer>& transfer);
    void resume(const std::shared_ptr<HttpTransfer>& transfer);

  private:
    HttpNetwork();
    void call(std::function<void()> job);
    void run();
    void remove(HttpTransfer& transfer, CURLcode code);
    void endWhatHangs();

    CURLM* multi_ = nullptr;
    std::vector<std::shared_ptr<HttpTransfer>> running_;
    std::mutex mutex_;
    std::vector<std::function<void()>> jobs_;
    bool stopping_ = false;
    std::thread thread_;
};
