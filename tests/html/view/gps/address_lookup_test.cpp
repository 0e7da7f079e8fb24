// The address of a position, from a geocoding service that the stand-in server plays.
#include <gtest/gtest.h>

#include "conn/ConnectedClient.h"
#include "html/view/gps/LocationView.h"

namespace {

class AddressLookup : public ConnectedClient {
  protected:
    void lookUp(const std::string& reply, int status = 200) {
        standin::Rule rule;
        rule.status = status;
        rule.body = reply;
        server.addRule(rule);
        lookup->startGetLocationInfo(newString("31.2304"), newString("121.4737"), newString("a&pois=1"));
    }
    void setService(const std::string& folder = "") {
        PropertyList keys;
        keys.set("geocodinghost", server.address() + folder);
        keys.set("geocodingkey", "key");
        keys.write(site + "/deploymentkeys.plist");
    }

    JRef<LocationView*> lookup = new LocationView;
};

TEST_F(AddressLookup, asksWithTheWholePositionAndReadsTheAddress) {
    setService();
    lookup->setTimeout(500);  // no whole second: the usual time
    lookUp(R"({"status":0,"result":{"location":{"lat":31.23,"lng":121.47},
              "addressComponent":{"province":"\u4e0a\u6d77","city":"C","street":"S","street_number":"1"}}})");
    EXPECT_EQ(lookup->getMessageCode(), 3);
    settle();
    EXPECT_EQ(server.requests().back().path,
              "/geocoder/v2/?ak=key&location=31.230400,121.473700&output=json&pois=0&coordtype=a%26pois%3D1");
    EXPECT_TRUE(lookup->isSuccess());
    EXPECT_EQ(lookup->addressText + "|" + lookup->latitudeText, "上海 C  S 1|31.23");
    EXPECT_EQ(lookup->getAddressComponent("street")->str(), "S");
    EXPECT_FALSE(lookup->getAddressComponent("district"));
}

TEST_F(AddressLookup, isAnsweredByTheDemoServer) {
    NSFileManager::writeFile(site + "/places.txt",
                             "Old Kettle | tea | Canal Road | Huangpu | Shanghai | China | 31.22 | 121.48\n");
    setService("/map");
    lookup->startGetLocationInfo(newString("31.2304"), newString("121.4737"), newString("wgs84ll"));
    settle();
    EXPECT_EQ(lookup->addressText, "China Shanghai Huangpu Canal Road 1");
}

TEST_F(AddressLookup, livesUntilItsAnswer) {
    setService();
    lookUp("{}");
    const WeakRef<LocationView> asking = lookup.get();
    lookup = nullptr;
    EXPECT_TRUE(asking);
    settle();
    EXPECT_FALSE(asking);
}

TEST_F(AddressLookup, tellsHowItHasFailed) {
    lookUp("{}");
    settle();
    EXPECT_EQ(lookup->getMessageCode(), 1) << "no service is set";
    EXPECT_TRUE(server.requests().empty());

    setService();
    const std::tuple<const char*, int, int> cases[] = {
        {"", 200, 1},
        {"busy", 503, 4},
        {R"({"status":"5","result":{"addressComponent":{"city":"C"}}})", 200, 0}};
    for (const auto& [reply, status, code] : cases) {
        lookUp(reply, status);
        settle();
        EXPECT_EQ(lookup->getMessageCode(), code) << reply;
        EXPECT_FALSE(lookup->isSuccess() || lookup->getAddressComponent("city")) << reply;
    }

    lookUp("{}");
    lookup = nullptr;  // the reply finds nobody
    settle();
}

}  // namespace
