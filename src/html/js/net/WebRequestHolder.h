// The native side of an XMLHttpRequest object: its request, then its answer.
#pragma once

#include "html/js/engine/JScript.h"
#include "os/base/ByteStream.h"
#include "os/base/HashMap.h"
#include "platform/base/WeakRef.h"

class HtmlPage;

class WebRequestHolder : public Object {
  public:
    explicit WebRequestHolder(HtmlPage* page);

    HtmlPage* getHtmlPage() const { return page_.get(); }

    JRef<String*> url = new String;  // resolved against the page
    bool isPost = false;
    JRef<HashMap*> requestHeaders = new HashMap;  // String to String
    int readyState = 0;                           // 4 once an answer was there
    JRef<String*> responseText = new String;
    JRef<ByteStream*> responseBody = new ByteStream;
    int status = 0;
    JRef<String*> statusText = new String;
    JRef<String*> data = new String;  // the text given to send()
    bool isShowProgress = false;
    JScript::Start start = JScript::Start::ByUser;  // of the script that has sent it

    /// The answer is in: calls the script's "onreadystatechange" and puts pulled-out panels back.
    void callBackFun();

  private:
    WeakRef<HtmlPage> page_;
};
