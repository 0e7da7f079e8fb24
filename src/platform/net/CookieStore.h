// The cookies of the client, shared by web requests and web views, kept for this run. The demo centre has a
// store of its own: neither it nor its apps get anything of the company's, wherever the two lie and lead to.
#pragma once

#include <functional>
#include <memory>
#include <mutex>
#include <string>
#include <vector>

#include "platform/device/NSURL.h"

struct NSHTTPCookie {
    std::string name;
    std::string value;
    std::string domain;  // with a leading dot when it holds for the hosts below it too
    std::string path = "/";
    double expires = 0;  // seconds since 1970; 0: with the session
    bool secure = false;
    bool httpOnly = false;
    bool operator==(const NSHTTPCookie&) const = default;
};

class NSHTTPCookieStorage {
  public:
    static NSHTTPCookieStorage& sharedHTTPCookieStorage();
    static NSHTTPCookieStorage& demoStorage();

    std::vector<NSHTTPCookie> cookies() const;
    /// Those that a request to this address would carry.
    std::vector<NSHTTPCookie> cookiesForURL(const NSURL& url) const;
    /// A cookie without a domain belongs to the address's host.
    void setCookie(NSHTTPCookie cookie, const NSURL& url);
    void deleteCookie(const NSHTTPCookie& cookie);
    /// Forgets all that servers have asked the client to keep.
    void clearSession();
    /// The same, also with what they answer to requests that are under way.
    void endSession();
    /// What the network's requests hold on to. Any thread.
    std::shared_ptr<void> share() const;

    /// For the web view's own store, which follows this one: some may have come or gone, or the whole session
    /// has ended.
    void setChangeHandler(std::function<void(bool hasEnded)> handler);
    /// Called for each answer with which a server changes some.
    void reportChange();

  private:
    NSHTTPCookieStorage();
    mutable std::mutex mutex_;
    std::shared_ptr<void> share_;
    std::function<void(bool)> changed_;
};
