// The platform's side of the protocol: what each "cmd" is answered with from the folder's apps, pages and
// files. Everything in the folder is read anew for each request, so it can be changed while the server runs.
#pragma once

#include <atomic>
#include <map>
#include <mutex>
#include <string>

#include "Exchange.h"
#include "PushService.h"

namespace standin {

class Platform {
  public:
    explicit Platform(std::string root) : root_(std::move(root)) {}

    Answer answer(const Request& request);
    /// The request with its body unscrambled.
    Request readable(const Request& request) const;
    void setKey(const std::string& key) { key_ = key; }
    /// From now on clients are told that usage reports are wanted.
    void takeStatistics() { takesStatistics_ = true; }
    PushService& push() { return push_; }

    /// A connection ended in the middle of this upload; a resumable one can go on later.
    void keepPart(const Request& request);
    void forgetClients();
    /// Keeps what clients have fetched in this file, over restarts of the server.
    void rememberIn(const std::string& file);
    /// The whole bytes of the resumable uploads that are complete.
    std::map<std::string, std::string> uploads() const;

  private:
    Answer answerCommand(const std::string& cmd, const Request& request);
    Answer appList(const Request& request) const;
    Answer app(const Request& request);
    Answer storeApps(const std::string& cmd, const Request& request) const;
    Answer storePackage(const Request& request) const;
    Answer storeFile(const std::string& address) const;
    Answer latestApp(const Request& request) const;
    Answer latestClient(const Request& request);
    Answer page(const Request& request) const;
    Answer download(const Request& request) const;
    Answer submit(const Request& request);
    Answer submitState(const Request& request) const;
    Answer job(const Request& request);
    Answer preview(const Request& request) const;
    Answer ajax(const Request& request);
    Answer file(const std::string& path, const Request& request);
    /// The file of the folder that the client gets at this path, if possible in its language; empty: none.
    std::string served(const std::string& path, const Request& request) const;
    /// A file of the folder as this client is to see it.
    std::string read(const std::string& path, const Request& request) const;
    std::string prepare(const std::string& name, const std::string& content, const Request& request) const;
    void store(const Request& request);
    /// The version that a client is to see: the first that it hasn't fetched, else the last.
    std::string offeredVersion(const std::string& appId) const;
    bool scrambles(const Request& request) const;

    const std::string root_;
    std::string key_;
    std::atomic<bool> hasToldClientVersion_{false};  // in this session
    std::atomic<bool> takesStatistics_{false};
    PushService push_;
    mutable std::mutex mutex_;
    bool wasDemo_ = false;                      // of the last question for the client's version
    std::map<std::string, std::string> parts_;  // by upload id
    std::map<std::string, std::string> uploads_;
    std::map<std::string, size_t> fetched_;  // packages of an app
    std::string memory_;                     // the file that keeps them
};

}  // namespace standin
