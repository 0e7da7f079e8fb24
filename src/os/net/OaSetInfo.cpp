#include "os/net/OaSetInfo.h"

void OaSetInfo::copyFrom(const JRef<OaSetInfo*>& other) {
    if (!other || other == this) return;
    // What no settings page shows stays as it is.
    const int serverKind = serverKind_;
    const JRef<String*> pushServiceSslPort = pushServiceSslPort_, weixin = weixin_, mapkey = mapkey_;
    const _WeiboInfo sinaWeibo = sinaWeibo_, tencentWeibo = tencentWeibo_;

    *this = *other;

    serverKind_ = serverKind;
    pushServiceSslPort_ = pushServiceSslPort;
    weixin_ = weixin;
    mapkey_ = mapkey;
    sinaWeibo_ = sinaWeibo;
    tencentWeibo_ = tencentWeibo;
}
