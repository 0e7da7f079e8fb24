// The page cache of scripts: texts under keys in a database that all pages share and that outlives the
// client.
#pragma once

#include "html/js/dom/JSCtrlValue.h"
#include "html/js/engine/ScriptClass.h"
#include "os/db/DataBase.h"

class JSCacheValue : public JSCtrlValue {
  public:
    explicit JSCacheValue(HtmlPage* page);
    bool remove(const char* sql, const SqlValues& values = {});
    /// Also on a full disk: one of the values may be what lets the next person in.
    bool clear();
    DataBase database{DataBase::Soon};  // closed when it could not be opened: then nothing is found or kept
    static const ScriptClass cacheClass_;

  private:
    void createTable();
};
