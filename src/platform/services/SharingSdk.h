// The sharing services of other makers that pages can post to. Their apps don't exist for this system, so
// none is installed and nothing is ever reported as sent, unless a deployment or a test sets a backend.
#pragma once

#include <functional>
#include <map>
#include <memory>
#include <string>

#include "platform/base/NSData.h"
#include "platform/device/NSURL.h"

class SharingSdk {
  public:
    struct Registration {
        std::string key, secret, redirectUrl;
    };
    struct Request {
        /// "authorize", "logout", "text", "image", "webpage", "message", or the service's own name of a call.
        std::string operation;
        std::map<std::string, std::string> fields = {};
        NSData image = {}, thumbnail = {};
    };
    struct Response {
        int status = 0;     // 0 is success
        std::string token;  // of an authorisation
    };
    using Answered = std::function<void(const Response&)>;

    struct Backend {
        virtual ~Backend() = default;
        /// Answers once, later, on the main thread.
        virtual void send(const Registration& client, const Request& request, Answered answered) = 0;
        /// For a service that keeps the user's login itself.
        virtual bool isAuthorizeExpired() { return true; }
        virtual std::string installUrl() { return {}; }
        /// Whether the address was an answer of the service.
        virtual bool handleOpenURL(const NSURL&) { return false; }
    };

    static SharingSdk& chat();
    static SharingSdk& microblog();
    static SharingSdk& tencentMicroblog();
    /// None: not installed. The registration is forgotten.
    void setBackend(std::shared_ptr<Backend> backend);

    void registerApp(Registration client) { client_ = std::move(client); }
    bool isInstalled() const { return backend_ != nullptr; }
    std::string installUrl() const { return backend_ ? backend_->installUrl() : ""; }
    bool isAuthorizeExpired() const { return !isUsable() || backend_->isAuthorizeExpired(); }
    bool handleOpenURL(const NSURL& url) { return backend_ && backend_->handleOpenURL(url); }
    /// False, and no answer, when the service isn't installed or the client has no key for it.
    bool send(const Request& request, Answered answered);

  private:
    bool isUsable() const { return backend_ && !client_.key.empty(); }

    std::shared_ptr<Backend> backend_;
    Registration client_;
};
