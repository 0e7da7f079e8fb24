#include "html/js/sharing/JSWeiboValue.h"

#include "html/HtmlPage.h"
#include "html/js/FieldRows.h"
#include "os/global/Global.h"
#include "os/net/OaSetInfo.h"
#include "os/utils/Paths.h"
#include "platform/base/Ascii.h"
#include "platform/graphics/UIImage.h"

using enum ScriptProperty::Access;

namespace {

void registerWith(SharingSdk& service, const _WeiboInfo& keys) {
    service.registerApp({cText(keys.appkey), cText(keys.secretkey), cText(keys.redirecturl)});
}

/// An empty text changes nothing.
template <std::string JSWeiboValue::*Field>
ScriptProperty text(const char* name, int number) {
    return {name, number, Enumerable, [](JSWeiboValue& weibo) { return weibo.*Field; },
            [](JSWeiboValue& weibo, ScriptArgument value) {
                if (const JRef<String*> given = value.text(); !isEmpty(given)) weibo.*Field = given->str();
            }};
}

}  // namespace

JSWeiboValue::JSWeiboValue(HtmlPage* page) : Sharer(page, weiboClass_) {
    const JRef<OaSetInfo*> settings = Global::getGlobal()->getOaSetInfo();
    registerWith(SharingSdk::microblog(), settings->sinaWeibo_);
    registerWith(SharingSdk::tencentMicroblog(), settings->tencentWeibo_);
}

bool JSWeiboValue::isTencent() const {
    return equalsIgnoringCase(type, "tencent");
}

bool JSWeiboValue::isbind() const {
    return isTencent() ? !SharingSdk::tencentMicroblog().isAuthorizeExpired() : !sinaWeiboToken_.empty();
}

void JSWeiboValue::bind() {
    if (isbind()) return;
    const auto bound = [keepsToken = !isTencent()](Sharer& receiver, const SharingSdk::Response& response) {
        auto& weibo = static_cast<JSWeiboValue&>(receiver);
        if (keepsToken && response.status == 0) weibo.sinaWeiboToken_ = response.token;
        weibo.report(response.status == 0, weibo.bindcallback);
    };
    if (isTencent())
        ask(SharingSdk::tencentMicroblog(), {"authorize"}, Receiver::Itself, bound);
    else
        ask(SharingSdk::microblog(), {"authorize", {{"scope", "all"}}}, Receiver::NewestOfPage, bound);
}

void JSWeiboValue::clearbind() {
    if (isTencent()) {
        SharingSdk::tencentMicroblog().send({"logout"}, [](const SharingSdk::Response&) {});
    } else if (isbind()) {
        ask(SharingSdk::microblog(), {"logout", {{"token", sinaWeiboToken_}}}, Receiver::Itself,
            [this, token = sinaWeiboToken_](Sharer&, const SharingSdk::Response& response) {
                if (response.status == 0 && sinaWeiboToken_ == token) sinaWeiboToken_.clear();
                sent(*this, response);
            });
    }
}

void JSWeiboValue::send() {
    if (!isbind()) return report(false, sendcallback);
    SharingSdk::Request post;
    if (longitude != "0.0") post.fields["longitude"] = longitude;
    if (latitude != "0.0") post.fields["latitude"] = latitude;
    if (const auto picture =
            file.empty() ? nullptr : UIImage::imageWithContentsOfFile(Utils::allowedPath(file)))
        post.image = picture->jpegData(1);
    if (!isTencent()) {
        post.operation = "message";
        post.fields["status"] = content;
        return ask(SharingSdk::microblog(), post, Receiver::NewestOfPage, sent);
    }
    if (!file.empty() && !post.image) return report(false, sendcallback);
    post.operation = post.image ? "t/add_pic" : "t/add";
    post.fields.insert({{"format", "json"}, {"content", content}});
    ask(SharingSdk::tencentMicroblog(), post, Receiver::Itself, sent);
}

void JSWeiboValue::sent(Sharer& receiver, const SharingSdk::Response& response) {
    auto& weibo = static_cast<JSWeiboValue&>(receiver);
    weibo.report(response.status == 0, weibo.sendcallback);
}

const ScriptClass JSWeiboValue::weiboClass_{
    .name = "WeiboInfo",
    .construct = [](ScriptCall& call) { return new JSWeiboValue(call.page()); },
    .hasOneObject = true,
    .properties = {{"objName", 0, ReadOnly, "weiboinfo"},
                   text<&JSWeiboValue::type>("type // 'tencent', or else the other service", 2),
                   text<&JSWeiboValue::latitude>("latitude", 3),
                   text<&JSWeiboValue::longitude>("longitude", 4),
                   text<&JSWeiboValue::content>("content // the text to send", 5),
                   {"file // a picture to send with it", 6, Enumerable,
                    [](JSWeiboValue& weibo) { return weibo.file; },
                    [](JSWeiboValue& weibo, ScriptArgument value) {
                        const JRef<String*> link = value.text();
                        if (!isEmpty(link) && weibo.page_)
                            weibo.file = cText(Utils::getAppStoreFilePath(weibo.page_->appId, link));
                    }},
                   FieldRows::callback<&JSWeiboValue::bindcallback>(
                       7, "bindcallback -> function(weiboInfo) // after bind"),
                   FieldRows::callback<&JSWeiboValue::sendcallback>(
                       8, "sendcallback -> function(weiboInfo) // after send"),
                   {"result // 0 for a success, otherwise -1", 9, ReadOnly,
                    [](JSWeiboValue& weibo) { return weibo.result; }}},
    .methods = {{"isbind() -> boolean", [](JSWeiboValue& weibo) { return weibo.isbind(); }},
                {"bind()", [](JSWeiboValue& weibo) { weibo.bind(); }},
                {"clearbind()", [](JSWeiboValue& weibo) { weibo.clearbind(); }},
                {"send()", [](JSWeiboValue& weibo) { weibo.send(); }}},
};
