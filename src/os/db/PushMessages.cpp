#include "os/db/PushMessages.h"

#include <algorithm>
#include <set>

#include "os/global/Global.h"
#include "os/global/Origin.h"
#include "os/utils/Files.h"
#include "os/utils/Paths.h"
#include "os/utils/Text.h"
#include "platform/device/NSFileManager.h"
#include "platform/device/NSUserDefaults.h"
#include "platform/loop/NSNotificationCenter.h"
#include "platform/notices/Notifications.h"

namespace {
constexpr char Store[] = "pushdata.db", AttachmentFolder[] = "/data/push",
               FoldersAside[] = "/data/pushaside/";

constexpr char CreateTable[] =
    "create table pushmessage(rid integer primary key autoincrement, docid nvarchar(30), title "
    "nvarchar(256), "
    "appid nvarchar(100), hasattach integer(50) default 0, nextaction nvarchar(256), updatetime "
    "nvarchar(50), "
    "isgetattach integer(4) default 0,channelid nvarchar(100), isread integer(4) default 0,identifier "
    "nvarchar(256), operator nvarchar(10), parameter text );";

/// The columns that older stores lack, in the order of the table.
constexpr std::pair<const char*, const char*> LaterColumns[] = {
    {"channelid", "nvarchar(100)"},  {"isread", "integer(4) default 0"},
    {"identifier", "nvarchar(256)"}, {"operator", "nvarchar(10)"},
    {"parameter", "text"},           {"origin", "text"}};

bool addMissingColumns(DataBase& store) {
    const JRef<ArrayList*> rows = store.executeQuery("select * from main.pushmessage limit 0");
    if (rows->isEmpty()) return false;
    const ArrayList& names = *rows->at<ArrayList*>(0);
    std::set<std::string> present;
    for (int i = 0; i < names.length(); ++i) present.insert(names.at<ByteStream*>(i)->c_str());
    return std::ranges::all_of(LaterColumns, [&](const auto& column) {
        const std::string definition = std::string(column.first) + " " + column.second;
        return present.contains(column.first) ||
               store.executeUpdate(newString("alter table pushmessage add column " + definition + ";"));
    });
}

// ---- Origins. The client's own small settings know whose folder data/push is, and each one's position.

constexpr char FolderKey[] = "PUSH FOLDER OF", CodeKey[] = "PUSH FOLDER CODE",
               PositionKey[] = "PUSH POSITION ", NumberKey[] = "PUSH NUMBER ";

NSUserDefaults& notes() {
    return NSUserDefaults::standardUserDefaults();
}

/// The position that an earlier release has kept: with the own server's settings, or, as those of the demo
/// centre are never saved, by itself.
std::string earlierPosition(bool isFirstStart) {
    constexpr char DemoKey[] = "DEMOPUSHPOSITION";
    Global& global = *Global::getGlobal();
    const OaSetInfo& server = *global.getOaSetInfo();
    if (global.getNetWorkSetingType() == NetWorkSettingDemoCentre) {
        const std::string position = notes().stringForKey(DemoKey);
        notes().removeObjectForKey(DemoKey);
        return position;
    }
    const std::string counted = std::as_const(global).getKESTDictionary(server)["PUSH DOC ip"].text();
    const bool isOfThis = counted.empty() || counted == server.ip_->str();
    return isFirstStart && isOfThis ? server.pushDocId_->str() : "0";
}

/// A client that is killed half-way goes on from there: what lies aside already stays there. False when the
/// next one would get the folder of the one before, or miss his own.
bool exchangeFolders(const std::string& before, const std::string& now) {
    const std::string folder = Utils::rootPath() + AttachmentFolder, aside = Utils::rootPath() + FoldersAside;
    // A folder of the system's image can only be copied.
    const auto move = [](const std::string& from, const std::string& to) {
        return rename(from.c_str(), to.c_str()) == 0 || NSFileManager::moveItem(from, to);
    };
    if (!NSFileManager::isFolder(aside + before)) {
        NSFileManager::createFolder(aside);
        move(folder, aside + before);
        if (!NSFileManager::isMissing(folder) || !NSFileManager::createFolder(aside + before)) return false;
    }
    return move(aside + now, folder) || NSFileManager::isMissing(aside + now) ||
           NSFileManager::isFolder(folder);
}

/// Statements about the whole table, when there is one. False when it has to be tried again.
bool changeStore(const char* sql, const SqlValues& values) {
    DataBase store;
    if (!store.open(newString(Store), false))
        return NSFileManager::isMissing(Utils::rootPath() + "/data/db/" + Store);
    if (!store.isTableExit(newString("pushmessage"))) return !store.hasFailed();
    return (addMissingColumns(store) && store.executeUpdate(sql, values)) || store.isReadOnly();
}

void takePosition(const std::string& position) {
    Global& global = *Global::getGlobal();
    JRef<String*>& reached = global.getOaSetInfo()->pushDocId_;
    const JRef<String*> wanted = newString(position.empty() ? "0" : position);
    if (reached->equals(wanted)) return;
    reached = wanted;
    global.saveSetting();
}

/// Who comes for the first time may go on with what the one before has left. False when it has to be tried
/// again.
bool changeOrigin(const std::string& before, const std::string& now) {
    std::string position = notes().stringForKey(PositionKey + now);
    const bool isFirst = position.empty(),
               takesAll = isFirst && Origin::isContinued(before, notes().stringForKey(CodeKey));
    // Rows of an earlier release; it is the client's start then, and the own server is in force.
    if (!changeStore("update pushmessage set origin = ? where origin is null",
                     {before.empty() ? now : before}))
        return false;
    if (takesAll) {
        // Who registers keeps what has come before, and so does who gets another enterprise code: the push
        // service never hears that.
        if (!changeStore("update pushmessage set origin = ? where origin = ?", {now, before})) return false;
        position = notes().stringForKey(PositionKey + before);
    } else if (Utils::isSingleName(newString(before)) && !exchangeFolders(before, now)) {
        return false;
    }
    if (!takesAll) {
        // Nor does the number on the client's icon tell of another user's messages.
        Notifications& notices = Notifications::shared();
        notes().setObject(notices.badge(), NumberKey + before);
        notices.setBadge(int(notes().objectForKey(NumberKey + now).integer()));
    }
    takePosition(position.empty() ? earlierPosition(before.empty()) : position);
    notes().setObject(now, FolderKey);  // first: with a position it would be nobody's first time any more
    notes().setObject(Global::getGlobal()->getOaSetInfo()->pushDocId_->str(), PositionKey + now);
    if (takesAll) notes().removeObjectForKey(PositionKey + before);  // whose messages have gone along
    return true;
}

/// Makes folder and position those of the origin in force.
bool followOrigin() {
    const std::string now = Origin::inForce(), before = notes().stringForKey(FolderKey);
    if (now != before && !changeOrigin(before, now)) return false;
    const PropertyList& settings = Global::getGlobal()->getKESTDictionary();
    notes().setObject(settings["ec"].text(), CodeKey);
    return true;
}

/// The rows of a query without the names of their columns; none when there is no store.
JRef<ArrayList*> rowsOf(const JRef<String*>& sql, const SqlValues& values) {
    DataBase store;
    if (!Utils::openPushMessages(store, false)) return new ArrayList();
    const JRef<ArrayList*> rows = store.executeQuery(sql, values);
    rows->removeAt(rows->length() - 1);
    return rows;
}

JRef<PnsPushMsgInfo*> messageOf(const ArrayList& row) {
    const auto text = [&](int column) {
        const auto* value = row.at<ByteStream*>(column);
        return value ? value->toString() : new String();
    };
    const auto number = [&](int column) { return Utils::parseToInt(text(column), -1); };
    const JRef<PnsPushMsgInfo*> message = new PnsPushMsgInfo();
    message->rid = text(0);
    message->docid = text(1);
    message->title = text(2);
    message->appid = text(3);
    message->hasattach = number(4);
    message->nextaction = text(5);
    message->updatetime = text(6);
    message->isgetattach = number(7);
    message->channelid = text(8);
    message->isread = !text(9)->equals("0");
    message->identifier = text(10);
    message->operator_ = text(11);
    message->parameter = text(12);
    return message;
}

bool deleteRows(const char* sql, const SqlValues& values) {
    DataBase store;
    if (!Utils::openPushMessages(store, true) || !store.executeUpdate(sql, values)) return false;
    NSNotificationCenter::defaultCenter().postSoon(PushMessagesDeleted);
    return true;
}

bool deleteFolderIfAny(const std::string& path) {
    return !Utils::isFileExist(newString(path)) || Utils::deleteFolder(path.c_str());
}
}  // namespace

