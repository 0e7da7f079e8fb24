// The device's position for scripts and in the element "gps", and the element "gmap".
#include "conn/DeviceActions.h"
#include "html/view/gps/AddressReverseGeoder.h"
#include "html/view/gps/EncodedPolyline.h"
#include "html/view/gps/GmapView.h"
#include "html/view/gps/LocationView.h"
#include "platform/controls/UISegmentedControl.h"
#include "support/PlacesClient.h"

namespace {

class Position : public PlacesClient {
  protected:
    void startGps() {
        showBody("");
        script(
            "var gps = new Gps(); gps.onCallback = function () {"
            "  hear([gps.isSuccess(), gps.latitude, gps.longitude, gps.accuracy, gps.speed].join()) };"
            "gps.startPosition()");
    }
    /// Its table has a name that would do harm if it weren't quoted.
    void showShops(const std::string& attributes) {
        showBody("<div id='box'/>");
        moveTo({40.70, -74.00});
        script(R"js(var db = new DB(); db.open('shops.db');
            db.execute('create table "a b;" (uid, storeName, longitude real, latitude real, description, isshow)');
            db.execute(`insert into "a b;" values (1, 'Tea 1', '-74', '40.71', '', 'true'),
                (2, 'tea 2', '-74', '40.72', '', ''), (3, 'Teak', '190', 'north', '', '')`);
            db.close();
            function shown() { return $('map').locations.map(place => place.storeName).join() })js");
        script("$('box').innerHTML = `<gmap id='map' table='a b;' " + attributes + "/>`");
        settle();
    }
    void search(const std::string& text) {
        tapAt(100, 20);
        command(R"({"do":"key","name":"SelectAll"})");
        command(R"({"do":"type","text":")" + text + "\"}");
        command(R"({"do":"key","name":"Return"})");
        settle();
    }
    void tapShop() {
        const CGPoint foot = view<GmapView>("map").controller()->mapView().convertCoordinate({40.71, -74});
        tapAt(foot.x, 40 + foot.y - 15);
        tap("1.11 km");
        settle();
    }
};

