// One request of a page's script and its answer. The script classes "Ajax", "DirectAjax", "DirectDownload"
// and "DirectFormSubmit" are views of this record; paged containers and embedded browsers fill one too.
#pragma once

#include "conn/ScriptFunction.h"
#include "os/ArrayList.h"
#include "os/ByteStream.h"
#include "os/HashMap.h"
#include "os/String.h"
#include "platform/base/WeakRef.h"

class HtmlPage;

class AjaxValueInfo : public Object {
  public:
    JRef<String*> url = new String();
    JRef<String*> data = new String();
    JRef<String*> method = new String();  // "post" in any case; anything else is a GET
    JRef<HashMap*> requestHeaders = new HashMap();
    bool isShowProgress = false;
    JRef<ScriptFunction*> successFunction;  // status 200
    JRef<ScriptFunction*> failFunction;     // any other status
    WeakRef<HtmlPage> page;                 // no page any more, no call
    JRef<String*> responseText = new String();
    JRef<ByteStream*> responseBody = new ByteStream();
    int status = -1;                            // until an answer is there
    JRef<HashMap*> stringData = new HashMap();  // what the script keeps with its request
    JRef<HashMap*> arrayData = new HashMap();
    /// The view that asked instead of a script; it takes the answer when it is an AjaxView.
    WeakRef<Object> view;
    JRef<String*> path = new String();             // where a direct download is to go, and then where it is
    JRef<ArrayList*> formItems = new ArrayList();  // of DirectFormSubmitInfo
    double timeout = 45.0;                         // seconds
    int requestType = 0;  // the HttpRequestType it was sent with: tells the script class of the answer
};