bool Utils::openPushMessages(DataBase& store, bool create) {
    if (!followOrigin() || !store.open(newString(Store), create)) return false;
    const bool hasTable = store.isTableExit(newString("pushmessage"));
    if (!hasTable && !(create && store.executeUpdate(CreateTable))) return false;
    // As a question: nothing is written into the file.
    const std::string view =
        "create temp view pushmessage as select rid,docid,title,appid,hasattach,nextaction,updatetime,"
        "isgetattach,channelid,isread,identifier,operator,parameter from main.pushmessage where origin = '" +
        Origin::inForce() + "' or origin is null";
    return addMissingColumns(store) && !store.executeQuery(newString(view))->isEmpty();
}

JRef<String*> Utils::pushPosition() {
    const JRef<String*> position = followOrigin()
                                       ? Global::getGlobal()->getOaSetInfo()->pushDocId_
                                       : newString(notes().stringForKey(PositionKey + Origin::inForce()));
    const bool isNumber =
        !isEmpty(position) && position->str().find_first_not_of("0123456789") == std::string::npos;
    return isNumber ? position : newString("0");
}

void Utils::keepPushPosition(const JRef<String*>& position) {
    followOrigin();
    takePosition(position->str());
    notes().setObject(position->str(), PositionKey + Origin::inForce());
}

