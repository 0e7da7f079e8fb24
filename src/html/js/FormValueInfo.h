// The answer to a submitted form, as the form's script functions get it.
#pragma once

#include "html/js/JScript.h"
#include "html/js/ScriptValue.h"
#include "os/ByteStream.h"

class ScriptClass;

class FormValueInfo : public Object {
  public:
    JRef<String*> responseText = new String;  // the answer as UTF-8 text
    JRef<ByteStream*> responseBody = new ByteStream;
    int status = -1;
    WeakRef<HtmlPage> page;  // of the form
};

/// The native side of the form-result object.
class JSFormCallBackValue : public Object {
  public:
    JSFormCallBackValue() : info(new FormValueInfo) {}
    explicit JSFormCallBackValue(const JRef<FormValueInfo*>& record) : info(record) {}
    JRef<FormValueInfo*> info;

    /// Hands the answer to the form's handler. For status 200 that is the function "success" of the form's
    /// script object (of the page's global object when the form has none), else the global function named by
    /// the form's "success" attribute; for any other status the same with "fail". False: there is none.
    static bool callHandler(JScript& script, const ScriptObject& formObject,
                            const JRef<String*>& successAttribute, const JRef<String*>& failAttribute,
                            const JRef<FormValueInfo*>& result);
    static const ScriptClass formResultClass_;
};
