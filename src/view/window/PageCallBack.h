// Runs a script's function once, when the page that the script asked for is there.
#pragma once

#include "html/HtmlPage.h"
#include "html/js/engine/ScriptValue.h"

class PageCallBack : public Object {
  public:
    WeakRef<HtmlPage> page;  // whose script asked
    ScriptObject function;
    void callBack();
};
