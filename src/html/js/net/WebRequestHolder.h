// The native side of an XMLHttpRequest object: its request, then its answer. From send() until the answer
// the script object is kept alive, so that a request which no variable holds still reports back.
#pragma once

#include "html/js/engine/ScriptValue.h"
#include "os/base/HashMap.h"
#include "platform/base/WeakRef.h"

class HtmlPage;

class WebRequestHolder : public Object {
  public:
    explicit WebRequestHolder(HtmlPage* page);
    /// Closes the session of a request that is still under way.
    ~WebRequestHolder() override;

    HtmlPage* getHtmlPage() const { return page_.get(); }

    JRef<String*> url = new String;  // resolved against the page
    bool isPost = false;
    JRef<HashMap*> requestHeaders = new HashMap;  // String to String
    int readyState = 0;                           // 4 once an answer was there
    JRef<String*> responseText = new String;
    int status = 0;
    JRef<String*> statusText = new String;
    int sessionId = -1;
    JRef<String*> data = new String;  // the text given to send()
    bool isShowProgress = false;

    /// A request is sent: keeps the script object until its answer is in.
    void expectAnswer(const ScriptObject& object);
    /// The answer is in: calls the script's "onreadystatechange" and puts pulled-out panels back.
    void callBackFun();

  private:
    WeakRef<HtmlPage> page_;
    ScriptObject object_;
    int expectedAnswers_ = 0;
    bool isRepeated_ = false;  // as in AjaxValueInfo
};
