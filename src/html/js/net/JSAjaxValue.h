// The native sides of the request objects "Ajax", "DirectAjax", "DirectDownload" and "DirectFormSubmit".
// They differ in how they are made and sent; the record they hold is the same. The object in which a script
// gets the answer holds the record of the object that it has sent.
#pragma once

#include "html/js/net/AjaxValueInfo.h"

class DirectFormSubmitInfo;
class ScriptClass;

/// Tells the author of a form's field that goes empty, though its script has given it something, or as the
/// path of a file that was meant to go itself.
void noteWrongValue(const DirectFormSubmitInfo& field);

class JSAjaxValue : public Object {
  public:
    JSAjaxValue();
    explicit JSAjaxValue(const JRef<AjaxValueInfo*>& record);
    ~JSAjaxValue() override;
    const JRef<AjaxValueInfo*> info;  // never missing
    static const ScriptClass ajaxClass_;
};

class JSDirectAjaxValue : public JSAjaxValue {
  public:
    using JSAjaxValue::JSAjaxValue;
    static const ScriptClass directAjaxClass_;
};

class JSDirectDownloadValue : public JSAjaxValue {
  public:
    using JSAjaxValue::JSAjaxValue;
    static const ScriptClass directDownloadClass_;
};

class JSDirectFormSubmitValue : public JSAjaxValue {
  public:
    using JSAjaxValue::JSAjaxValue;
    static const ScriptClass directFormSubmitClass_;
};