TEST_F(Position, aScriptHearsOneFixForEachStartAndEveryFailure) {
    startGps();
    moveTo({31.2304567, -121.4737}, R"(,"speed":3.9)");
    moveTo({32, 121});
    EXPECT_EQ(heard(), "true,31.2305,-121.474,10,3");
    feed("position", R"("lost")");
    wait();
    EXPECT_EQ(heard(), "false,0.0,0.0,0,0");

    script("gps.stopPosition()");
    moveTo({33, 121});
    wait(70'000);
    feed("position", R"("lost")");
    wait();
    EXPECT_EQ(heard(), "") << "nothing starts it again but the script";
    script("gps.startPosition()");
    moveTo({34, 121});
    EXPECT_EQ(heard(), "true,34,121,10,0");

    // Also while others who begin to listen hear it, too.
    for (int times = 0; times < 2; ++times) feed("position", "null"), wait();
    EXPECT_EQ(heard(), "false,0.0,0.0,0,0") << "once, that there is none";
}

// Each answer is known already: there is no service, the user has refused, or a map follows the device.
TEST_F(Position, aScriptThatStartsAgainForABetterPositionLeavesAPause) {
    for (const char* position : {"null", R"({"latitude":31,"longitude":121,"accuracy":1500})"}) {
        for (const char* isAllowed : {"false", "true"}) {
            showBody("<gps id='here'/>");
            feed("permissions", "true");
            script("$('here').startPosition()");
            feed("position", position);
            feed("permissions", isAllowed);
            script(
                "var answers = 0; (function locate() { var gps = new Gps(); gps.onCallback = function() {"
                "  gps.stopPosition(); if (++answers < 1000) locate() }; gps.startPosition() })()");
            wait(5000);
            const std::string answers = script("String(answers > 3 && answers < 7)");
            EXPECT_EQ(answers, "true") << position << isAllowed << script("String(answers)");
        }
    }
}

TEST_F(Position, aQuestionThatNoVariableHoldsIsAnswered) {
    showBody("<gps id='here'/>");
    script(
        "(function() { var gps = new Gps(); gps.onCallback = hear.bind(null, 'there'); gps.startPosition() "
        "})()");
    command(R"({"do":"gc"})");
    moveTo({31, 121});
    moveTo({32, 121});
    EXPECT_EQ(heard(), "there");
}

TEST_F(Position, scriptsRunTheElementAlsoAfterFailures) {
    showBody("<gps id='here'/>");
    script("$('here').onCallback = function() { hear($('here').latitude) }; $('here').startPosition()");
    command(R"({"do":"gc"})");
    moveTo({31, 121});
    EXPECT_EQ(heard(), "31");
    for (int failure = 0; failure < 3; ++failure) {
        feed("position", R"("lost")");
        wait(61'000);
    }
    heard();
    script("$('here').startPosition()");
    moveTo({33, 121});
    EXPECT_EQ(heard(), "33");
}

TEST_F(Position, tellsWhenItWasReported) {
    feed("date", R"("2014-03-05T12:00:00")");
    moveTo({31, 121}, R"(,"age":3000)");
    startGps();
    wait();
    EXPECT_EQ(heard(), "true,31,121,10,0");
    EXPECT_NE(script("gps.locationtime").find("12:00"), std::string::npos) << script("gps.locationtime");
}

TEST_F(Position, theElementStartsWithATapThatTheUserAllows) {
    showBody("<gps id='here'/>");
    moveTo({31.5, 121.5});
    feed("permissions", "false");
    tap("Click GPS Locate function");
    tap("OK");
    EXPECT_EQ(placeOf("31.5"), "none");
    feed("permissions", "true");
    tap("Click GPS Locate function");
    feed("position", R"("lost")");
    wait();
    EXPECT_TRUE(painted().ends_with("Your location could not be found.")) << painted();
    moveTo({31.5, 121.5});
    EXPECT_TRUE(painted().ends_with("121.5 31.5")) << painted();
    expectValues(
        {{"var here = document.getElementById('here'); here.latitude + typeof here.style", "31.5object"}});
}

TEST_F(Position, aServiceThatComesLateIsAskedAbout) {
    showBody("<gps id='here'/>");
    feed("position", "null");
    Utils::setDeviceAccess(std::nullopt);
    tap("Click GPS Locate function");
    RunLoop::main().callAfter(1, [this] { tap("Don’t allow"); });
    moveTo({31.5, 121.5});
    wait();
    EXPECT_TRUE(painted().ends_with("Your location could not be found.")) << painted();
}

TEST_F(Position, helpersOfScripts) {
    showBody("");
    expectValues({{"new Gps().getDistance(39.9, 116.4, 39.9135, 116.4)", "1.50"},
                  {"var l = new BaiduLocation(); l.onCallback = () => hear(l.statuscode); heard", "-1"},
                  {"Util.getCellIdInfo().networkCode", "00"}});
    installMapApp();
    script(
        "Util.openBaiduMapNavi({startLan: 39.9, startLon: 116.4, startName: 'A&B', endLan: 31.2,"
        "  endLon: 121.5, mode: 'Walking', coordType: 'mars'});"
        "Util.openBaiduMapNavi({startLan: 1, startLon: 1, endLan: 1})");
    EXPECT_EQ(lastOpened(),
              "baidumap://map/direction?origin=latlng:39.9,116.4%7Cname:A%26B&destination=latlng:31.2,121.5"
              "&mode=Walking&coord_type=bd09ll");
}

TEST_F(Position, eachReverseLookupAnswersForItsOwnPlace) {
    showBody("");
    const JRef<LocationView*> label = new LocationView;
    AddressReverseGeoder geocoder;
    geocoder.setParent(label.get());
    geocoder.startedReverseGeoderWithLatitude(31.2335, 121.4712);
    settle();
    geocoder.startedReverseGeoderWithLatitude(53.96, -1.08);
    settle();
    EXPECT_EQ(label->addressText,
              "country:England region:(null) city:York street:Manhattan street_number:7 Pier Street");
}

TEST_F(Position, aScriptGetsTheAddressOfAPosition) {
    showBody("");
    script(
        "var place = new Location(), got; place.onCallback = () => got = [place.isSuccess(), place.city, "
        "place.streetNumber != '']; place.startGetLocationInfo(53.96, -1.08)");
    settle();
    EXPECT_EQ(script("String(got)"), "true,York,true");
}

TEST_F(Position, shopsAreFoundByTheBeginningOfTheirNames) {
    showShops("");
    EXPECT_EQ(script("shown()"), "");
    view("map").setParent(view("map").getParent());  // the rows are not read again
    search("Tea");
    EXPECT_EQ(script("shown()"), "Tea 1,Teak");
    search("Coffee");
    tap("OK");
    expectValues(
        {{"shown()", "Tea 1,Teak"},
         {"var own = new GmapInfo(); own.storeName = 'Own'; $('map').add(own); shown()", "Tea 1,Teak"},
         {"$('map').remove(1); $('map').remove(99); $('map').refresh(); shown()", "Tea 1,Own"},
         {"$('map').setGmapCenter(-30.5, 120.25); $('map').centerlatitude", "-30.500000"}});
    search("Tea 1");
    tapShop();
    EXPECT_EQ(lastOpened(),
              server.address() + "/map/maps?saddr=40.700000,-74.000000&daddr=40.710000,-74.000000");
}

TEST_F(Position, aRouteIsDrawnOnTheMap) {
    showShops("usesystemcontrol='false'");
    search("Tea 1");
    tapShop();
    const CGPoint halfway = view<GmapView>("map").controller()->mapView().convertCoordinate({40.705, -74});
    EXPECT_EQ(colorAt(halfway.x, 40 + halfway.y), "#0000FF");
}

TEST_F(Position, theWaysToAllPlacesBeginWhereTheUserIsFound) {
    for (const bool isShownLater : {false, true}) {
        server.reset();
        feed("position", R"("lost")");
        showBody("<div id='box'" + std::string(isShownLater ? " style='display:none'" : "") +
                 "><gmap id='map' isline='true'/></div>");
        script(
            "var tea = new GmapInfo(); tea.storeName = 'Tea'; tea.latitude = '40.71'; tea.longitude = '-74';"
            "$('map').add(tea); $('map').refresh()");
        settle();
        if (isShownLater) script("$('box').style.display = 'block'"), settle();
        EXPECT_EQ(requestsTo("/map/maps").size(), 0u) << painted();
        for (const double latitude : {40.70, 40.69}) moveTo({latitude, -74}), settle();
        ASSERT_EQ(requestsTo("/map/maps").size(), 1u) << isShownLater;
        const CGPoint way = view<GmapView>("map").controller()->mapView().convertCoordinate({40.705, -74});
        EXPECT_EQ(colorAt(way.x, 40 + way.y), "#0000FF") << isShownLater;
    }
}

TEST(EncodedPolyline, dropsAPointThatIsCutShort) {
    const auto route = routeInPage("{points:\"_p~iF~ps|U_ulLnnqC_mqNvxq`@_p~iF~p\",levels:\"B\"}");
    ASSERT_EQ(route.size(), 3u);
    EXPECT_LT(metresBetween(route.back(), {43.252, -126.453}), 1);
    EXPECT_TRUE(routeInPage("<html>points:\"").empty());
}

TEST_F(Position, aSegmentedControlChoosesTheGroundOfTheMap) {
    showShops("");
    const std::string plain = colorAt(30, 100);
    UISegmentedControl choice({"Map", "Satellite"});
    for (const int segment : {1, 0}) {
        choice.setSelectedSegmentIndex(segment);
        view<GmapView>("map").controller()->changeMapType(choice);
        settle();
        EXPECT_EQ(colorAt(30, 100) == plain, segment == 0);
    }
}

}  // namespace
