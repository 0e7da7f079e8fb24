// The native app store speaks JSON: the bodies of its three requests and the readers of their answers.
#pragma once

#include <memory>

#include "conn/store/NApplicationInfo.h"

class storeReqEventObj;
struct JsonNode;

class BodyFactory {
  public:
    /// For RequestStoreCategories, RequestStoreApps and RequestStoreOfficeApps; none for any other type.
    static std::unique_ptr<storeReqEventObj> getReq(int requestType);
    /// The body of such a request with its parameters.
    static JRef<String*> getBody(int requestType, const JRef<ArrayList*>& params);
};

/// The answer to RequestStoreCategories.
class GetAppCategoryListRsp {
  public:
    explicit GetAppCategoryListRsp(const JsonNode& reply);
    JRef<ArrayList*> categoryList = new ArrayList();      // of ApplicationCategoryInfo
    JRef<ArrayList*> recommendAppList = new ArrayList();  // of NApplicationInfo
};

/// The answer to RequestStoreApps.
class GetAppListRsp {
  public:
    explicit GetAppListRsp(const JsonNode& reply);
    JRef<ArrayList*> appList = new ArrayList();  // of NApplicationInfo
};

/// The answer to RequestStoreOfficeApps.
class GetNativeOfficeAppListRsp {
  public:
    explicit GetNativeOfficeAppListRsp(const JsonNode& reply);
    JRef<ArrayList*> appList = new ArrayList();  // of NApplicationInfo
};
