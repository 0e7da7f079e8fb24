// The stored push messages as the push module writes them: the table "pushmessage" of pushdata.db, and a
// folder for each message's attachment. Whoever only lists or deletes messages uses os/db/PushMessages.h.
#pragma once

#include <set>

#include "os/db/DataBase.h"
#include "os/db/PnsPushMsgInfo.h"

class PushStore {
  public:
    /// Makes the table, or gives an older one the columns that it lacks.
    static bool checkPushDB();
    /// Ids come from servers and from links, and they name folders: only decimal digits count.
    static bool isMessageId(const JRef<String*>& docid);
    /// Where the attachment is unpacked, with a slash at its end; empty for what is no id.
    static std::string folderOf(const JRef<String*>& docid);

    /// None when it isn't stored.
    static JRef<PnsPushMsgInfo*> find(const JRef<String*>& docid);
    /// PnsPushMsgInfos whose attachment is still to be fetched.
    static JRef<ArrayList*> pending();
    static int unreadCount();
    static bool markRead(const JRef<String*>& docid);
    static bool markFetched(const JRef<String*>& docid);
    /// The folders of the attachments stay.
    static bool deleteApp(const JRef<String*>& appId);

    /// Changes that are kept all together by commit(), or not at all.
    class Batch {
      public:
        Batch();
        /// False also when a message with that id is stored already.
        bool savePushMsg(PnsPushMsgInfo& message);
        /// Deletes the messages that the app's sender has given this identifier, but for the one named.
        void withdraw(const JRef<String*>& appId, const JRef<String*>& identifier,
                      const JRef<String*>& sparedDocid);
        bool hasWithdrawn(const JRef<String*>& docid) const { return withdrawn_.contains(docid->str()); }
        /// False when any change has failed; nothing is kept then.
        bool commit();

      private:
        DataBase database_;
        bool isSound_;
        std::set<std::string> withdrawn_;  // ids; their folders go after the commit
    };

  private:
    /// Runs a statement that changes rows; false without a store.
    static bool operatDB(const char* statement, const SqlValues& values);
};
