// The stored push messages as page scripts see them: list, count, delete. The push module fills the table.
#pragma once

#include "os/base/ArrayList.h"
#include "os/base/JRef.h"
#include "os/base/String.h"
#include "os/db/DataBase.h"
#include "os/db/PnsPushMsgInfo.h"

namespace Utils {

/// PnsPushMsgInfo records for a query that selects whole rows ("select * from pushmessage where appid = ?").
/// Empty when there is no store.
JRef<ArrayList*> getPushInfo(const JRef<String*>& sql, const SqlValues& values = {});
int getPushInfoCountBySql(const JRef<String*>& sql, const SqlValues& values = {});
int getPushMsgCount();

/// With its attachments. False for an empty id, one that is no plain name, and when the store refuses.
bool deletePushMsgByID(const JRef<String*>& docId);
/// True when no message and no attachment is left.
bool deleteAllPushMsg();

}  // namespace Utils
