// Turns the network requests of page scripts into request events and brings each answer back to the script
// or view that asked. A request is remembered as a session; an answer whose session is gone is dropped.
#pragma once

#include <vector>

#include "conn/AjaxValueInfo.h"
#include "conn/HttpRspEvent.h"
#include "conn/WebRequestHolder.h"

class AjaxSession : public Object {
  public:
    int sessionId = 0;
    WeakRef<WebRequestHolder> requestHolder;  // an XMLHttpRequest
    JRef<AjaxValueInfo*> valueInfo;           // any other kind
};

class AjaxManager {
  public:
    static AjaxManager* getInstance();
    /// Also releases the direct loader.
    static void releaseInstance();

    // The "send" of each script class. The record is the one that the script object holds.
    void processAjaxRequest(WebRequestHolder* holder);
    void processAjaxReq(const JRef<AjaxValueInfo*>& info);
    void processDirectAjaxReq(const JRef<AjaxValueInfo*>& info);
    void processDirectDownloadReq(const JRef<AjaxValueInfo*>& info);
    void processDirectFormSubmitReq(const JRef<AjaxValueInfo*>& info);

    // Answers: of an XMLHttpRequest, of an "Ajax" object, of a direct request.
    void processAjaxResponse(HttpRspEvent& event);
    void processAjaxRsp(HttpRspEvent& event);
    void processDirectHttpResponse(HttpRspEvent& event);
    /// Delivers a finished record to its view or script.
    void callBack(const JRef<AjaxValueInfo*>& info);
    void directHttpCallBack(const JRef<AjaxValueInfo*>& info, int requestType);

    JRef<AjaxSession*> getSessionById(int sessionId);
    /// Forgets a session; its answer will be dropped.
    void deleteWebRequestHolder(int sessionId);

  private:
    AjaxManager() = default;
    JRef<AjaxSession*> openSession(const JRef<AjaxValueInfo*>& info);
    void sendDirect(const JRef<AjaxValueInfo*>& info, int requestType);
    std::vector<JRef<AjaxSession*>> sessions_;
};
