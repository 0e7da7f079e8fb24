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

    /// Of the app's own database, as getAppDb gives it, all its pages have the same connection.
    static bool isShared(const JRef<DataBase*>& database);
    /// Before a script opens one more: those that scripts have left open without keeping them are closed now
    /// and then. The client would soon have no files left to open.
    static void closeForgotten();
    /// Run a page's statement in an open or a closed database. The log tells what it refuses.
    static bool execute(HtmlPage* page, const JRef<DataBase*>& database, const std::string& sql,
                        const SqlValues& values = {});
    static JRef<ArrayList*> select(HtmlPage* page, const JRef<DataBase*>& database, const JRef<String*>& sql);
    static bool begin(HtmlPage* page, const JRef<DataBase*>& database);

    static const ScriptClass dbClass_;

  private:
    JRef<DataBase*> database_;
};
