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
