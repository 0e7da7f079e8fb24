#include "view/push/PushProtocol.h"

#include "os/base/Logger.h"
#include "os/base/Texts.h"
#include "os/global/Global.h"
#include "os/utils/Dates.h"
#include "os/utils/Encodings.h"
#include "os/utils/Text.h"
#include "os/xml/DomParser.h"
#include "os/xml/MarkupFault.h"
#include "platform/device/NSURL.h"
#include "view/push/ChannelInfo.h"

namespace {

constexpr char HttpPort[] = "80", HttpsPort[] = "443";

std::string escaped(const Object* value) {
    std::string text = replaced(textOf(value), "&", "&amp;");
    text = replaced(replaced(std::move(text), "<", "&lt;"), ">", "&gt;");
    return replaced(std::move(text), "\"", "&quot;");
}

std::string withoutOuterSlashes(const std::string& path) {
    const size_t start = path.find_first_not_of('/');
    return start == path.npos ? "" : path.substr(start, path.find_last_not_of('/') + 1 - start);
}

/// The content travels as escaped text.
void readContent(const JRef<String*>& text, PnsPushMsgInfo& message) {
    // Where the parser has resolved the references already, a second round would spoil "&amp;" in a title.
    const JRef<String*> markup = text->trim()->startsWith("<") ? text : Utils::unescapeXml(text);
    const JRef<DomElement*> content = DomParser::parseXmlText(markup);
    if (!content)
        KEST_LOG(LogWarn, "A push message isn't well formed: %s", Utils::markupFault(markup).c_str());
    const auto part = [&](const char* name) {
        return content ? PushProtocol::childText(*content, name) : Utils::textOfElement(markup, name);
    };
    message.title = part("title");
    message.appid = part("appid");
    message.channelid = part("channelid");
    message.nextaction = part("page");
    message.identifier = part("identifier");
    message.parameter = part("parameter");
    if (const JRef<DomElement*> parameter = content ? content->selectChildNode("parameter") : nullptr)
        message.parameter = parameter->getText();  // the sender's own, as it stands
    message.operator_ = part("operator");
}

}  // namespace

std::string PushProtocol::getAbosultURL(const OaSetInfo& server) {
    if (isEmpty(server.pushServiceHost_)) return {};
    std::string port = cText(server.usessl_ ? server.pushServiceSslPort_ : server.pushServicePort_);
    if (port.empty()) port = server.usessl_ ? HttpsPort : HttpPort;
    return (server.usessl_ ? "https://" : "http://") + server.pushServiceHost_->str() + ":" + port + "/" +
           withoutOuterSlashes(cText(server.pushServicePath_)) + "/services/";
}

bool PushProtocol::takeServiceUrl(const JRef<String*>& url, OaSetInfo& server) {
    const auto parts = url->indexOf("://") > 0 ? NSURL::URLWithString(url->trim()->str()) : std::nullopt;
    if (!parts || parts->host().empty()) return false;
    const std::string port = std::to_string(parts->port());
    server.pushServiceUrl_ = url;
    server.pushServiceHost_ = newString(parts->host());
    server.pushServicePort_ = newString(parts->port() > 0 ? port : HttpPort);
    server.pushServiceSslPort_ = newString(parts->port() > 0 ? port : HttpsPort);
    server.pushServicePath_ = newString(withoutOuterSlashes(parts->path()));
    return true;
}

void PushProtocol::setStandardHead(LinkerHashMap& headers) {
    const Global& global = *Global::getGlobal();
    headers.put("imsi", cText(global.getIMSI()));
    headers.put("esn", cText(global.getESN()));
    headers.put("pin", cText(global.getDeviceToken()));
}

std::string PushProtocol::registerBody(const JRef<String*>& pushType, const ArrayList& tokens) {
    std::string body = "<?xml version=\"1.0\" encoding=\"UTF-8\" ?>\r\n";
    body += "<reg pushtype=\"" + escaped(pushType.get()) + "\">\r\n";
    for (int i = 0; i < tokens.length(); ++i) {
        const auto* pairs = tokens.at<LinkerHashMap*>(i);
        if (!pairs || i >= pairs->size()) continue;
        body += "<pushtoken type=\"" + escaped(pairs->keyAt(i).get()) + "\">" +
                escaped(pairs->valueAt(i).get()) + "</pushtoken>\r\n";
    }
    return body + "</reg >\r\n";
}

std::string PushProtocol::subscribeBody(const ArrayList* channels, const HashMap* parameters) {
    std::string body = "<?xml version=\"1.0\" encoding=\"UTF-8\"?>\r\n<subscribe>\r\n <channels>\r\n";
    for (int i = 0; channels && i < channels->length(); ++i)
        body += "<channel>" + escaped(channels->at<Object*>(i)) + "</channel>\r\n";
    body += "</channels>\r\n<params>";
    if (parameters) {
        parameters->beginInterate();
        for (int i = 0; i < parameters->size(); ++i)
            body += "<param key=\"" + escaped(parameters->keyAt(i).get()) + "\" value=\"" +
                    escaped(parameters->valueAt(i).get()) + "\" /> ";
        parameters->endInterate();
    }
    return body + "</params>\r\n</subscribe>";
}

JRef<String*> PushProtocol::childText(const DomElement& parent, const char* name) {
    const JRef<DomElement*> child = parent.selectChildNode(name);
    return child ? child->getText()->trim() : String::nullString();
}

void PushProtocol::parseChannelsXml(const DomElement& root, HashMap& channels) {
    channels.clear();
    const JRef<ArrayList*> elements = root.selectChildNodes("channel");
    for (int i = 0; i < elements->length(); ++i) {
        const DomElement& element = *elements->at<DomElement*>(i);
        const JRef<ChannelInfo*> channel = new ChannelInfo();
        channel->id = element.getAttribute("id");
        channel->name = element.getAttribute("name");
        channel->description = element.getAttribute("description");
        channel->subscribed = element.getAttribute("subscribed")->equalsIgnoreCase("true");
        channel->selected = element.getAttribute("selected")->equalsIgnoreCase("true");
        channels.put(channel->id, channel);
    }
}

std::vector<PushProtocol::Entry> PushProtocol::parseList(const DomElement& root) {
    const JRef<String*> now = Utils::gettimestring()->substring(0, 19);
    const JRef<ArrayList*> elements = root.selectChildNodes("push");
    std::vector<Entry> entries(elements->length());
    for (int i = 0; i < elements->length(); ++i) {
        const DomElement& element = *elements->at<DomElement*>(i);
        PnsPushMsgInfo& message = *entries[i].message;
        readContent(childText(element, "msgcontent"), message);
        message.docid = childText(element, "pushid");
        message.updatetime = now;
        message.hasattach = message.isgetattach = childText(element, "hasattach")->equalsIgnoreCase("true");
        entries[i].isComplete = bool(element.selectChildNode("hasattach"));
    }
    return entries;
}
