#include "view/push/PushStore.h"

#include <algorithm>

#include "os/base/Logger.h"
#include "os/db/PushMessages.h"
#include "os/global/Origin.h"
#include "os/utils/Files.h"
#include "os/utils/Paths.h"

namespace {

constexpr size_t LongestId = 30;

bool openWithTable(DataBase& database) {
    // Every message that comes is looked for first, and one that replaces others looks for those.
    return Utils::openPushMessages(database, true) &&
           database.executeUpdate(
               "create index if not exists main.pushmessage_docid on pushmessage(docid)") &&
           database.executeUpdate(
               "create index if not exists main.pushmessage_identifier on pushmessage(identifier)");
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
    return Utils::openPushMessages(database, false) && database.executeUpdate(statement, values);
}

bool PushStore::markRead(const JRef<String*>& docid) {
    return operatDB(
        "update main.pushmessage set isread = 1 where rid in (select rid from pushmessage where docid = ?)",
        {docid});
}

bool PushStore::markFetched(const JRef<String*>& docid) {
    return operatDB(
        "update main.pushmessage set isgetattach = 0 where rid in (select rid from pushmessage where docid = "
        "?)",
        {docid});
}

bool PushStore::deleteApp(const JRef<String*>& appId) {
    const JRef<ArrayList*> messages =
        Utils::getPushInfo(newString("select * from pushmessage where appid = ? collate nocase"), {appId});
    if (!operatDB("delete from main.pushmessage where appid = ? collate nocase", {appId})) return false;
    for (int i = 0; i < messages->length(); ++i)
        if (const std::string folder = folderOf(messages->at<PnsPushMsgInfo*>(i)->docid); !folder.empty())
            Utils::deleteFolder(folder.c_str());
    return true;
}

// ---- A batch

// It writes after it has read: with the lock from the beginning nobody comes between.
PushStore::Batch::Batch()
    : isSound_(openWithTable(database_) && database_.executeUpdate("begin immediate")) {}

bool PushStore::Batch::savePushMsg(PnsPushMsgInfo& message) {
    if (!isSound_) return false;
    if (database_.execScalar(newString("select count(*) from pushmessage where docid = ?"),
                             {message.docid})) {
        KEST_LOG(LogError, "[pushmessage] the docid:%s exist.\n", message.docid->c_str());
        return false;
    }
    if (database_.hasFailed()) return isSound_ = false;  // it may be there
    isSound_ = database_.executeUpdate(
        "insert into main.pushmessage(docid,title,appid,hasattach,nextaction,updatetime,isgetattach,"
        "channelid,isread,identifier,operator,parameter,origin) values(?,?,?,?,?,?,?,?,?,?,?,?,?)",
        {message.docid, message.title, message.appid, message.hasattach, message.nextaction,
         message.updatetime, message.isgetattach, message.channelid, int(message.isread), message.identifier,
         message.operator_, message.parameter, Origin::inForce()});
    withdrawn_.erase(message.docid->str());
    if (const JRef<ArrayList*> rows = database_.executeQuery("select last_insert_rowid()");
        rows->length() > 1)
        message.rid = newString(rows->at<ArrayList*>(0)->at<ByteStream*>(0)->c_str());
    return isSound_;
}

void PushStore::Batch::withdraw(const JRef<String*>& appId, const JRef<String*>& identifier,
                                const JRef<String*>& sparedDocid) {
    // Most messages have no identifier: none of them is meant.
    if (!isSound_ || isEmpty(identifier)) return;
    const std::string those =
        " from pushmessage where appid = ? collate nocase and identifier = ? and docid <> ?";
    const SqlValues values{appId, identifier, cText(sparedDocid)};
    const JRef<ArrayList*> rows = database_.executeQuery(newString("select docid" + those), values);
    for (int i = 0; i < rows->length() - 1; ++i)  // the last row names the columns
        withdrawn_.insert(rows->at<ArrayList*>(i)->at<ByteStream*>(0)->c_str());
    if (rows->isEmpty()) return void(isSound_ = false);
    isSound_ = database_.executeUpdate(
        newString("delete from main.pushmessage where rid in (select rid" + those + ")"), values);
}

bool PushStore::Batch::commit() {
    if (!isSound_ || !database_.commitTransaction()) return false;
    for (const std::string& docid : withdrawn_)
        if (const std::string folder = folderOf(newString(docid)); !folder.empty())
            Utils::deleteFolder(folder.c_str());
    return true;
}
