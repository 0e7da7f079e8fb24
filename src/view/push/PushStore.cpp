#include "view/push/PushStore.h"

#include <algorithm>

#include "os/base/Logger.h"
#include "os/db/PushMessages.h"
#include "os/utils/Files.h"
#include "os/utils/Paths.h"

namespace {

constexpr char File[] = "pushdata.db";
constexpr size_t LongestId = 30;

constexpr char CreateTable[] =
    "create table pushmessage(rid integer primary key autoincrement, docid nvarchar(30), title "
    "nvarchar(256), "
    "appid nvarchar(100), hasattach integer(50) default 0, nextaction nvarchar(256), updatetime "
    "nvarchar(50), "
    "isgetattach integer(4) default 0,channelid nvarchar(100), isread integer(4) default 0,identifier "
    "nvarchar(256), operator nvarchar(10), parameter text );";

/// The columns that older stores lack, in the order of the table.
constexpr std::pair<const char*, const char*> LaterColumns[] = {{"channelid", "nvarchar(100)"},
                                                                {"isread", "integer(4) default 0"},
                                                                {"identifier", "nvarchar(256)"},
                                                                {"operator", "nvarchar(10)"},
                                                                {"parameter", "text"}};

bool addMissingColumns(DataBase& database) {
    const JRef<ArrayList*> rows =
        database.executeQuery("select * from pushmessage order by rid asc limit 1;");
    if (rows->isEmpty()) return false;
    const ArrayList& names = *rows->at<ArrayList*>(rows->length() - 1);
    std::set<std::string> present;
    for (int i = 0; i < names.length(); ++i) present.insert(names.at<ByteStream*>(i)->c_str());
    return std::ranges::all_of(LaterColumns, [&](const auto& column) {
        const std::string definition = std::string(column.first) + " " + column.second;
        return present.contains(column.first) ||
               database.executeUpdate(newString("alter table pushmessage add column " + definition + ";"));
    });
}

bool openWithTable(DataBase& database) {
    if (!database.open(newString(File), true)) return false;
    const bool hasTable = database.isTableExit(newString("pushmessage"))
                              ? addMissingColumns(database)
                              : database.executeUpdate(CreateTable);
    // Every message that comes is looked for first, and one that replaces others looks for those.
    return hasTable &&
           database.executeUpdate("create index if not exists pushmessage_docid on pushmessage(docid)") &&
           database.executeUpdate(
               "create index if not exists pushmessage_identifier on pushmessage(identifier)");
}

}  // namespace

bool PushStore::checkPushDB() {
    DataBase database;
    return openWithTable(database);
}

bool PushStore::isMessageId(const JRef<String*>& docid) {
    return !isEmpty(docid) && docid->str().size() <= LongestId &&
           docid->str().find_first_not_of("0123456789") == std::string::npos;
}

std::string PushStore::folderOf(const JRef<String*>& docid) {
    return isMessageId(docid) ? Utils::rootPath() + "/data/push/" + docid->str() + "/" : std::string();
}

JRef<PnsPushMsgInfo*> PushStore::find(const JRef<String*>& docid) {
    return Utils::getPushInfo(newString("select * from pushmessage where docid = ?"), {docid})
        ->at<PnsPushMsgInfo*>(0);
}

JRef<ArrayList*> PushStore::pending() {
    return Utils::getPushInfo(newString("select * from pushmessage where isgetattach = 1"));
}

int PushStore::unreadCount() {
    return Utils::getPushInfoCountBySql(newString("select rid from pushmessage where isread = 0"));
}

bool PushStore::operatDB(const char* statement, const SqlValues& values) {
    DataBase database;
    return database.open(newString(File), false) && database.isTableExit(newString("pushmessage")) &&
           database.executeUpdate(statement, values);
}

bool PushStore::markRead(const JRef<String*>& docid) {
    return operatDB("update pushmessage set isread = 1 where docid = ?", {docid});
}

bool PushStore::markFetched(const JRef<String*>& docid) {
    return operatDB("update pushmessage set isgetattach = 0 where docid = ?", {docid});
}

bool PushStore::deleteApp(const JRef<String*>& appId) {
    return operatDB("delete from pushmessage where appid = ? collate nocase", {appId});
}

// ---- A batch

PushStore::Batch::Batch() : isSound_(openWithTable(database_) && database_.beginTransaction()) {}

bool PushStore::Batch::savePushMsg(const PnsPushMsgInfo& message) {
    if (!isSound_) return false;
    if (database_.execScalar(newString("select count(*) from pushmessage where docid = ?"),
                             {message.docid})) {
        KEST_LOG(LogError, "[pushmessage] the docid:%s exist.\n", message.docid->c_str());
        return false;
    }
    isSound_ = database_.executeUpdate(
        "insert into pushmessage(docid,title,appid,hasattach,nextaction,updatetime,isgetattach,channelid,"
        "isread,identifier,operator,parameter) values(?,?,?,?,?,?,?,?,?,?,?,?)",
        {message.docid, message.title, message.appid, message.hasattach, message.nextaction,
         message.updatetime, message.isgetattach, message.channelid, int(message.isread), message.identifier,
         message.operator_, message.parameter});
    withdrawn_.erase(message.docid->str());
    return isSound_;
}

void PushStore::Batch::withdraw(const JRef<String*>& appId, const JRef<String*>& identifier,
                                const JRef<String*>& sparedDocid) {
    if (!isSound_) return;
    const std::string those =
        " from pushmessage where appid = ? collate nocase and identifier = ? and docid <> ?";
    const SqlValues values{appId, identifier, cText(sparedDocid)};
    const JRef<ArrayList*> rows = database_.executeQuery(newString("select docid" + those), values);
    for (int i = 0; i < rows->length() - 1; ++i)  // the last row names the columns
        withdrawn_.insert(rows->at<ArrayList*>(i)->at<ByteStream*>(0)->c_str());
    isSound_ = database_.executeUpdate(newString("delete" + those), values);
}

bool PushStore::Batch::commit() {
    if (!isSound_ || !database_.commitTransaction()) return false;
    for (const std::string& docid : withdrawn_)
        if (const std::string folder = folderOf(newString(docid)); !folder.empty())
            Utils::deleteFolder(folder.c_str());
    return true;
}
