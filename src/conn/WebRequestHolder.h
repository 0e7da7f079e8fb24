// The native side of one XMLHttpRequest object of a script. The script runtime fills the first half and
// calls AjaxManager::processAjaxRequest; the answer fills the second half.
#pragma once

#include "os/HashMap.h"
#include "os/String.h"
#include "platform/base/WeakRef.h"

class HtmlPage;

class WebRequestHolder : public Object {
  public:
    /// Drops the pending request: nobody waits for its answer any more.
    ~WebRequestHolder() override;

    WeakRef<HtmlPage> page;
    JRef<String*> url = new String();  // already resolved against the page
    bool isPost = false;
    JRef<HashMap*> requestHeaders = new HashMap();
    JRef<String*> data = new String();
    bool isShowProgress = false;
    int sessionId = -1;

    int readyState = 0;  // 4 once there is an answer; the states between never occur
    JRef<String*> responseText = new String();
    int status = 0;
    JRef<String*> statusText = new String();

    /// Tells the script of the answer ("onreadystatechange").
    virtual void callBackFun() {}
};
