#include "os/db/PushMessages.h"

#include "os/utils/Files.h"
#include "os/utils/Paths.h"
#include "os/utils/Text.h"

namespace {
constexpr char Store[] = "pushdata.db", AttachmentFolder[] = "/data/push";

/// The rows of a query without the names of their columns; none when there is no store.
JRef<ArrayList*> rowsOf(const JRef<String*>& sql, const SqlValues& values) {
    DataBase store;
    if (!store.open(newString(Store), false)) return new ArrayList();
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

/// True as well when there is no store or no table: then there are no messages.
bool deleteRows(const char* sql, const SqlValues& values) {
    DataBase store;
    return !store.open(newString(Store), false) || !store.isTableExit(newString("pushmessage")) ||
           store.executeUpdate(sql, values);
}

bool deleteFolderIfAny(const std::string& path) {
    return !Utils::isFileExist(newString(path)) || Utils::deleteFolder(path.c_str());
}
}  // namespace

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
    return isSingleName(docId) && deleteRows("delete from pushmessage where docid = ?", {docId}) &&
           deleteFolderIfAny(rootPath() + AttachmentFolder + "/" + docId->str());
}

bool Utils::deleteAllPushMsg() {
    return deleteRows("delete from pushmessage", {}) && deleteFolderIfAny(rootPath() + AttachmentFolder);
}
