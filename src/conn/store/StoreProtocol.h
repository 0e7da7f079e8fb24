// The native app store speaks JSON: the bodies of its three requests and the readers of their answers.
#pragma once

#include "conn/store/NApplicationInfo.h"

struct JsonNode;

class BodyFactory {
  public:
    /// The body of a store request (RequestStoreCategories, RequestStoreApps, RequestStoreOfficeApps) with
    /// its parameters; none for any other type.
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
