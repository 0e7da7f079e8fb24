#include "html/js/data/JSCacheValue.h"

#include "html/js/net/JSParamerInfo.h"

JSCacheValue::JSCacheValue(HtmlPage* page) : JSCtrlValue(page) {
    if (database.open(newString("cacheData.db"), true)) createTable();
}

void JSCacheValue::createTable() {
    database.executeUpdate(
        "create table if not exists cacheData( uid integer primary key autoincrement, url nvarchar(32), "
        "value nvarchar(32) );");
    database.executeUpdate("create index if not exists cacheData_by_url on cacheData (url)");
}

bool JSCacheValue::remove(const char* sql, const SqlValues& values) {
    // A disk may fail once.
    return database.executeUpdate(sql, values) || database.executeUpdate(sql, values);
}

bool JSCacheValue::clear() {
    if (remove("delete from cacheData")) return true;
    if (!database.deleteWithoutRoom()) return false;
    createTable();
    return true;
}

/// The text in a column of a result row.
static std::string textAt(ArrayList& rows, int row, int column) {
    return rows.at<ArrayList*>(row)->at<ByteStream*>(column)->c_str();
}

static ScriptValue getCache(JSCacheValue& cache, ScriptCall& call) {
    const JRef<String*> key = call[0].text();
    if (isEmpty(key)) return {};
    const JRef<ArrayList*> rows =
        cache.database.executeQuery("select value from cacheData where url=?", {key});
    // The last row holds the names of the columns.
    return rows->length() > 1 ? textAt(*rows, rows->length() - 2, 0) : "";
}

static bool store(DataBase& database, const JRef<String*>& key, const JRef<String*>& value) {
    if (!database.beginTransaction()) return false;
    const bool isStored =
        database.executeUpdate("delete from cacheData where url=?", {key}) &&
        database.executeUpdate("insert into cacheData(url,value) values(?,?)", {key, value}) &&
        database.commitTransaction();
    if (!isStored) database.executeUpdate("rollback");
    return isStored;
}

static void setCache(JSCacheValue& cache, ScriptCall& call) {
    const JRef<String*> key = call[0].text(), value = call[1].text();
    if (!store(cache.database, key, value)) store(cache.database, key, value);  // a disk may fail once
}

static ScriptValue getCaches(JSCacheValue& cache, ScriptCall& call) {
    const JRef<ArrayList*> rows = cache.database.executeQuery(
        "select url,value from cacheData where url like '%'||?||'%'", {call[0].text()});
    ScriptValue::List entries;
    for (int i = 0; i + 1 < rows->length(); i++) {
        JRef<ParamerInfo*> entry = new ParamerInfo;
        entry->key = newString(textAt(*rows, i, 0));
        entry->value = newString(textAt(*rows, i, 1));
        entries.push_back(JSCacheInfoValue::cacheInfoClass_.of(entry));
    }
    return entries;
}

const ScriptClass JSCacheValue::cacheClass_{
    .name = "cache",
    .properties = {{"objName", 0, ScriptProperty::ReadOnly, "cache"}},
    .methods = {{"getCache(key) -> text", getCache},
                {"setCache(key, text) // kept for all apps, until it is removed", setCache},
                {"remove(key) -> boolean",
                 [](JSCacheValue& cache, ScriptCall& call) {
                     return call.count() == 1 &&
                            cache.remove("delete from cacheData where url=?", {call[0].text()});
                 }},
                {"clear(ignored...) -> boolean // removes those of all apps",
                 [](JSCacheValue& cache) { return cache.clear(); }},
                {"getCaches(part) -> CacheInfo[] // all whose keys hold that text, in which _ stands for any "
                 "letter and % for any text: 'order.', not 'order_'",
                 getCaches}},
};
