#include "html/js/data/JSDateBaseValue.h"

#include "html/PageLinks.h"
#include "html/js/data/JSDbValue.h"
#include "html/js/engine/JScript.h"
#include "html/js/engine/ScriptArrays.h"
#include "html/js/engine/ScriptErrors.h"
#include "os/base/Integer.h"

/// The others go on with it, in the same file and in what they have begun: only this object leaves.
static void leave(JSDateBaseValue& value) {
    if (!JSDbValue::isShared(value.database)) return value.database->close();
    if (std::exchange(value.hasBegun, false)) value.database->takeBack();
    value.database = new DataBase(DataBase::Soon);
}

/// Who has no key to hand doesn't mean to make a file that all can read.
static bool lacksKey(const ScriptArgument& key, const char* function) {
    if (!key.isUndefined() && !key.isNull()) return false;
    noteScriptFault(std::string(function) + " needs a key: this one is undefined or null");
    return true;
}

static bool open(JSDateBaseValue& value, ScriptCall& call) {
    JRef<String*> name = call[0].text();
    const bool create =
        call[1].text()->equalsIgnoreCase("true") && !(call.count() == 4 && lacksKey(call[3], "db_open"));
    // The third argument is a folder only when there is no fourth, the key.
    if (call.count() == 3) {
        if (call[2].text()->str().find_first_of(":/") == std::string::npos)
            noteScriptFault(
                "The third argument of db_open is a folder, and the file there has no key: "
                "write db_open(name, true, \"\", key)");
        const JRef<String*> folder = Utils::getAbsolutionPath(call[2].text(), call.page());
        if (isEmpty(folder)) return false;
        name = newString(folder->str() + "/" + name->str());
    }
    JSDbValue::closeForgotten();
    leave(value);
    return value.database->open(name, create, call.count() == 4 ? call[3].text() : nullptr);
}

static bool begin(JSDateBaseValue& value, ScriptCall& call) {
    if (!JSDbValue::begin(call.page(), value.database)) return false;
    value.hasBegun = true;
    JScript::undoAfterError([begun = WeakRef<JSDateBaseValue>(&value)] {
        if (begun) begun->hasBegun = false;
    });
    return true;
}

static bool commit(JSDateBaseValue& value) {
    if (!value.database->commitTransaction()) return false;
    value.hasBegun = false;
    return true;
}

/// The names of the columns, then the rows, each an array of texts.
static ScriptValue query(JSDateBaseValue& value, ScriptCall& call) {
    const JRef<ArrayList*> rows = JSDbValue::select(call.page(), value.database, call[0].text());
    ScriptValue::List result;
    if (rows->isEmpty()) return result;
    result.push_back(ScriptValue::texts(rows->at<ArrayList*>(rows->length() - 1)));
    for (int i = 0; i + 1 < rows->length(); i++) {
        result.push_back(ScriptValue::texts(rows->at<ArrayList*>(i)));
    }
    return result;
}

static void changeKey(JSDateBaseValue& value, ScriptCall& call) {
    if (passedCount(call) > 0 && lacksKey(call[0], "db_rekey")) return;
    if (!value.database->reSetKey(call.text(0, 1)))
        noteScriptFault("The database keeps its old key: db_rekey needs it open, and open only once");
}

const ScriptClass JSDateBaseValue::dataBaseClass_{
    .name = "DataBase",
    .construct = [](ScriptCall&) { return new JSDateBaseValue; },
    .properties = {{"objName", 0, ScriptProperty::ReadOnly, "database"}},
    .methods = {{"db_open(name, create, folder?, key?) -> boolean // with a key the folder is left empty: "
                 "db_open('a.db', true, '', key)",
                 open},
                {"db_executeQuery(sql) -> text[][] // the names of the columns, then the rows", query},
                {"db_close()", leave},
                {"db_executeUpdate(sql) -> boolean",
                 [](JSDateBaseValue& value, ScriptCall& call) {
                     return JSDbValue::execute(call.page(), value.database, call[0].text()->str());
                 }},
                {"db_setTimeOut(milliseconds) // how long a locked database is waited for",
                 [](JSDateBaseValue& value, ScriptCall& call) {
                     value.database->setTimeOut(Integer::parseInt(*call[0].text()));
                 }},
                {"db_isTableExist(table) -> boolean",
                 [](JSDateBaseValue& value, ScriptCall& call) {
                     return value.database->isTableExit(call[0].text());
                 }},
                {"db_beginTransaction() -> boolean // commit it in the same script, as an error there "
                 "takes it back. End at the first refused statement, by db_executeUpdate('rollback'): on a "
                 "full disk what follows would be stored all the same. DB.transaction does all at once",
                 begin},
                {"db_commitTransaction() -> boolean", commit},
                {"db_rekey(key?) // encrypts the file anew; without a key it becomes a plain one. Close "
                 "it on all other pages before: else a plain one keeps no key, and of an encrypted one "
                 "they see no rows any more",
                 changeKey}},
};
