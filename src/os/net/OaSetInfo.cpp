#include "os/net/OaSetInfo.h"

void OaSetInfo::copyFrom(const JRef<OaSetInfo*>& other) {
    if (!other || other == this) return;
    const AnnouncedServer announced = *this;
    const JRef<String*> pushDocId = pushDocId_, weixin = weixin_, mapkey = mapkey_;
    const _WeiboInfo sinaWeibo = sinaWeibo_, tencentWeibo = tencentWeibo_;

    *this = *other;

    static_cast<AnnouncedServer&>(*this) = announced;
    pushDocId_ = pushDocId;
    weixin_ = weixin;
    mapkey_ = mapkey;
    sinaWeibo_ = sinaWeibo;
    tencentWeibo_ = tencentWeibo;
}

std::string ServerAddress::text() const {
    return (isHttps ? "https://" : "http://") + host + ":" + std::to_string(port);
}

ServerAddress OaSetInfo::ownAddress() const {
    return {usessl_, cText(ip_), usessl_ ? sslport_ : port_};
}

ServerAddress OaSetInfo::storeAddress() const {
    const int port = usessl_ ? bcssslport_ : bcsport_;
    return isEmpty(bcshost_) || port <= 0 ? ownAddress() : ServerAddress{usessl_, bcshost_->str(), port};
}

ServerAddress OaSetInfo::platformAddress() const {
    return serverKind_ == ServerKindPlain ? ownAddress() : storeAddress();
}
