#include "view/cache/CacheManager.h"

#include <sstream>

#include "os/base/Logger.h"
#include "os/files/TakenFile.h"
#include "os/utils/Files.h"
#include "os/utils/Paths.h"
#include "os/utils/StoredPaths.h"
#include "platform/device/NSFileManager.h"
#include "platform/loop/NSDate.h"
#include "view/cache/DatabaseManager.h"
#include "view/cache/PhotoUpLoadDataManager.h"

namespace {

JRef<CacheManager*> instance;

/// What means the rows of a key, or one of them.
std::string where(const JRef<String*>& appId, const JRef<String*>& key, const JRef<String*>& id,
                  SqlValues& values) {
    values = {key, cText(appId)};
    const std::string ofKey = " where key=? and (appid=? or appid is null)";
    if (isEmpty(id)) return ofKey;
    values.push_back(id);
    return ofKey + " and id=?";
}

// Lists stand in one column. No path and no text of a page has the separator.

constexpr char Separator = '\x1E';

std::string joined(const std::vector<std::string>& texts) {
    std::string all;
    for (const std::string& text : texts) all += text + Separator;
    return all;
}

/// Below the storage root, which may be moved.
std::string belowRoot(const std::string& path) {
    return path.substr(Utils::rootPath().size() + 1);
}

/// The name of the one below data/drafts that holds all files of a saved value.
std::string folderOf(const std::string& file) {
    std::istringstream parts(file);
    std::string folder;
    for (int i = 0; i < 3; ++i) std::getline(parts, folder, '/');
    return folder;
}

/// Those whose files a field shows itself, as there was no room for copies. They stay until they are old.
std::set<std::string>& foldersInUse() {
    static auto* folders = new std::set<std::string>;
    return *folders;
}

/// In a folder for what fields have captured and drafts have kept. A page that is seen again takes its photos
/// each time, and their copies would fill the disk.
bool isCaptured(const std::string& file) {
    const auto holds = [&](const std::string& folder) {
        return file.starts_with(Utils::rootPath() + "/data/" + folder + "/");
    };
    return holds("tmp") || holds("drafts") || holds("camera") || holds("handwriting");
}

std::string storedFiles(const std::vector<std::string>& files) {
    std::string all;
    for (const std::string& file : files) all += belowRoot(file) + Separator;
    return all;
}

std::vector<std::string> separated(const JRef<String*>& texts) {
    std::vector<std::string> all;
    std::istringstream from(cText(texts));
    for (std::string text; std::getline(from, text, Separator);) all.push_back(text);
    return all;
}

std::string now() {
    return NSDateFormatter("yyyy-MM-dd HH:mm:ss").stringFromDate(NSDate::date());
}

}  // namespace

CacheManager* CacheManager::getInstance() {
    if (!instance) instance = new CacheManager();
    return instance.get();
}

void CacheManager::releaseInstance() {
    instance = nullptr;
}

CacheManager::CacheManager() {
    createTable();
    createDownloadTable();
    createPreviewTable();
}

DatabaseManager* CacheManager::getDatabase() const {
    return DatabaseManager::getInstance();
}

// ---- Saved values

void CacheManager::findOldFiles(CacheDataInfo& row) {
    if (row.type->equals("photoupload")) {
        const std::string folder = PhotoUpLoadDataManager::pathOfFolder(row.value->str());
        for (const auto& photo : PhotoUpLoadDataManager::getInstance().rowsOf(row.value->str())) {
            row.files.push_back(folder + "/" + photo.fileName);
            row.details.insert(row.details.end(), {photo.description, photo.imageUrl});
        }
        return;
    }
    for (const std::string folder : {"data/camera", "data/handsign", "data/handwriting"}) {
        // The storage root may have been moved since.
        const size_t place = row.value->str().rfind("/" + folder + "/");
        if (place == std::string::npos) continue;
        const std::string file =
            Utils::storedPath(newString(row.value->str().substr(place + 1)), {folder.c_str()})->str();
        if (NSFileManager::fileExistsAtPath(file)) row.files.push_back(file);
        if (!row.type->equals("handwriting")) continue;
        const std::string beside = file.substr(0, file.rfind('/') + 1);  // the characters
        for (int i = 0; NSFileManager::fileExistsAtPath(beside + std::to_string(i) + ".png"); ++i)
            row.files.push_back(beside + std::to_string(i) + ".png");
    }
}

