// The native app store's lists, as its screens ask for them.
#include "ConnectedClient.h"
#include "conn/RequestOwners.h"
#include "conn/events/GetOfficeAppListResponseEvent.h"
#include "conn/store/StoreProtocol.h"
#include "os/json/JsonNode.h"

namespace {

class Store : public ConnectedClient {
  public:
    std::string getDownAddrWithInfoAddr(const std::string& address) override { return "full:" + address; }
    void setOriginAppid(const JRef<String*>& appId) override { news += "id " + appId->str() + "; "; }
    JRef<ArrayList*> installedNativeApps() override {
        const JRef<NApplicationInfo*> app = new NApplicationInfo();
        app->serverAppId = newString("Mail");
        app->version = newString("1.0");
        const JRef<ArrayList*> apps = new ArrayList();
        apps->addElement(app);
        return apps;
    }
};

class Screen : public Object, public StoreCaller, public Module {
  public:
    void processHttpResponse(const JRef<String*>& text, int) override { answer = text->str(); }
    int handleEvent(EventObj& event) override {
        apps = static_cast<GetOfficeAppListResponseEvent&>(event).appList;
        return 0;
    }
    std::string answer;
    JRef<ArrayList*> apps;
};

}  // namespace

TEST_F(Store, listsReachTheScreenThatAsked) {
    const std::string categories =
        "{\"recommendapps\":[{\"appid\":\"Mail\",\"artworkurl\":\"a\",\"apptype\":\"2\",\"screenshoturls\":["
        "\"s\",\"t\"]}],"
        "\"applicationcategory\":[{\"appcategory\":\"A \\\"quoted\\\" one\",\"appnumber\":3}]}";
    serve("answers/GETAPPCATEGORYLIST.json", categories);
    serve("answers/GETOFFICEAPPLIST.json",
          "{\"resultcode\":\"0\",\"applicationInfos\":{\"appid\":\"Pad\",\"briefdescription\":\"d\","
          "\"artworkurl\":\"a\"}}");
    const JRef<Screen*> screen = new Screen();
    const auto forScreen = [&](HttpReqEvent& event) { event.storeCallback = screen.get(); };
    ask(RequestStoreCategories, forScreen);
    EXPECT_EQ(server.requests("GETAPPCATEGORYLIST").at(0).body,
              "{\"applications\":[{\"applicationid\":\"Mail\",\"applicationversion\":\"1.0\","
              "\"applicationname\":\"\"}]}");
    ASSERT_EQ(screen->answer, categories);

    const GetAppCategoryListRsp reply(*JsonNode::parse(screen->answer));
    const NApplicationInfo& app = *reply.recommendAppList->at<NApplicationInfo*>(0);
    EXPECT_EQ(app.appId->str() + app.serverAppId->str() + app.artworkUrl->str(), "mailMailfull:a");
    EXPECT_EQ(app.appType, 2);
    EXPECT_EQ(app.screenshotUrls->at<String*>(1)->str(), "full:t");
    const ApplicationCategoryInfo& category = *reply.categoryList->at<ApplicationCategoryInfo*>(0);
    EXPECT_EQ(category.categoryName->str() + std::to_string(category.appCount), "A \"quoted\" one3");
    EXPECT_EQ(happened(), "id Mail; ");

    ask(RequestStoreOfficeApps, forScreen);
    ASSERT_TRUE(screen->apps);
    EXPECT_EQ(screen->apps->at<NApplicationInfo*>(0)->description->str(), "d");
    EXPECT_EQ(screen->apps->at<NApplicationInfo*>(0)->artworkUrl->str(), "full:a");
}
