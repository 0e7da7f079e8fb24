// The object in which the script functions of a form get the answer to its submission.
#pragma once

#include "html/js/engine/JScript.h"
#include "html/js/net/FormValueInfo.h"

class ScriptClass;

class JSFormCallBackValue : public Object {
  public:
    JSFormCallBackValue() : info(new FormValueInfo) {}
    explicit JSFormCallBackValue(const JRef<FormValueInfo*>& record) : info(record) {}
    JRef<FormValueInfo*> info;

    /// Hands the answer to the form's handler. For success that is the function "success" of the form's
    /// script object, else the global function that the form's attribute names, else, when the form has no
    /// script object, the global function "success"; for failure the same with "fail". False: the client has
    /// to tell. That is so, too, of a failure that only the global "fail" has heard: it may be there for
    /// other requests, which the user needn't hear of.
    static bool callHandler(JScript& script, const ScriptObject& formObject, bool success,
                            const JRef<String*>& attribute, const JRef<FormValueInfo*>& result);
    static const ScriptClass formResultClass_;
};
