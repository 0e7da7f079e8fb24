// One request of a page's script (or of a page view that fetches its content itself) and its answer: shared
// by the script object that sent it, the request manager and the object that the answer is handed over in.
#pragma once

#include "html/js/engine/JScript.h"
#include "os/base/ArrayList.h"
#include "os/base/ByteStream.h"
#include "os/base/HashMap.h"
#include "platform/base/WeakRef.h"

class HtmlPage;
class View;

class AjaxValueInfo : public Object {
  public:
    JRef<String*> url = new String;
    JRef<String*> data = new String;
    JRef<String*> method = new String;            // see isPost
    JRef<HashMap*> requestHeaders = new HashMap;  // String to String
    bool isShowProgress = false;                  // of the direct requests: "isBlock"
    ScriptObject successFunction;                 // called for status 200
    ScriptObject failFunction;                    // called for any other status
    WeakRef<HtmlPage> page;                       // whose script or view asks
    JRef<String*> responseText = new String;
    JRef<ByteStream*> responseBody = new ByteStream;
    int status = -1;                                // -1 until an answer is there
    bool isTold = false;                            // the user knows why none came
    std::string failure;                            // name of the text that tells him, if there is one
    JRef<HashMap*> stringData = new HashMap;        // String to String; stays with the record, isn't sent
    JRef<HashMap*> arrayData = new HashMap;         // String to ArrayList of ByteStream; the same
    WeakRef<View> view;                             // the page view that asks, when it is no script
    JRef<String*> path = new String;                // where a download is to go
    JRef<String*> savedPath = new String;           // where the last one is
    JRef<ArrayList*> formItems = new ArrayList;     // of DirectFormSubmitInfo
    double timeout = 45.0;                          // seconds
    JScript::Start start = JScript::Start::ByUser;  // of the script that has sent it

    bool isPost() const { return isPost(method); }
    /// "post" in any case. Anything else is sent as GET, which changes nothing on a server: the log tells of
    /// "PUT".
    static bool isPost(const JRef<String*>& method);

    /// Sets one of the two functions. It lives as long as a script object shows the record, or a request is
    /// under way with it.
    void setFunction(ScriptObject AjaxValueInfo::*which, const ScriptObject& function);
    int scriptObjects = 0;  // that show the record

    /// Hands the answer to the script: calls the success or the fail function with a new object of the
    /// request type's script class (9, 31, 32 or 33) around this record. False when the script has no
    /// function for this outcome.
    bool callScript(int requestType);
};
