#include "view/usage/UsagePostData.h"

#include "os/base/Logger.h"
#include "os/json/JsonMembers.h"
#include "platform/device/NSString.h"
#include "platform/net/HttpRequest.h"

namespace {

JsonNode objectOf(const UsageRow& row, const std::string& label, bool timesAsNumbers) {
    JsonNode object{JsonNode::Object, "", label, {}};
    for (const auto& [key, value] : row) {
        if (timesAsNumbers && (key.ends_with("time") || key.ends_with("millis")))
            object.children.push_back(
                {JsonNode::Number, std::to_string(NSString::longLongValue(value)), key, {}});
        else
            object.children.push_back({JsonNode::Text, escapeJson(value), key, {}});
    }
    return object;
}

UsageDataStatus outcomeOf(const HttpRequest& request) {
    if (request.error() != HttpErrorNone) return {"0", "network connection error"};
    const std::string& body = request.responseBody();
    auto reply = JsonNode::parse(body);
    if (!reply) reply = JsonNode::parse(NSString::removePercentEscapes(body).value_or(""));
    if (request.responseStatusCode() / 100 != 2) return {};
    // Over HTTP any answer is the server's yes, unless it is a page, as a network that wants a login sends
    // it: sent again the usage would count twice.
    const bool hasCode = reply && reply->find("code");
    if (!hasCode && request.url().scheme() == "http" && body.find('<') == body.npos) return {"1", "success"};
    if (!hasCode) return {};
    return {memberText(*reply, "code"), memberText(*reply, "message")};
}

}  // namespace

std::string UsagePostData::document() const {
    const bool isSecure = serverURL.starts_with("https://");
    UsageRow client{{"ecid", terminal.appecid},
                    {"appkey", terminal.appkey},
                    {"sdkversion", terminal.sdkversion},
                    {"appversion", terminal.appversion},
                    {"deviceid", terminal.deviceid},
                    {"mnc", terminal.mnc},
                    {"mcc", terminal.mcc},
                    {"network", terminal.network}};
    if (!isSecure)
        client.insert({{"appstartmillis", terminal.lastEnterTime.empty() ? "0" : terminal.lastEnterTime},
                       {"requestsource", "vantro"},
                       {"clientversion", terminal.clientversion},
                       {"clientgprsflow", "0"},
                       {"clientwififlow", "0"}});
    JsonNode whole{JsonNode::Object, "", "", {objectOf(client, "clientinfo", false)}};
    for (const UsageLog* log : UsageLog::all) {
        JsonNode rows{JsonNode::Array, "", log->name, {}};
        for (const UsageEntry& entry : entries) {
            if (entry.log != log) continue;
            UsageRow row = entry.row;
            if (!isSecure)
                for (const char* key : {"appkey", "appversion"}) row.erase(key);
            rows.children.push_back(objectOf(row, "", timesAsNumbers));
        }
        if (!rows.children.empty()) whole.children.push_back(std::move(rows));
    }
    return whole.write();
}

void UsagePostData::postDataLogs(RunLoop::Target target,
                                 std::function<void(const UsageDataStatus&)> done) const {
    const auto url = NSURL::URLWithString(serverURL + "/uaaup");
    if (!url) return done({"0", "network connection error"});
    const std::string body = document();
    KEST_LOG(LogDebug, "[UsagePostData postDataLogs] appid=%s appversion=%s, %zu bytes",
             terminal.appkey.c_str(), terminal.appversion.c_str(), body.size());
    const auto request = HttpRequest::requestWithURL(*url);
    request->appendPostData(body);
    request->setTimeOutSeconds(60);
    request->setUseCookies(false);  // the platform's session is not this server's to see or to change
    request->setCompletion(target, [done = std::move(done)](HttpRequest& ended) { done(outcomeOf(ended)); });
    request->startAsynchronous();
}
