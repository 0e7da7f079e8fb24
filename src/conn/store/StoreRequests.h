// The three requests of the native app store. They only make bodies: none is ever posted as an event.
#pragma once

#include "event/EventObj.h"
#include "os/base/ArrayList.h"
#include "os/base/ByteStream.h"
#include "os/global/Register.h"

class storeReqEventObj : public EventObj {
  public:
    static constexpr int Type = 117;
    explicit storeReqEventObj(int type);

    /// A JSON object; empty when a parameter that it needs is missing.
    virtual JRef<String*> getPostBody() = 0;
    /// "1" when the user's registration has a secret key, else "0".
    virtual JRef<ByteStream*> getSecretflag();
    virtual bool getIsUseHttps() { return false; }
    virtual bool getIsUseCookie() { return true; }
    /// Empty without a session.
    virtual JRef<String*> getCookie();

    const std::string version = "1.0";
    JRef<Register*> registerInfo;
    JRef<ArrayList*> paramList;
};

/// Names the installed apps, so that the server can tell which ones have updates.
class GetNativeAppCategoryListReq : public storeReqEventObj {
  public:
    using storeReqEventObj::storeReqEventObj;
    JRef<String*> getPostBody() override;
};

/// Its parameter is the name of a category.
class GetNativeAppListReq : public storeReqEventObj {
  public:
    using storeReqEventObj::storeReqEventObj;
    JRef<String*> getPostBody() override;
};

/// Its parameter is a RecommedAppInfo.
class GetNativeOfficeAppListReq : public storeReqEventObj {
  public:
    using storeReqEventObj::storeReqEventObj;
    JRef<String*> getPostBody() override;
};
