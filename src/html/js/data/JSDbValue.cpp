#include "html/js/data/JSDbValue.h"

#include "html/HtmlPage.h"
#include "html/PageGuests.h"
#include "html/js/data/JSDateBaseValue.h"
#include "html/js/engine/JScript.h"
#include "html/js/engine/ScriptErrors.h"
#include "view/cache/DatabaseManager.h"

DataBase* JSDbValue::getDataBase() {
    if (!database_) database_ = new DataBase(DataBase::Soon);
    return database_.get();
}

void JSDbValue::setDataBase(DataBase* database) {
    database_ = database;
}

void JSDbValue::colseDb() {
    if (!isShared(database_)) database_ = nullptr;
}

bool JSDbValue::isShared(const JRef<DataBase*>& database) {
    return DatabaseManager::getInstance()->isContainsDb(database.get());
}

void JSDbValue::closeForgotten() {
    constexpr size_t More = 50;
    static size_t most = More;
    if (DataBase::openCount() < most) return;
    JScript::collectGarbage([](Object& native) {
        if (auto* db = dynamic_cast<JSDbValue*>(&native)) db->database_ = nullptr;
        if (auto* db = dynamic_cast<JSDateBaseValue*>(&native)) db->database = nullptr;
    });
    most = DataBase::openCount() + More;
}

bool JSDbValue::open(const JRef<String*>& path, const JRef<String*>& folder) {
    closeForgotten();
    database_ = new DataBase(DataBase::Soon);
    HtmlPage* page = getWindow();
    const JRef<String*> appId = folder && page ? page->appId : nullptr;
    // The empty key makes an encrypted file fail here, not at the first statement.
    if (!isEmpty(path) && database_->open(path, true, String::nullString(), appId, folder)) return true;
    database_ = nullptr;
    return false;
}

static void noteFault(const JRef<DataBase*>& database) {
    noteScriptFault("The database refuses: " + (database ? database->fault() : "it isn't open"));
}

static void noteWhatIsLeftOut(const JRef<DataBase*>& database, const std::string& sql) {
    if (database && database->holdsSeveral(sql))
        noteScriptFault("The database runs only the first of these statements");
}

/// Runs a page's statement. What it begins and hasn't committed by its end, or by an error that ends the
/// script, it never will: all that is written later would wait for it, or be lost with it.
template <class Statement>
static auto watched(HtmlPage* page, DataBase* database, Statement statement) {
    const bool hadBegun = database->hasBegun();
    auto result = statement();
    if (hadBegun || !database->hasBegun()) return result;
    const auto takeBack = [begun = WeakRef<DataBase>(database)] {
        if (begun) begun->takeBack();
    };
    JScript::undoAfterError(takeBack);
    noteScriptFaultIf(
        "The \"begin\" here has no \"commit\" yet as its script ends, which an \"await\" for an answer or a "
        "timer does, too: should none follow, all that is written from now on is lost",
        [begun = WeakRef<DataBase>(database)] { return begun && begun->hasBegun(); });
    // A page that saves while it closes is at its end already.
    if (!PageGuests::hasClosed(page)) PageGuests::add(page, database, takeBack);
    return result;
}

bool JSDbValue::execute(HtmlPage* page, const JRef<DataBase*>& database, const std::string& sql,
                        const SqlValues& values) {
    noteWhatIsLeftOut(database, sql);
    const bool ok = database && watched(page, database.get(),
                                        [&] { return database->executeUpdate(newString(sql), values); });
    if (!ok) noteFault(database);
    return ok;
}

JRef<ArrayList*> JSDbValue::select(HtmlPage* page, const JRef<DataBase*>& database,
                                   const JRef<String*>& sql) {
    noteWhatIsLeftOut(database, sql->str());
    const JRef<ArrayList*> rows =
        database ? watched(page, database.get(), [&] { return database->executeQuery(sql, {}, true); })
                 : nullptr;
    if (!rows || rows->isEmpty() || database->hasFailed()) noteFault(database);
    return rows;
}

bool JSDbValue::begin(HtmlPage* page, const JRef<DataBase*>& database) {
    return watched(page, database.get(), [&] { return database->beginTransaction(); });
}

