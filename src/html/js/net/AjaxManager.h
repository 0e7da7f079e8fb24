// Turns the network requests of page scripts into request events and brings each answer back to the script
// or view that asked. A request is remembered as a session; an answer whose session is gone is dropped.
#pragma once

#include <vector>

#include "conn/events/HttpRspEvent.h"

class AjaxSession;
class AjaxValueInfo;
class JSAjaxValue;
class WebRequestHolder;

class AjaxManager {
  public:
    static AjaxManager* getInstance();
    /// Also releases the direct loader.
    static void releaseInstance();

    // The "send" of each script class, and of views that fetch their own content.
    void processAjaxRequest(WebRequestHolder* holder);
    void processAjaxReq(JSAjaxValue* value);
    void processDirectAjaxReq(JSAjaxValue* value);
    void processDirectDownloadReq(JSAjaxValue* value);
    void processDirectFormSubmitReq(JSAjaxValue* value);

    // Answers: of an XMLHttpRequest, of an "Ajax" object, of a direct request.
    void processAjaxResponse(HttpRspEvent& event);
    /// False when nobody hears of that failure, and it has no words for the user.
    bool processAjaxRsp(HttpRspEvent& event);
    void processDirectHttpResponse(HttpRspEvent& event);
    /// Delivers a finished record to its view or script.
    void callBack(const JRef<AjaxValueInfo*>& info);
    void directHttpCallBack(const JRef<AjaxValueInfo*>& info, int requestType);
    /// The user has interrupted the request.
    void processAjaxInterrupt(int sessionId);

    JRef<AjaxSession*> getSessionById(int sessionId);
    /// Forgets a session; its answer will be dropped.
    void deleteWebRequestHolder(int sessionId);

  private:
    AjaxManager() = default;
    JRef<AjaxSession*> openSession(const JRef<AjaxValueInfo*>& info);
    void sendDirect(const JRef<AjaxValueInfo*>& info, int requestType);
    std::vector<JRef<AjaxSession*>> sessions_;
};
