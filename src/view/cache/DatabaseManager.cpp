#include "view/cache/DatabaseManager.h"

#include <memory>

#include "os/utils/Paths.h"
#include "platform/device/NSFileManager.h"

namespace {

constexpr char System[] = "system";
std::unique_ptr<DatabaseManager> instance;

}  // namespace

DatabaseManager* DatabaseManager::getInstance() {
    if (!instance) instance.reset(new DatabaseManager());
    return instance.get();
}

void DatabaseManager::releaseInstance() {
    instance.reset();
}

DataBase* DatabaseManager::openDataBase(const JRef<String*>& name) {
    if (!Utils::isSingleName(name)) return nullptr;
    JRef<DataBase*>& database = databases_[name->str()];
    if (database && database->checkDB() && !database->isDeleted()) return database.get();
    // Whoever holds the closed one keeps it closed.
    database = new DataBase();
    database->open(newString(name->str() + ".db3"), true);
    return database.get();
}

void DatabaseManager::closeDataBase(const JRef<String*>& name) {
    if (DataBase* database = getAppDb(name)) database->close();
}

void DatabaseManager::createSysDataBase(const JRef<String*>& name) {
    if (!Utils::isSingleName(name) || name->equalsIgnoreCase(System)) return;
    deleteSysDataBase(name);
    openDataBase(name);
    closeDataBase(name);
}

void DatabaseManager::deleteSysDataBase(const JRef<String*>& name) {
    if (!Utils::isSingleName(name) || name->equalsIgnoreCase(System)) return;
    closeDataBase(name);
    databases_.erase(name->str());
    NSFileManager::removeItem(Utils::rootPath() + "/data/db/" + name->str() + ".db3");
}

DataBase* DatabaseManager::getAppDb(const JRef<String*>& name) const {
    const auto known = databases_.find(cText(name));
    return known == databases_.end() ? nullptr : known->second.get();
}

bool DatabaseManager::isContainsDb(const DataBase* database) const {
    return std::any_of(databases_.begin(), databases_.end(),
                       [database](const auto& known) { return known.second.get() == database; });
}

// ---- The system database

DataBase& DatabaseManager::system() {
    return *openDataBase(newString(System));
}

JRef<ArrayList*> DatabaseManager::executeQuery(const JRef<String*>& sql, const SqlValues& values) {
    return system().executeQuery(sql, values);
}

bool DatabaseManager::executeUpdate(const JRef<String*>& sql, const SqlValues& values) {
    return system().executeUpdate(sql, values);
}

bool DatabaseManager::isTableExit(const JRef<String*>& table) {
    return system().isTableExit(table);
}

bool DatabaseManager::beginTransaction() {
    return system().beginTransaction();
}

bool DatabaseManager::commitTransaction() {
    return system().commitTransaction();
}

JRef<String*> DatabaseManager::getTableNameByType(int type) {
    return newString(type == 0 ? "download" : type == 1 ? "preview" : "");
}

JRef<String*> DatabaseManager::getValueByIndex(const JRef<ArrayList*>& row, int index) {
    const ByteStream* value = row ? row->at<ByteStream*>(index) : nullptr;
    return value ? value->toString() : nullptr;
}
