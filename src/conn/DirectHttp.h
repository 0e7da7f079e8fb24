// Sends requests straight to an address, past the platform's server: direct requests, downloads and forms of
// scripts, pictures of views, audio, and look-ups of addresses. One at a time, audio beside them.
#pragma once

#include <functional>
#include <memory>
#include <string>

#include "event/HttpReqEvent.h"
#include "platform/base/WeakRef.h"

class HTTPRequest;
class NSOperationQueue;

class DirectHttp : public Weakable {
  public:
    /// What came back; status -1 when nothing did.
    struct Answer {
        int status = -1;
        std::string contentType;
        NSData body;
    };
    using CallBack = std::function<void(const Answer&)>;

    static DirectHttp* directHttpInstance();
    static void releaseDirectHttpInstance();
    ~DirectHttp();

    /// A script's request, download or form; the answer goes to the AjaxManager.
    void processHTTPRequestInfo(const HttpReqEvent& event);
    /// A picture. Without a callback it goes to the event's callerView as an image answer. What is no
    /// picture is answered with the client's picture for errors; a failure isn't answered.
    void processImageHTTPRequestInfo(const HttpReqEvent& event, CallBack callBack = nullptr);
    /// Takes the place of the audio request before it; only a whole answer is called back.
    void processAudioHTTPRequestInfo(const HttpReqEvent& event, CallBack callBack);
    /// The address of a position.
    void processBaiduLocationRequestInfo(const HttpReqEvent& event, CallBack callBack);

  private:
    DirectHttp();
    std::unique_ptr<NSOperationQueue> queue_;
    std::unique_ptr<NSOperationQueue> audioQueue_;
};
