// The stored push messages: whose they are, and what page scripts do with them: list, count, delete. The push
// module fills the table.
//
// Each server counts its messages itself, so number 3 of one has nothing to do with number 3 of another. The
// table "pushmessage" of pushdata.db holds those of all servers and users, each row with its Origin. The
// folder data/push holds the attachments of the origin in force, each under its message's number; those of
// the others lie aside until theirs is in force again.
#pragma once

#include "os/base/ArrayList.h"
#include "os/base/JRef.h"
#include "os/base/String.h"
#include "os/db/DataBase.h"
#include "os/db/PnsPushMsgInfo.h"

/// Posted after messages were deleted.
inline constexpr const char* PushMessagesDeleted = "PushMessagesDeleted";

namespace Utils {

/// Opens the store, whose table has all columns then. Under its name a connection reads the messages of the
/// origin in force; "main.pushmessage" is the whole table. False also when there is none and none is made.
bool openPushMessages(DataBase& store, bool create);
/// Up to which message the origin in force has sent its list; "0" when it is to send all. Kept with the
/// settings, too.
JRef<String*> pushPosition();
void keepPushPosition(const JRef<String*>& position);

/// PnsPushMsgInfo records for a query that selects whole rows ("select * from pushmessage where appid = ?").
/// Empty when there is no store.
JRef<ArrayList*> getPushInfo(const JRef<String*>& sql, const SqlValues& values = {});
int getPushInfoCountBySql(const JRef<String*>& sql, const SqlValues& values = {});
int getPushMsgCount();

/// With its attachments. False for an empty id, one that is no plain name, and when the store refuses.
bool deletePushMsgByID(const JRef<String*>& docId);
/// With their attachments; true when none is left. With a message's "rid" those that came after it stay.
bool deleteAllPushMsg(const JRef<String*>& newest = nullptr);

}  // namespace Utils
