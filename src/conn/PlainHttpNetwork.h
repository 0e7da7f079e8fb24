// Sends single web requests that have nothing to do with the platform's server: the positions of the
// background location task.
#pragma once

#include <any>
#include <string>
#include <utility>
#include <vector>

#include "platform/base/WeakRef.h"

class HttpRequest;

class PlainHttpDelegate {
  public:
    /// An answer is there, whatever its status. The request's userInfo holds its "requestid" and "context".
    virtual void requestDone(HttpRequest& request) = 0;
    virtual void requestWrong(HttpRequest& request) = 0;

  protected:
    ~PlainHttpDelegate() = default;
};

struct PlainHttpRequest {
    std::string url;  // nothing is sent without one
    std::vector<std::pair<std::string, std::string>> headers = {};
    std::string body = {};  // makes it a POST when there is any
    int requestId = 0;
    std::any context = {};  // what the delegate wants to find again with the answer
    WeakRef<PlainHttpDelegate> delegate = {};
};

class PlainHttpNetwork {
  public:
    static PlainHttpNetwork& sharedInstance();
    void sendHttpRequestWithInfo(const PlainHttpRequest& info);
};
