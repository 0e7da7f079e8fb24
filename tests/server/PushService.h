// The push service and the platform's channels, for one client: messages wait here until it fetches them.
#pragma once

#include <atomic>
#include <map>
#include <mutex>
#include <optional>
#include <set>

#include "Exchange.h"
#include "Packages.h"

namespace standin {

class PushService {
  public:
    struct Message {
        std::string id = {};  // empty: the next free one
        std::string title = {}, app = {}, channel = {}, page = {};
        std::string identifier = {}, operation = {}, parameter = {};
        Files attachment = {};
    };

    /// Until then clients are told of no push service, and don't ask it.
    void offer() { isOffered_ = true; }
    bool isOffered() const { return isOffered_; }

    /// Answers its id; an empty text for a message on a channel that its app hasn't subscribed to.
    std::string send(Message message);
    /// None for a request that is somebody else's.
    std::optional<Answer> answer(const Request& request);

  private:
    Answer parameters(const Request& request) const;
    Answer channels(const Request& request);
    Answer subscribe(const Request& request);
    Answer list(const Request& request) const;
    Answer attachment(const std::string& id) const;

    std::atomic<bool> isOffered_ = false;
    std::mutex mutex_;
    std::vector<Message> messages_;
    long lastId_ = 0;
    std::map<std::string, std::set<std::string>> subscriptions_;  // channels by app
};

/// A message from lines "name: value". What follows an empty line is its text, and is put with the title into
/// the page that comes as its attachment.
PushService::Message parseMessage(const std::string& text, const std::string& pageTemplate);

}  // namespace standin
