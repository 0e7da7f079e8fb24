// "DB" for page scripts: a local database whose tables and rows are handled without writing SQL.
#pragma once

#include "html/js/dom/JSCtrlValue.h"
#include "html/js/engine/ScriptClass.h"
#include "os/db/DataBase.h"

class JSDbValue : public JSCtrlValue {
  public:
    /// Closed at first.
    explicit JSDbValue(HtmlPage* page = nullptr) : JSCtrlValue(page) {}

    /// The database, an unopened one when there is none yet.
    DataBase* getDataBase();
    /// Takes an open database that somebody else keeps: close() leaves that one open.
    void setDataBase(DataBase* database);
    void colseDb();
    bool open(const JRef<String*>& path, const JRef<String*>& folder);
    /// Null while it is closed. A reference of its own: reading an argument may run script that closes it.
    JRef<DataBase*> database() const { return database_; }

    /// Before a script opens one more: those that its page has left open without keeping them are closed now
    /// and then. The client would soon have no files left to open.
    static void closeForgotten();
    /// Run a script's statement in an open or a closed database. The log tells what it refuses.
    static bool execute(const JRef<DataBase*>& database, const std::string& sql,
                        const SqlValues& values = {});
    static JRef<ArrayList*> select(const JRef<DataBase*>& database, const JRef<String*>& sql);

    static const ScriptClass dbClass_;

  private:
    JRef<DataBase*> database_;
};