namespace {

bool openFile(JSDbValue& db, ScriptCall& call) {
    const bool isKnown = call.count() == 1 || call.count() == 2;
    return db.open(isKnown ? call[0].text() : nullptr, call.count() == 2 ? call[1].text() : nullptr);
}

// ---- statements. Names come from the script and stay names; values are bound.

/// The script's text is the statement's own wording only when the call has the expected count of arguments.
struct Statement {
    std::string sql;
    SqlValues values;
};

bool run(JSDbValue& db, const Statement& statement) {
    return JSDbValue::execute(db.getWindow(), db.database(), statement.sql, statement.values);
}

std::string textAt(ArrayList& texts, int index) {
    return texts.at<ByteStream*>(index)->c_str();
}

/// "name=?" for each name, with the values bound. Behind the last value a name is a term of its own, such as
/// "count=count+1" or "id>5". False for a mere column there: its value is missing, and it would stand for
/// nearly every row. Values behind the last name are left out.
bool appendPairs(Statement& statement, ScriptArgument names, ScriptArgument values, const char* separator) {
    const JRef<ArrayList*> nameList = names.texts(), valueList = values.texts();
    const auto noteCounts = [&] {
        noteScriptFault("The database gets " + std::to_string(valueList->length()) + " values for " +
                        std::to_string(nameList->length()) + " columns");
    };
    if (valueList->length() > nameList->length()) noteCounts();
    for (int i = 0; i < nameList->length(); i++) {
        statement.sql += (i ? separator : "") + textAt(*nameList, i);
        if (i < valueList->length()) {
            statement.sql += "=?";
            statement.values.emplace_back(textAt(*valueList, i));
        } else if (textAt(*nameList, i).find_first_of("=<>(! ") == std::string::npos) {
            noteCounts();
            return false;
        }
    }
    return true;
}

/// No conditions at all mean every row, but not those that somebody forgot to put into a list.
bool appendWhere(Statement& statement, ScriptArgument names, ScriptArgument values) {
    if (!names.texts()->isEmpty())
        statement.sql += " where ";
    else if (!names.isList())
        return false;
    return appendPairs(statement, names, values, " and ") &&
           (!names.texts()->isEmpty() || values.texts()->isEmpty());
}

bool createTable(JSDbValue& db, ScriptCall& call) {
    if (call.count() != 2) return false;
    std::string columns;
    const JRef<ArrayList*> definitions = call[1].texts();
    for (int i = 0; i < definitions->length(); i++) {
        const std::string definition = textAt(*definitions, i);
        if (definition == "null") continue;
        columns += (columns.empty() ? "" : ",") + definition;
    }
    return run(db, {"create table " + call[0].text()->str() + "(" + columns + ");", {}});
}

bool addColumn(JSDbValue& db, ScriptCall& call) {
    if (call.count() != 3 && call.count() != 4) return false;
    std::string sql = "alter table " + call[0].text()->str() + " add column " + call[1].text()->str() + " " +
                      call[2].text()->str();
    if (call.count() == 4) sql += " " + call[3].text()->str();
    return run(db, {sql + ";", {}});
}

bool insert(JSDbValue& db, ScriptCall& call) {
    if (call.count() != 3) return false;
    Statement statement;
    std::string names, marks;
    const JRef<ArrayList*> nameList = call[1].texts(), valueList = call[2].texts();
    for (int i = 0; i < nameList->length(); i++) names += (i ? "," : "") + textAt(*nameList, i);
    for (int i = 0; i < valueList->length(); i++) {
        marks += i ? ",?" : "?";
        statement.values.emplace_back(textAt(*valueList, i));
    }
    statement.sql = "insert into " + call[0].text()->str() + "(" + names + ") values(" + marks + ");";
    return run(db, statement);
}

bool update(JSDbValue& db, ScriptCall& call) {
    if (call.count() != 5) return false;
    Statement statement{"update " + call[0].text()->str() + " set ", {}};
    return appendPairs(statement, call[1], call[2], ",") && appendWhere(statement, call[3], call[4]) &&
           run(db, statement);
}

bool deleteData(JSDbValue& db, ScriptCall& call) {
    if (call.count() != 3) return false;
    Statement statement{"delete from " + call[0].text()->str(), {}};
    return appendWhere(statement, call[1], call[2]) && run(db, statement);
}

/// Runs the texts in their order up to the first that fails.
bool runAll(JSDbValue& db, ScriptCall& call) {
    const JRef<ArrayList*> statements = call.count() == 1 ? call[0].texts() : nullptr;
    if (!db.database() || !statements || statements->isEmpty()) return false;
    for (int i = 0; i < statements->length(); i++) {
        if (!run(db, {textAt(*statements, i), {}})) return false;
    }
    return true;
}

/// All of it or nothing.
bool transaction(JSDbValue& db, ScriptCall& call) {
    const JRef<DataBase*> database = db.database();
    if (!database || !database->beginTransaction()) return false;
    if (runAll(db, call) && database->commitTransaction()) return true;
    database->executeUpdate("rollback");
    return false;
}

// ---- results

/// An object for each row, with a text under the name of each column.
ScriptValue query(JSDbValue& db, ScriptCall& call) {
    // First the database: reading the text may run a script that closes it.
    const JRef<DataBase*> database = db.database();
    const JRef<ArrayList*> rows = JSDbValue::select(call.page(), database, call.text(0, 1));
    if (!rows) return {};
    ScriptValue::List objects;
    for (int i = 0; i + 1 < rows->length(); i++) {
        auto* names = rows->at<ArrayList*>(rows->length() - 1);
        auto* row = rows->at<ArrayList*>(i);
        ScriptValue::Record object;
        for (int column = 0; column < row->length(); column++) {
            object.emplace_back(textAt(*names, column), textAt(*row, column));
        }
        objects.emplace_back(std::move(object));
    }
    return objects;
}

ScriptValue columns(JSDbValue& db, ScriptCall& call) {
    if (!db.database() || call.count() != 1) return ScriptValue::List();
    const JRef<ArrayList*> rows =
        db.database()->executeQuery(newString("select * from " + call[0].text()->str() + " limit 0;"));
    return ScriptValue::texts(rows->at<ArrayList*>(rows->length() - 1));
}

}  // namespace

