// The page cache of scripts: texts under keys in a database that all pages share and that outlives the
// client.
#pragma once

#include "html/js/dom/JSCtrlValue.h"
#include "html/js/engine/ScriptClass.h"
#include "os/db/DataBase.h"

class JSCacheValue : public JSCtrlValue {
  public:
    explicit JSCacheValue(HtmlPage* page);
    void clear();
    DataBase database{DataBase::Soon};  // closed when it could not be opened: then nothing is found or kept
    static const ScriptClass cacheClass_;
};
