// "RegisterInfo" for page scripts: what the user registers with. A value that isn't allowed is refused with
// an alert, and the script ends there. util.setRegister() stores and sends the values.
#pragma once

#include "html/js/engine/ScriptClass.h"

class HtmlPage;

class JSRegisterinfoValue : public Object {
  public:
    /// With the values that the server of the page's app has.
    explicit JSRegisterinfoValue(const HtmlPage* page);

    JRef<String*> phone;
    JRef<String*> name;
    JRef<String*> enterpriseCode;

    static const ScriptClass registerinfoClass_;
};