const ScriptClass JSDbValue::dbClass_{
    .name = "DB",
    .construct = [](ScriptCall& call) { return new JSDbValue(call.page()); },
    .properties = {{"objName", 0, ScriptProperty::ReadOnly, "db"}},
    .methods = {{"open(name, folder?) -> boolean // db.open('stock.db3', 'sys:data/acme'). Without a folder "
                 "it lies in data/db, where apps share what has one name, and shop.db3 goes with an app "
                 "'shop'; 'res:' is the app's own folder",
                 openFile},
                {"isOpen() -> boolean // false also when the file has been deleted",
                 [](JSDbValue& db) { return db.database() && !db.database()->isDeleted(); }},
                {"close() -> true",
                 [](JSDbValue& db) {
                     db.colseDb();
                     return true;
                 }},
                {"createTable(table, columns[]) -> boolean // db.createTable('item', ['id integer primary "
                 "key autoincrement', 'name text', 'count integer']). Without autoincrement a new row may "
                 "get the number of a deleted one",
                 createTable},
                {"dropTable(table) -> boolean",
                 [](JSDbValue& db, ScriptCall& call) {
                     return run(db, {"drop table " + call.text(0, 1)->str() + ";", {}});
                 }},
                {"isTableExist(table) -> boolean",
                 [](JSDbValue& db, ScriptCall& call) {
                     return db.database() && db.database()->isTableExit(call.text(0, 1));
                 }},
                {"getTableCols(table) -> text[] // the names of its columns", columns},
                {"addCol(table, column, type, constraint?) -> boolean // db.addCol('item', 'count', "
                 "'integer', 'default 0')",
                 addColumn},
                {"query(sql) -> object[] or undefined // an object for each row; all values are texts, "
                 "numbers with one decimal at most. Undefined if it isn't open, and empty also where it "
                 "refuses the statement: double the quotes in texts, name.replace(/'/g, \"''\")",
                 query},
                {"execute(sql) -> boolean",
                 [](JSDbValue& db, ScriptCall& call) {
                     return run(db, {call.text(0, 1)->str(), {}});
                 }},
                {"executes(sql[]) -> boolean // stops at the first that fails", runAll},
                {"transaction(sql[]) -> boolean // all of them or none. Double the quotes in texts, as "
                 "for query",
                 transaction},
                {"insert(table, columns[], values[]) -> boolean // db.insert('item', ['name', "
                 "'count'], ['Tea', 3])",
                 insert},
                {"update(table, columns[], values[], whereColumns[], whereValues[]) -> boolean // "
                 "db.update('item', ['count'], [4], ['name'], ['Tea']). True also without such a row: where "
                 "it may be missing, execute an 'insert or replace'",
                 update},
                {"deleteData(table, whereColumns[], whereValues[]) -> boolean // without conditions, [] and "
                 "[], all rows",
                 deleteData}},
};
