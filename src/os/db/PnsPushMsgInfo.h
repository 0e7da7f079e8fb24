// One stored push message, a row of the table "pushmessage".
#pragma once

#include "os/base/JRef.h"
#include "os/base/String.h"

class PnsPushMsgInfo : public Object {
  public:
    JRef<String*> rid = new String("-1");  // the row's number
    JRef<String*> docid = new String();    // the server's id; names the folder of the attachments too
    JRef<String*> title = new String();
    JRef<String*> appid = new String();
    JRef<String*> channelid = new String();
    JRef<String*> nextaction = new String();  // what to open for the message
    JRef<String*> updatetime = new String();
    int hasattach = 0;
    int isgetattach = 0;  // 1 while the attachment is still to be fetched
    bool isread = false;
    JRef<String*> identifier = new String();
    JRef<String*> operator_ = new String();  // "delete" or "update", as the server sent it
    JRef<String*> parameter = new String();
};