void CacheManager::takeOldFiles() {
    const JRef<ArrayList*> rows = getDatabase()->executeQuery(
        newString("select uid,type,value from PageDataInfoTab where "
                  "type in ('camera','handsign','handwriting','photoupload') and files is null"));
    for (int i = 0; i < rows->length() - 1; ++i) {
        const auto text = [&](int column) {
            return DatabaseManager::getValueByIndex(rows->at<ArrayList*>(i), column);
        };
        CacheDataInfo row;
        row.type = text(1);
        row.value = newString(cText(text(2)));
        findOldFiles(row);
        const auto taken = row.files.empty() ? std::nullopt : takeFiles(row.files, DraftFolder);
        if (taken)
            getDatabase()->executeUpdate(
                newString("update PageDataInfoTab set files=?,details=? where uid=?"),
                {storedFiles(*taken), joined(row.details), text(0)});
    }
}

bool CacheManager::isExist(const JRef<String*>& appId, const JRef<String*>& key, const JRef<String*>& id) {
    SqlValues values;
    const std::string rows = "select 1 from PageDataInfoTab" + where(appId, key, id, values) + " limit 1;";
    return getDatabase()->executeQuery(newString(rows), values)->length() > 1;
}

JRef<ArrayList*> CacheManager::query(const JRef<String*>& appId, const JRef<String*>& key,
                                     const JRef<String*>& id) {
    JRef<ArrayList*> found = new ArrayList();
    SqlValues values;
    const std::string sql =
        "select url,key,id,type,value,updatetime,details,files,files is null from PageDataInfoTab" +
        where(appId, key, id, values) + " order by appid;";
    const JRef<ArrayList*> rows = getDatabase()->executeQuery(newString(sql), values);
    for (int i = 0; i < rows->length() - 1; i++) {  // the last row names the columns
        ArrayList& row = *rows->at<ArrayList*>(i);
        JRef<CacheDataInfo*> info = new CacheDataInfo();
        JRef<String*> details, files, isOld;
        JRef<String*>* const fields[] = {&info->url,        &info->key, &info->id, &info->type, &info->value,
                                         &info->updatetime, &details,   &files,    &isOld};
        for (int column = 0; column < int(std::size(fields)); column++) {
            if (const JRef<ByteStream*> text = row.at<ByteStream*>(column))
                *fields[column] = text->toString();
        }
        info->details = separated(details);
        for (const std::string& file : separated(files))
            info->files.push_back(Utils::storedPath(newString(file), {DraftFolder})->str());
        if (cText(isOld) == std::string("1")) findOldFiles(*info);
        found->addElement(info);
    }
    return found;
}

std::optional<std::vector<std::string>> CacheManager::takeFiles(const std::vector<std::string>& files,
                                                                const std::string& folder) {
    const std::string start =
        Utils::rootPath() + "/" + folder + "/" + Utils::getFileNameByCurrentTime(true)->str();
    std::string own = start;
    for (int count = 2; NSFileManager::fileExistsAtPath(own); ++count)
        own = start + "_" + std::to_string(count);
    std::vector<std::string> taken;
    for (const std::string& file : files) {
        taken.push_back(own + "/" + std::to_string(taken.size()) + "/" + file.substr(file.rfind('/') + 1));
        if (Utils::takeFile(file, taken.back(), isCaptured(file))) continue;
        NSFileManager::removeItem(own);
        for (const std::string& each : files)
            if (each.starts_with(Utils::rootPath() + "/" + DraftFolder + "/"))
                foldersInUse().insert(folderOf(belowRoot(each)));
        return std::nullopt;
    }
    return taken;
}

bool CacheManager::placeFile(const std::string& file, const std::string& place) {
    return file.starts_with(Utils::rootPath() + "/data/tmp/")
               ? NSFileManager::putInPlace(file, place)
               : Utils::takeFile(file, place, isCaptured(file));
}

std::optional<std::set<std::string>> CacheManager::foldersOfValues(const std::string& condition,
                                                                   const SqlValues& values) {
    const JRef<ArrayList*> rows =
        getDatabase()->executeQuery(newString("select files from PageDataInfoTab" + condition), values);
    if (rows->isEmpty()) return std::nullopt;
    std::set<std::string> folders;
    for (int i = 0; i < rows->length() - 1; i++)
        for (const std::string& file :
             separated(DatabaseManager::getValueByIndex(rows->at<ArrayList*>(i), 0)))
            folders.insert(folderOf(file));
    return folders;
}

