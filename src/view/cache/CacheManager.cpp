#include "view/cache/CacheManager.h"

#include "platform/loop/NSDate.h"
#include "view/cache/DatabaseManager.h"

namespace {

JRef<CacheManager*> instance;

/// The end of a statement that means the rows of a key, or one of them.
std::string where(const JRef<String*>& key, const JRef<String*>& id, SqlValues& values) {
    values.push_back(key);
    if (isEmpty(id)) return " where key=?;";
    values.push_back(id);
    return " where key=? and id=?;";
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

bool CacheManager::isExist(const JRef<String*>& url, const JRef<String*>& key, const JRef<String*>& id) {
    return !query(url, key, id)->isEmpty();
}

JRef<ArrayList*> CacheManager::query(const JRef<String*>&, const JRef<String*>& key,
                                     const JRef<String*>& id) {
    JRef<ArrayList*> found = new ArrayList();
    if (isEmpty(key)) return found;
    SqlValues values;
    const std::string sql =
        "select url,key,id,type,value,updatetime from PageDataInfoTab" + where(key, id, values);
    const JRef<ArrayList*> rows = getDatabase()->executeQuery(newString(sql), values);
    for (int i = 0; i < rows->length() - 1; i++) {  // the last row names the columns
        ArrayList& row = *rows->at<ArrayList*>(i);
        JRef<CacheDataInfo*> info = new CacheDataInfo();
        JRef<String*>* const fields[] = {&info->url,  &info->key,   &info->id,
                                         &info->type, &info->value, &info->updatetime};
        for (int column = 0; column < 6; column++) {
            if (const JRef<ByteStream*> text = row.at<ByteStream*>(column))
                *fields[column] = text->toString();
        }
        found->addElement(info);
    }
    return found;
}

bool CacheManager::insert(const JRef<CacheDataInfo*>& row) {
    return !isEmpty(row->key) &&
           getDatabase()->executeUpdate(
               newString(
                   "insert into PageDataInfoTab(url,key,id,type,value,updatetime) values(?,?,?,?,?,?);"),
               {row->url, row->key, row->id, row->type, row->value, now()});
}

bool CacheManager::upDate(const JRef<CacheDataInfo*>& row) {
    SqlValues values{row->value, now()};
    const std::string sql =
        "update PageDataInfoTab set value=?,updatetime=?" + where(row->key, row->id, values);
    return getDatabase()->executeUpdate(newString(sql), values);
}

bool CacheManager::deleteData(const JRef<CacheDataInfo*>& row) {
    SqlValues values;
    const std::string sql = "delete from PageDataInfoTab" + where(row->key, row->id, values);
    return getDatabase()->executeUpdate(newString(sql), values);
}
