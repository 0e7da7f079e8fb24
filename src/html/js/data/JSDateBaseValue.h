// "DataBase" for page scripts: SQL texts on a local database, which may be encrypted.
#pragma once

#include "html/js/engine/ScriptClass.h"
#include "os/db/DataBase.h"

class JSDateBaseValue : public Object {
  public:
    JSDateBaseValue() : database(new DataBase(DataBase::Soon)) {}
    /// Around a database that somebody else keeps open.
    explicit JSDateBaseValue(DataBase* shared) : database(shared) {}
    JRef<DataBase*> database;
    bool hasBegun = false;  // a transaction that it hasn't committed
    static const ScriptClass dataBaseClass_;
};