void CacheManager::dropFolders(const std::set<std::string>& folders, const std::string& condition,
                               const SqlValues& values) {
    if (folders.empty()) return;
    const auto needed = foldersOfValues(condition, values);
    for (const std::string& folder : folders) {
        // Pages can write the table.
        if (needed && !needed->contains(folder) && !foldersInUse().contains(folder) &&
            Utils::isSingleName(folder))
            NSFileManager::removeItem(Utils::rootPath() + "/" + DraftFolder + "/" + folder);
    }
}

std::optional<std::string> CacheManager::keepFiles(const std::vector<std::string>& files,
                                                   std::set<std::string>& folders) {
    if (files.empty()) return "";
    const std::string drafts = Utils::rootPath() + "/" + DraftFolder + "/";
    const auto isKeptAlready = [&](const std::string& file) {
        return file.starts_with(drafts) && folders.contains(folderOf(belowRoot(file))) &&
               NSFileManager::fileExistsAtPath(file);
    };
    auto taken = takeFiles(files, DraftFolder);
    // A field shows the draft's own files when there was no room for copies.
    if (!taken && std::ranges::all_of(files, isKeptAlready)) taken = files;
    if (!taken) return std::nullopt;
    folders.insert(folderOf(belowRoot(taken->front())));
    return storedFiles(*taken);
}

bool CacheManager::insert(const JRef<String*>& appId, const JRef<String*>& key,
                          const std::vector<JRef<CacheDataInfo*>>& rows,
                          const std::vector<std::string>& dropped) {
    if (isEmpty(key)) return false;
    SqlValues ofKey;
    const std::string condition = where(appId, key, nullptr, ofKey);
    std::set<std::string> folders = foldersOfValues(condition, ofKey).value_or(std::set<std::string>());

    bool isWhole = true;
    std::vector<std::optional<std::string>> files;  // of each row, as they are stored
    for (const JRef<CacheDataInfo*>& row : rows) {
        files.push_back(keepFiles(row->files, folders));
        if (files.back()) continue;
        isWhole = false;
        KEST_LOG(LogError, "The draft \"%s\" is without the field \"%s\": its file can't be kept",
                 key->c_str(), row->id->trim()->c_str());
    }

    DatabaseManager& database = *getDatabase();
    const char* const put =
        "insert or replace into PageDataInfoTab(url,key,id,type,value,updatetime,details,files,appid) "
        "values(?,?,?,?,?,?,?,?,?);";
    const auto moment = now();  // to write it costs more than to keep a field
    bool isKept = database.beginTransaction();
    for (const std::string& id : dropped) {
        SqlValues ofId;
        const std::string itsRows = where(appId, key, newString(id), ofId);
        isKept = isKept && database.executeUpdate(newString("delete from PageDataInfoTab" + itsRows), ofId);
    }
    for (size_t i = 0; isKept && i < rows.size(); ++i) {
        const CacheDataInfo& row = *rows[i];
        SqlValues ofId;
        const std::string itsRows = where(appId, key, row.id, ofId);
        isKept = files[i] ? database.executeUpdate(newString(put),
                                                   {row.url, key, row.id, row.type, row.value, moment,
                                                    joined(row.details), *files[i], cText(appId)})
                          : database.executeUpdate(newString("delete from PageDataInfoTab" + itsRows), ofId);
    }
    isKept = isKept && database.commitTransaction();
    if (!isKept) database.executeUpdate(newString("rollback"));
    dropFolders(folders, condition, ofKey);
    return isKept && isWhole;
}

bool CacheManager::deleteData(const JRef<String*>& appId, const JRef<String*>& key, const JRef<String*>& id) {
    SqlValues values;
    const std::string condition = where(appId, key, id, values);
    return deleteRows(condition, values);
}

bool CacheManager::deleteApp(const JRef<String*>& appId) {
    return deleteRows(" where appid=?", {appId});
}

bool CacheManager::deleteRows(const std::string& condition, const SqlValues& values) {
    const std::set<std::string> folders =
        foldersOfValues(condition, values).value_or(std::set<std::string>());
    const bool isDeleted =
        getDatabase()->executeUpdate(newString("delete from PageDataInfoTab" + condition), values);
    dropFolders(folders, condition, values);
    return isDeleted;
}
