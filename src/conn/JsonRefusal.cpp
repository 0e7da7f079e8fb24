#include "conn/JsonRefusal.h"

#include <algorithm>

#include "os/json/JsonObject.h"
#include "os/utils/Text.h"

int refusalIn(const JsonObject& reply) {
    const int code = Utils::parseToInt(reply.getStr("code"), 0);
    const bool isStatus = code >= 400 && code < 600;
    if (reply.kindOf("success") == JsonNode::False) return isStatus ? code : 1;
    if (reply.kindOf("success") == JsonNode::True || reply.has(newString("id"))) return 0;
    constexpr const char* besideIt[] = {"result", "message", "msg"};
    const bool isReply = std::ranges::any_of(besideIt, [&](auto name) { return reply.has(newString(name)); });
    return isStatus && isReply ? code : 0;
}

JRef<String*> reasonIn(const JsonObject& reply) {
    const JRef<String*> message = reply.getStr("message");
    return newString(unescapeJson((isEmpty(message) ? reply.getStr("msg") : message)->str()));
}
