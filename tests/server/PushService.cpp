#include "PushService.h"

#include <ctime>
#include <sstream>

#include "Texts.h"

namespace standin {
namespace {

constexpr std::string_view Services = "/pns/services/";
constexpr size_t MessagesInAList = 500;

struct Channel {
    const char *id, *name, *description, *chineseName, *chineseDescription;
};
constexpr Channel Channels[] = {{"news", "News", "What is going on in the company", "新闻", "公司动态"},
                                {"orders", "Orders", "When an order is on its way", "订单", "订单发货提醒"},
                                {"canteen", "Canteen", "The menu of the day", "食堂", "每日菜单"}};

Answer xml(const std::string& body) {
    return {200, {{"Content-Type", "text/xml;charset=UTF-8"}}, body};
}

std::string element(const std::string& name, const std::string& text) {
    return "<" + name + ">" + escaped(text) + "</" + name + ">";
}

void fillIn(std::string& page, const std::string& mark, const std::string& text) {
    if (const size_t at = page.find(mark); at != std::string::npos)
        page.replace(at, mark.size(), escaped(text));
}

}  // namespace

std::string PushService::send(Message message) {
    std::lock_guard lock(mutex_);
    if (!message.channel.empty() && !subscriptions_[message.app].contains(message.channel)) return "";
    // By the clock, so that a server started anew goes on beyond the position that a client has reached.
    if (message.id.empty()) message.id = std::to_string(lastId_ = std::max<long>(lastId_ + 1, time(nullptr)));
    return messages_.emplace_back(std::move(message)).id;
}

std::optional<Answer> PushService::answer(const Request& request) {
    if (!isOffered_) return {};
    std::lock_guard lock(mutex_);
    const std::string cmd = request["cmd"];
    if (cmd == "GETPUSHPARAMS") return parameters(request);
    if (cmd == "GETCHANNELLIST") return channels(request);
    if (cmd == "SUBSCRIBE") return subscribe(request);
    if (!request.path.starts_with(Services)) return {};
    const std::string operation = request.path.substr(Services.size());
    if (operation == "register")
        return xml("<result><resultcode>0</resultcode><pushtype><type>APNS</type></pushtype></result>");
    if (operation == "getList") return list(request);
    if (operation.starts_with("getDoc/")) return attachment(operation.substr(operation.find('/') + 1));
    return {};
}

Answer PushService::parameters(const Request& request) const {
    const bool isSubscribed =
        std::ranges::any_of(subscriptions_, [](auto& app) { return !app.second.empty(); });
    return xml("<params><param key=\"pushserviceurl\">http://" + escaped(request["Host"]) +
               "/pns</param><param key=\"subscribed\">" + (isSubscribed ? "true" : "false") +
               "</param></params>");
}

Answer PushService::channels(const Request& request) {
    const bool inChinese = wantsChinese(request);
    std::string list;
    for (const Channel& channel : Channels) {
        const std::string state = subscriptions_[request["appid"]].contains(channel.id) ? "true" : "false";
        list += std::string("<channel id=\"") + channel.id + "\" name=\"" +
                (inChinese ? channel.chineseName : channel.name) + "\" description=\"" +
                (inChinese ? channel.chineseDescription : channel.description) +
                "\" subscribed=\"false\" selected=\"" + state + "\"/>";
    }
    Answer answer = xml("<channels>" + list + "</channels>");
    answer.headers.emplace_back("Push-Type", "APNS");
    return answer;
}

Answer PushService::subscribe(const Request& request) {
    std::set<std::string>& wanted = subscriptions_[request["appid"]];
    wanted.clear();
    for (const Channel& channel : Channels)
        if (request.body.find(element("channel", channel.id)) != std::string::npos) wanted.insert(channel.id);
    return xml("<result><resultcode>0</resultcode></result>");
}

Answer PushService::list(const Request& request) const {
    const long position = atol(request["maxdocid"].c_str());
    std::string list;
    size_t waiting = 0;
    for (const Message& message : messages_) {
        if (atol(message.id.c_str()) <= position || ++waiting > MessagesInAList) continue;
        const std::string content =
            "<msg>" + element("title", message.title) + element("appid", message.app) +
            element("channelid", message.channel) + element("page", message.page) +
            element("identifier", message.identifier) + element("operator", message.operation) +
            element("parameter", message.parameter) + "</msg>";
        list += "<push>" + element("pushid", message.id) +
                element("hasattach", message.attachment.empty() ? "false" : "true") +
                element("msgcontent", content) + "</push>";
    }
    return xml(std::string("<pushlist hasmore=\"") + (waiting > MessagesInAList ? "true" : "false") + "\">" +
               list + "</pushlist>");
}

Answer PushService::attachment(const std::string& id) const {
    for (const Message& message : messages_)
        if (message.id == id && !message.attachment.empty())
            return {200, {{"Content-Type", "application/zip"}}, zip(message.attachment)};
    return {404, {{"Content-Type", "text/plain"}}, "There is no such attachment\n"};
}

PushService::Message parseMessage(const std::string& text, const std::string& pageTemplate) {
    std::istringstream lines(text);
    Headers fields;
    for (std::string line; std::getline(lines, line);) {
        if (line.ends_with('\r')) line.pop_back();
        const size_t colon = line.find(": ");
        if (line.empty()) break;
        if (colon != std::string::npos) fields.emplace_back(line.substr(0, colon), line.substr(colon + 2));
    }
    PushService::Message message{.title = header(fields, "title"),
                                 .app = header(fields, "app"),
                                 .channel = header(fields, "channel"),
                                 .identifier = header(fields, "identifier"),
                                 .operation = header(fields, "operator"),
                                 .parameter = header(fields, "parameter")};
    if (message.app.empty()) message.app = "gallery@lumenwise";
    const std::string body(std::istreambuf_iterator<char>(lines), {});
    if (body.empty()) return message;
    std::string& page = message.attachment["index.xhtml"] = pageTemplate;
    fillIn(page, "${text}", body);
    fillIn(page, "${title}", message.title);
    message.page = "push:index.xhtml";
    return message;
}

}  // namespace standin
