// The native sides of the request objects "Ajax", "DirectAjax", "DirectDownload" and "DirectFormSubmit".
// They differ in how they are made and sent; the record they hold is the same.
#pragma once

#include "html/js/AjaxValueInfo.h"

class ScriptClass;

class JSAjaxValue : public Object {
  public:
    JSAjaxValue() : info(new AjaxValueInfo) {}
    explicit JSAjaxValue(const JRef<AjaxValueInfo*>& record) : info(record) {}
    JRef<AjaxValueInfo*> info;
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
