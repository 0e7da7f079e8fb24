// The native side of an XMLHttpRequest object: its request, then its answer.
#pragma once

#include "html/js/dom/JSCtrlValue.h"
#include "html/js/engine/JScript.h"
#include "os/base/ByteStream.h"
#include "os/base/HashMap.h"

class WebRequestHolder : public JSCtrlValue {
  public:
    using JSCtrlValue::JSCtrlValue;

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
};
