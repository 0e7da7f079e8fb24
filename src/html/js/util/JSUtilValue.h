// "Util", also "util": the one object through which a page's script reaches the services of the client and
// the device. Its functions stand in one table for each theme, see UtilTables.h.
#pragma once

#include "html/js/dom/JSCtrlValue.h"
#include "html/js/engine/ScriptClass.h"

class JSUtilValue : public JSCtrlValue {
  public:
    explicit JSUtilValue(HtmlPage* page) : JSCtrlValue(page) {}

    static const ScriptClass utilClass_;
};
