// Sends requests straight to an address, past the platform's server: direct requests, downloads and forms of
// scripts, pictures of views, audio, and look-ups of addresses. Each server gets one at a time, in their
// order, and audio beside them.
#pragma once

#include <functional>
#include <map>
#include <memory>
#include <string>

#include "event/HttpReqEvent.h"
#include "platform/net/HttpQueue.h"

class DirectHttp : public Weakable {
  public:
    /// What came back, with its status; 0 when nothing did.
    struct Answer {
        int status = 0;
        std::string contentType;
        NSData body;
        std::string text;  // the body read in its own encoding

        /// By its type. For anything else a request for a picture hands on the error picture as the body.
        bool isPicture() const;
    };
    using CallBack = std::function<void(const Answer&)>;

    static DirectHttp* directHttpInstance();
    static void releaseDirectHttpInstance();
    static bool isSendingForm();

    /// The entry of a download's `extra` that says where its file goes.
    static constexpr char TargetPath[] = "targetpath";
    /// A script's request, download or form; the answer goes to the AjaxManager.
    void processHTTPRequestInfo(const HttpReqEvent& event);
    /// A picture, for the callback or else for the event's callerView. What is no picture is answered with
    /// the client's own for errors; a failure isn't answered.
    void processImageHTTPRequestInfo(const HttpReqEvent& event, CallBack callBack = nullptr);
    /// Takes the place of the audio request before it; only a whole answer is called back.
    void processAudioHTTPRequestInfo(const HttpReqEvent& event, CallBack callBack);
    /// The address of a position. The callback hears of failures too.
    void processBaiduLocationRequestInfo(const HttpReqEvent& event, CallBack callBack);

  private:
    std::shared_ptr<HttpRequest> createRequest(const HttpReqEvent& event);
    void addToQueue(HttpQueue& queue, const std::shared_ptr<HttpRequest>& request, CallBack done);

    HttpQueue& queueFor(const HttpRequest& request) { return queues_[request.url().host()]; }

    std::map<std::string, HttpQueue> queues_;  // by host: one that keeps silent holds up no other
    HttpQueue audioQueue_;
};