JRef<ArrayList*> Utils::getPushInfo(const JRef<String*>& sql, const SqlValues& values) {
    const JRef<ArrayList*> rows = rowsOf(sql, values);
    for (int i = 0; i < rows->length(); ++i) rows->setElementAt(messageOf(*rows->at<ArrayList*>(i)), i);
    return rows;
}

int Utils::getPushInfoCountBySql(const JRef<String*>& sql, const SqlValues& values) {
    return rowsOf(sql, values)->length();
}

int Utils::getPushMsgCount() {
    return getPushInfoCountBySql(newString("select rid from pushmessage"));
}

bool Utils::deletePushMsgByID(const JRef<String*>& docId) {
    return isSingleName(docId) &&
           deleteRows(
               "delete from main.pushmessage where rid in (select rid from pushmessage where docid = ?)",
               {docId}) &&
           deleteFolderIfAny(rootPath() + AttachmentFolder + "/" + docId->str());
}

bool Utils::deleteAllPushMsg(const JRef<String*>& newest) {
    if (!deleteRows("delete from main.pushmessage where rid in (select rid from pushmessage) and "
                    "(?1 = '' or rid <= cast(?1 as integer))",
                    {cText(newest)}))
        return false;
    const std::string folder = rootPath() + AttachmentFolder;
    // Asked so that a store which can't be read isn't taken for an empty one.
    if (getPushInfoCountBySql(newString("select 1 where not exists (select 1 from pushmessage)")) > 0)
        return deleteFolderIfAny(folder);
    const JRef<ArrayList*> later = getPushInfo(newString("select * from pushmessage"));
    if (later->isEmpty()) return false;
    std::set<std::string> kept;
    for (int i = 0; i < later->length(); ++i) kept.insert(later->at<PnsPushMsgInfo*>(i)->docid->str());
    const auto names = NSFileManager::contentsOfFolder(folder).value_or(std::vector<std::string>());
    return std::ranges::all_of(names, [&](const std::string& name) {
        return kept.contains(name) || deleteFolderIfAny(folder + "/" + name);
    });
}
