#include "html/js/sharing/JSWeixinValue.h"

#include <algorithm>

#include "conn/DirectHttp.h"
#include "html/HtmlPage.h"
#include "html/PageLinks.h"
#include "os/base/Texts.h"
#include "os/global/Global.h"
#include "os/json/JsonMembers.h"
#include "os/net/OaSetInfo.h"
#include "os/net/UrlUtil.h"
#include "os/utils/Images.h"
#include "os/utils/Paths.h"
#include "platform/device/NSFileManager.h"
#include "platform/graphics/UIImage.h"

using enum ScriptProperty::Access;

namespace {

constexpr int ThumbnailBytes = 30000;

bool isAddress(const std::string& link) {
    static constexpr const char* schemes[] = {"http:", "https:", "ftp://", "sftp://", "cache@", "directurl:"};
    return std::ranges::any_of(schemes, [&](const char* scheme) { return link.starts_with(scheme); });
}

/// The picture is fetched directly in any case, so what a link says about caches only stands in the way.
std::string plainAddress(const std::string& link) {
    for (const std::string_view mark : {"cache@://", "cache@", "directurl:"})
        if (link.starts_with(mark)) return link.substr(mark.size());
    return link;
}

template <JSWeixinValue::Kind Kind>
ScriptProperty callback(const char* name, int number) {
    return {name, number, Enumerable, {}, [](JSWeixinValue& weixin, ScriptArgument value) {
                if (const ScriptFunction function = value.function()) weixin.callbacks[Kind] = function;
            }};
}

/// A call with anything but one object is ignored.
template <void (JSWeixinValue::*Send)(const JsonNode&)>
void withParts(JSWeixinValue& weixin, ScriptCall& call) {
    if (call.count() != 1) return;
    if (const auto parts = JsonNode::parse(cText(call[0].json()))) (weixin.*Send)(*parts);
}

}  // namespace

JSWeixinValue::JSWeixinValue(HtmlPage* page) : Sharer(page, weixinClass_) {
    SharingSdk::chat().registerApp({cText(Global::getGlobal()->getOaSetInfo()->weixin_), "", ""});
}

NSData JSWeixinValue::bytesOf(const std::string& link) const {
    if (link.empty() || !page_) return {};
    return NSFileManager::readFile(
        Utils::allowedPath(cText(Utils::getAbsolutionPath(newString(link), page_.get()))));
}

void JSWeixinValue::share(Kind kind, SharingSdk::Request request) {
    kind_ = kind;
    request.fields["scene"] = type == 0 ? "0" : "1";
    ask(SharingSdk::chat(), request, Receiver::NewestOfPage,
        [](Sharer& receiver, const SharingSdk::Response& response) {
            auto& weixin = static_cast<JSWeixinValue&>(receiver);
            weixin.report(response.status == 0, weixin.callbacks[weixin.kind_]);
        });
}

void JSWeixinValue::sendText(const std::string& text) {
    share(Text, {"text", {{"text", text}}});
}

void JSWeixinValue::sendImage(const std::string& link) {
    const NSData bytes = bytesOf(link);
    const auto picture = UIImage::imageWithData(bytes);
    if (!picture) return;
    const bool asPng = link.ends_with(".png");
    const auto small = Utils::scaleImageBySize(picture, asPng, ThumbnailBytes);
    share(Image, {"image", {}, bytes, !small ? NSData() : asPng ? small->pngData() : small->jpegData(1)});
}

void JSWeixinValue::sendMultipleImage(const JsonNode& parts) {
    const std::string link = UrlUtil::withPlainScheme(memberText(parts, "realImgPath"));
    const auto send = [self = JRef<JSWeixinValue*>(this),
                       thumbnail = bytesOf(memberText(parts, "thumImgPath"))](const NSData& bytes) {
        if (bytes && self->page_) self->share(ImageWithThumbnail, {"image", {}, bytes, thumbnail});
    };
    if (!isAddress(link)) return send(bytesOf(link));
    HttpReqEvent request;
    request.params->put("url", plainAddress(link).c_str());
    DirectHttp::directHttpInstance()->processImageHTTPRequestInfo(request,
                                                                  [send](const DirectHttp::Answer& answer) {
                                                                      if (answer.isPicture())
                                                                          send(answer.body);
                                                                  });
}

void JSWeixinValue::sendWebPage(const JsonNode& parts) {
    SharingSdk::Request request{"webpage", {}, {}, bytesOf(memberText(parts, "imgPath"))};
    for (const char* key : {"url", "title", "description"})
        if (parts.find(key)) request.fields[key] = memberText(parts, key);
    share(WebPage, request);
}

const ScriptClass JSWeixinValue::weixinClass_{
    .name = "WeixinInfo",
    .construct = [](ScriptCall& call) { return new JSWeixinValue(call.page()); },
    .hasOneObject = true,
    .properties = {{"objName", 0, ReadOnly, "weixininfo"},
                   {"type // 0: to a friend, 1: to all friends", 1, Enumerable,
                    [](JSWeixinValue& weixin) { return weixin.type; },
                    [](JSWeixinValue& weixin, ScriptArgument value) { weixin.type = value.integer(0); }},
                   callback<Text>("textcallback -> function(weixinInfo) // after sendText", 2),
                   callback<Image>("imagecallback -> function(weixinInfo) // after sendImage", 3),
                   callback<ImageWithThumbnail>(
                       "multipleImageCallback -> function(weixinInfo) // after sendMultipleImage", 4),
                   callback<WebPage>("webPageCallback -> function(weixinInfo) // after sendWebPage", 5),
                   {"result // 0 for a success, otherwise -1", 6, ReadOnly,
                    [](JSWeixinValue& weixin) { return weixin.result; }}},
    .methods = {{"sendText(text)",
                 [](JSWeixinValue& weixin, ScriptArgument text) { weixin.sendText(cText(text.text())); }},
                {"sendImage(path)",
                 [](JSWeixinValue& weixin, ScriptArgument link) { weixin.sendImage(cText(link.text())); }},
                {"sendMultipleImage({realImgPath, thumImgPath}) // weixin.sendMultipleImage({realImgPath: "
                 "'res:large.jpg', thumImgPath: 'res:small.jpg'})",
                 withParts<&JSWeixinValue::sendMultipleImage>},
                {"sendWebPage({url, title, description, imgPath}) // weixin.sendWebPage({url: "
                 "'http://acme.example', title: 'Acme', description: 'Our teas', imgPath: 'res:logo.png'})",
                 withParts<&JSWeixinValue::sendWebPage>},
                {"isWeixinInstalled() -> boolean",
                 [](JSWeixinValue&) { return SharingSdk::chat().isInstalled(); }},
                {"getAppstoreInstallUrl() -> text",
                 [](JSWeixinValue&) { return SharingSdk::chat().installUrl(); }}},
};
