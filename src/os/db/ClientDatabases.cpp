#include "os/db/ClientDatabases.h"

#include "os/base/Texts.h"
#include "os/db/DataBase.h"
#include "platform/device/DamagedFiles.h"
#include "platform/device/NSFileManager.h"

namespace {

struct File {
    const char* path;     // below the documents folder
    const char* meaning;  // of its loss, for the user
    bool isOpenToPages;
};
constexpr File Files[] = {{"Vantro/data/db/system.db3", "damaged.records", true},
                          {"Vantro/data/db/pushdata.db", "damaged.messages", true},
                          {"Vantro/data/db/cacheData.db", "damaged.values", true},
                          {"quorvelagentdb/quorvelagent.db", "", false}};

/// The client has neither here. One that never ends would hang each start that reads it.
void dropViewsAndTriggers(DataBase& database) {
    const JRef<ArrayList*> found =
        database.executeQuery("select type, name from sqlite_master where type in ('view', 'trigger')");
    for (int i = 0; i < found->length() - 1; ++i) {
        const auto text = [&](int column) { return textOf(found->at<ArrayList*>(i)->at<Object*>(column)); };
        database.executeUpdate(newString("drop " + text(0) + " \"" + replaced(text(1), "\"", "\"\"") + "\""));
    }
}

}  // namespace

bool ClientDatabases::isDamaged(DataBase& database, const std::string& path) {
    // A new one has contents at once. While it gets them, its journal lies beside it.
    const bool isEmptied =
        NSFileManager::fileSize(path) == 0 && NSFileManager::fileSize(path + "-journal").value_or(0) == 0;
    const auto isBad = [&] { return isEmptied || DamagedFiles::isClosed(path) || database.isDamaged(); };
    return isBad() && isBad();  // a disk may fail once
}

void ClientDatabases::check() {
    for (const File& file : Files) {
        const std::string path = NSFileManager::documentsFolder() + "/" + file.path;
        DataBase database;
        if (NSFileManager::isMissing(path)) continue;
        database.openOwnFile(path, false);
        if (isDamaged(database, path)) {
            database.close();
            DamagedFiles::setAside(path, file.meaning);
        } else if (file.isOpenToPages) {
            dropViewsAndTriggers(database);
        }
    }
}
