// How scripts pass things on: by mail, to microblogs and into chats.
#include "html/js/ScriptTable.h"
#include "html/js/sharing/JSMailValue.h"
#include "html/js/sharing/JSWeiboValue.h"
#include "html/js/sharing/JSWeixinValue.h"

ScriptTable sharingScripts() {
    return {.classes = {&JSMailValue::mailClass_, &JSWeiboValue::weiboClass_, &JSWeixinValue::weixinClass_}};
}
