// The elements "baidumap" and "gaodemap" under fingers and scripts.
#include "html/view/maps/MapTagView.h"
#include "html/view/maps/MarkBubbleView.h"
#include "os/utils/Text.h"
#include "platform/graphics/UIImage.h"
#include "platform/map/Bd09.h"
#include "support/PlacesClient.h"

namespace {

class Maps : public PlacesClient {
  protected:
    void showMap(const std::string& tag, const std::string& attributes, const std::string& marks = "") {
        showBody("<" + tag + " id='map' " + attributes + ">" + marks + "</" + tag + ">");
        script(
            "var map = $('map');"
            "function mark(id, lon, lat, more) {"
            "  return Object.assign(new MapMark(), {id: id, name: id, longitude: lon, latitude: lat}, more) "
            "}");
    }
    static MKMapView& map() { return view<MapTagView>("map").map().mapView(); }
    static std::string titles() {
        std::string all;
        for (const auto& pin : map().annotations()) all += (all.empty() ? "" : "; ") + pin->title;
        return all;
    }
    static std::string colorOf(CLLocationCoordinate2D place) {
        const CGPoint point = map().convertCoordinate(place);
        return colorAt(point.x, point.y);
    }
    void tapPin(CLLocationCoordinate2D place) {
        const CGPoint foot = map().convertCoordinate(place);
        tapAt(foot.x, foot.y - 15);
        wait();
    }
};

TEST(Bd09, shiftsPlacesInChinaOnly) {
    const CLLocationCoordinate2D square{39.915, 116.404}, london{51.5, -0.12};
    EXPECT_LT(metresBetween(Bd09::fromWgs84(square), {39.92270, 116.41663}), 3);
    EXPECT_LT(metresBetween(Bd09::toWgs84(Bd09::fromWgs84(square)), square), 0.5);
    EXPECT_EQ(Bd09::fromWgs84(london), london);
}

// Zoom, line size, opacity and a mark's degrees each have a reader of their own. 7 stands for "no number".
TEST(MapNumbers, theFourReadersDifferInSignsAndTails) {
    for (const auto& [text, expected] : {std::pair{"116.40", "116 116 116.400002 116.400002"},
                                         {"-74.5", "7 -74 7.000000 -74.500000"},
                                         {"48,137", "7 7 7.000000 48.137001"},
                                         {".5", "7 7 0.500000 0.500000"},
                                         {"12km", "7 7 7.000000 12.000000"},
                                         {"", "7 7 7.000000 0.000000"}}) {
        const JRef<String*> given = newString(text);
        EXPECT_EQ(std::to_string(given->parseToInt(7)) + " " + std::to_string(Utils::parseToInt(given, 7)) +
                      " " + degreesText(given->parseToFloat(7)) + " " +
                      degreesText(MapMarkInfo::readCoordinate(text, text).latitude),
                  expected);
    }
}

TEST_F(Maps, scriptsAreToldWhatTheMapRefuses) {
    showMap("gaodemap", "zoom='16' maptype='SATELLITE' onload='hear(1)'");
    rotate("landscape");
    EXPECT_EQ(frames("map"), "0 0 480 300");
    EXPECT_EQ(heard(), "1");
    expectValues(
        {{"[map.objName, map.zoom, map.maptype, typeof map.addPolygon]", "gaodemap,15,satellite,undefined"},
         {"[map.setZoom(2), map.setZoom(19), map.setZoom('12'), map.zoom]", "false,false,true,12"},
         {"map.zoom = 5; map.onGetAddrResult = 5; map.zoom", "12"},
         {"[map.setMaptype('hybrid'), map.setMaptype('Normal'), map.maptype]", "false,true,normal"},
         {"[map.setCenter('', 1), map.addMark({}), map.addMarks([]), map.clearMarks()]",
          "false,false,false,false"},
         {"[map.addLine([mark('a', 1, 1), {}]), map.getSelectedMark() === null]", "false,true"},
         {"map.addMarks([null, mark('b', 1, 1)])", "true"},
         {"[new MapMark().isShow, mark('', 0, 0, {isShow: 'TRUE'}).isShow]", "true,false"}});
    EXPECT_EQ(titles(), "b");
}

TEST_F(Maps, aMarkInTheSouthWestIsSelectedAndOpensItsLink) {
    showMap("baidumap", "center='-70.6,-33.4'",
            "<mark id='a' name='First' longitude='-70.61' latitude='-33.4'/>"
            "<mark id='b' name='Second' description='Open' longitude='-70.6' latitude='-33.4' "
            "tip-href='hear(map.clearMarks())'/>");
    EXPECT_LT(metresBetween(map().centerCoordinate(), {-33.4, -70.6}), 1);
    EXPECT_EQ(script("[map.clearMark('a'), map.clearMark('a')]"), "true,false");
    tapPin({-33.4, -70.6});
    EXPECT_EQ(script("var m = map.getSelectedMark(); [m.id, m.longitude, m.description]"),
              "b,-70.599998,Open");
    tap("Second");
    EXPECT_EQ(heard(), "true");
    EXPECT_EQ(placeOf("Second"), "none");
}

TEST_F(Maps, shapesLieUnderTheirMarksAndGoWithThem) {
    showMap("baidumap", "style='line-color:#ff0000'");
    script(
        "function at(id, lon, lat, shown) { return mark(id, lon, lat, {coorType: 'wgs84', isShow: shown}) }"
        "map.addPolygon([at('p', 121.468, 31.228), at('q', 121.472, 31.228), at('r', 121.47, 31.224, true)],"
        "  '', 'polygon-background-color:#0000ff; polygon-background-opacity:1');"
        "map.addLine([at('from', 121.474, 31.23), at('to', 121.47, 31.23, true)], '', 'line-size:8.5;x');"
        "map.addLine([at('twice', 1, 1, true)], '1')");
    settle();
    EXPECT_EQ(titles(), "r; to");
    EXPECT_LT(metresBetween(map().annotations().back()->coordinate, {31.23, 121.47}), 1);
    EXPECT_EQ(colorOf({31.23, 121.472}), "#FF0000");
    EXPECT_EQ(colorOf({31.2275, 121.47}), "#0000FF");

    script("map.clearLines()");
    EXPECT_EQ(titles(), "r");
    EXPECT_NE(colorOf({31.23, 121.472}), "#FF0000");
    script("map.clearPolygon('1')");
    EXPECT_NE(colorOf({31.2275, 121.47}), "#0000FF");
}

TEST_F(Maps, whatIsAddedWhileHiddenIsThereWhenItShows) {
    for (const auto& [outer, own] : {std::pair{"", "display:none"}, {"display:none", ""}}) {
        SCOPED_TRACE(own);
        showBody(std::string("<div id='outer' style='") + outer + "'><baidumap id='map' onload='hear(1)' " +
                 "style='height:400px;line-color:#ff0000;line-size:8;" + own +
                 "'><mark name='written' longitude='10' latitude='50'/></baidumap></div>");
        script(
            "var map = $('map'), at = (name, longitude, isShow) =>"
            "  Object.assign(new MapMark(), {name, longitude, latitude: 50, isShow});"
            "map.addMark(at('added', 10.001, true));"
            "map.addLine([at('', 9.998, false), at('', 10.002, false)], 'way')");
        settle();
        EXPECT_EQ(heard(), "");
        script("map.style.display = $('outer').style.display = 'block'");
        settle();
        EXPECT_EQ(heard(), "1");
        EXPECT_EQ(titles(), "written; added");
        EXPECT_EQ(colorOf({50, 9.999}), "#FF0000");
    }
}

TEST_F(Maps, whatAHiddenMapFindsIsFittedWhenItHasASize) {
    showMap("baidumap", "style='display:none'");
    script("map.onAddMarkResult = (found, code) => hear(code); map.addMarksByName('tea', 'Shanghai')");
    settle();
    EXPECT_EQ(heard(), "0");
    script("map.style.display = 'block'");
    settle();
    EXPECT_GT(map().zoomLevel(), 12);
    for (const auto& pin : map().annotations())
        EXPECT_TRUE(map().bounds().contains(map().convertCoordinate(pin->coordinate))) << pin->title;
}

TEST_F(Maps, aBubbleFitsItsTextsAndDials) {
    showBody("");
    const auto bubble = std::make_shared<MarkBubbleView>(CGRect{0, 0, 160, 40});
    EXPECT_FALSE(bubble->showFromRect());
    bubble->infoDict = {std::string(99, 'W'), "Pier Street", ""};
    ASSERT_TRUE(bubble->showFromRect());
    const CGSize withoutPhone = bubble->frame().size;
    EXPECT_EQ(withoutPhone.width, 280);
    bubble->infoDict->phone = "555";
    bubble->showFromRect();
    EXPECT_GT(bubble->frame().size.height, withoutPhone.height);
    bubble->makePhoneCall();
    EXPECT_TRUE(lastOpened().starts_with("tel:") && lastOpened().ends_with("555")) << lastOpened();
}

TEST_F(Maps, fingersAndTheWheelKeepHoldOfAPlace) {
    showMap("gaodemap", "center='10,50' zoom='10'");
    const auto expectAt = [](CGPoint point, double zoom) {
        EXPECT_NEAR(map().convertCoordinate({50, 10}).x, point.x, 2);
        EXPECT_NEAR(map().convertCoordinate({50, 10}).y, point.y, 2);
        EXPECT_EQ(map().zoomLevel(), zoom);
    };
    expectAt({160, 230}, 12);
    drag(160, 230, 60, 130);
    expectAt({60, 130}, 12);
    quickTap(60, 130);
    tapAt(60, 130);
    expectAt({60, 130}, 13);
    wheel(60, 130, {0, 60});
    const double turned = map().zoomLevel();
    EXPECT_NE(turned, 13);
    expectAt({60, 130}, turned);
    drag(60, 130, 90, 130);
    expectAt({90, 130}, turned);
}

TEST_F(Maps, tilesComeFromTheDiskTheSecondTime) {
    showMap("gaodemap", "center='10,50'");
    const std::string ground = colorAt(100, 100);
    ASSERT_FALSE(requestsTo("/map/tiles/17/").empty());
    EXPECT_TRUE(requestsTo("/map/tiles/")[0]["User-Agent"].starts_with("KEST-Client/"));
    script("map.setMaptype('satellite')");
    settle();
    EXPECT_NE(colorAt(100, 100), ground);

    server.reset();
    script("map.setMaptype('normal')");
    settle();
    EXPECT_EQ(colorAt(100, 100), ground);
    EXPECT_TRUE(requestsTo("/map/").empty());
}

TEST_F(Maps, halfATileIsAskedForAgain) {
    const std::vector<uint32_t> pixels(256 * 256, 0xFF0000FF);
    const std::string tile(UIImage::imageWithPixels(pixels.data(), 256, 256)->jpegData(1).view());
    showMap("gaodemap", "center='10,50'");
    for (const auto& [size, isAsked] : {std::pair(tile.size() / 2, true), {tile.size(), true}, {0, false}}) {
        script("map.setMaptype('normal')");
        settle();
        server.reset();
        server.addRule({.body = tile.substr(0, size)});
        script("map.setMaptype('satellite')");
        settle();
        EXPECT_EQ(!requestsTo("/map/satellite/").empty(), isAsked) << size;
    }
    EXPECT_EQ(colorAt(100, 100), "#0000FE");
}

TEST_F(Maps, searchesAnswerTheirFunctions) {
    showMap("gaodemap", "", "<mark id='h' name='Harbour' city='York' tiphref='hear(1)'/>");
    EXPECT_EQ(titles(), "Harbour, 7 Pier Street, York");
    EXPECT_EQ(script("map.clearMark('h')"), "true") << "a mark that was looked up keeps its id";
    script("map.clearMarks(); map.addMarksByName('tea', 'Shanghai')");
    settle();
    EXPECT_EQ(titles(), "") << "without a function nothing is placed";

    script(
        "map.onGetAddrResult = map.onAddMarkResult = map.onGetGeoResult = map.onAddGeoMarkResult ="
        "  function (found, code) { hear(code + ':' + [].concat(found).map(f => f.objName + f.longitude)) }");
    for (const auto& [call, told] :
         {std::pair{"getAddrResult('tea', 'Shanghai')", "0:addrinfo121.471200,addrinfo121.480100"},
          {"getAddrResult('coffee', 'Shanghai')", "-1:"},
          {"addMarksByName('Kettle', 'Shanghai')", "0:mapmark121.480100"},
          {"getGeoResult('tea', 'York')", "0:addrinfo-1.080000"},
          {"getGeoResult('coffee', 'York')", "-1:addrinfo"},
          {"addGeoMarkByName('tea', 'York')", "0:mapmark-1.080000"},
          {"addGeoMarkByName('coffee', 'York')", "-1:mapmark"}}) {
        script(std::string("map.") + call);
        settle();
        EXPECT_EQ(heard(), told) << call;
    }
    EXPECT_EQ(map().annotations().size(), 2u);

    server.addRule({.when = {{"path", "/search"}}, .times = 1, .delay = 500});
    script("for (const town of ['York', 'Shanghai']) map.getGeoResult('tea', town)");
    settle();
    EXPECT_EQ(heard(), "0:addrinfo-1.080000 0:addrinfo121.471200") << "in the order of the questions";
}

// The user has chosen another list, or typed on.
TEST_F(Maps, whatIsNoLongerWantedStaysAwayAndTheLastAnswerIsForTheLastQuestion) {
    for (const char* tag : {"baidumap", "gaodemap"}) {
        showMap(tag, "");
        server.addRule({.when = {{"path", "/search"}}, .times = 1, .delay = 300});
        script(
            "function named(name) { return mark(name, '', '', {city: 'Shanghai'}) }"
            "map.addMarks([named('Jasmine'), named('Kettle')]); map.clearMarks();"
            "map.addMark(named('Kettle')); map.clearMark('Kettle'); map.addMark(named('Jasmine'))");
        for (int lookup = 0; lookup < 4; ++lookup) settle();
        EXPECT_EQ(titles(), "Jasmine, 12 Willow Lane, Shanghai") << tag;

        server.addRule({.when = {{"path", "/search"}}, .times = 1, .delay = 300});
        script(
            "map.onGetAddrResult = map.onAddGeoMarkResult = found => hear([].concat(found)[0].address ? 1 : "
            "2);"
            "map.addGeoMarkByName('tea', 'York'); map.getAddrResult('tea', 'Shanghai')");
        settle();
        EXPECT_EQ(heard(), "2 1") << tag;

        script(
            "map.onAddMarkResult = found => hear(found.length);"
            "for (const name of ['tea', 'Kettle']) { map.clearMarks(); map.addMarksByName(name, 'Shanghai') "
            "}");
        settle();
        EXPECT_EQ(heard(), "2 1") << tag;
        EXPECT_EQ(map().annotations().size(), 1u) << tag;
    }
}

TEST_F(Maps, addressesAreLookedUpInTurnAndAnAnswerMayRemoveTheMap) {
    showMap("baidumap", "", "<mark name='Jasmine' city='Shanghai'/><mark name='Nowhere' city='York'/>");
    script(
        "map.onGetGeoResult = function (found) { hear(found.name); "
        "  document.getElementsByTagName('body')[0].innerHTML = 'gone' };"
        "map.addMark(mark('Kettle', '', '', {city: 'Shanghai'}))");
    settle();
    settle();
    EXPECT_EQ(titles(), "Jasmine, 12 Willow Lane, Shanghai; Kettle, 88 Canal Road, Shanghai");
    EXPECT_LT(metresBetween(map().annotations().front()->coordinate, {31.2335, 121.4712}), 2);
    script("map.getGeoResult('tea', 'York'); map.getGeoResult('tea', 'Shanghai')");
    settle();
    settle();
    EXPECT_TRUE(heard().starts_with("Harbour, 7 Pier Street, York"));
    EXPECT_EQ(painted(), "gone");
}

TEST_F(Maps, theSystemMapShowsAllPointsOfALineAndOpensTheRouteInTheBrowser) {
    showMap("gaodemap", "center='10,50' style='line-color:#ff0000;line-size:8'");
    moveTo({50.5, 10});
    script(
        "map.addLine([mark('a&b', 9.9990234375, 50, {isShow: false}), mark('c', 10.001, 50)], 'way');"
        "map.setCenter(10, 50); map.startRoute('a&b')");
    settle();
    EXPECT_EQ(titles(), "a&b; c");
    EXPECT_EQ(colorAt(160, 230), "#FF0000");
    EXPECT_TRUE(lastOpened().ends_with("saddr=50.500000,10.000000&daddr=50.000000,9.999023&name=a%26b"))
        << lastOpened();
}

TEST_F(Maps, findTheUserWhenTheServiceComesOnAndGoBackToHim) {
    const auto middle = [] { return degreesText(map().centerCoordinate().latitude).substr(0, 4); };
    for (const char* tag : {"baidumap", "gaodemap"}) {
        feed("position", "null");
        showMap(tag, "");
        moveTo({50, 10});
        wait();
        EXPECT_EQ(middle(), "50.0") << tag;
        script("map.setCenter('10', '45')");
        wait();
        EXPECT_EQ(middle(), "45.0") << tag;
        script("map.setCenter('200', '45')");  // nowhere on the globe
        wait();
        EXPECT_EQ(middle(), "50.0") << tag;
    }
}

TEST_F(Maps, goesToTheUserAndHandsTheRouteToTheMapApp) {
    showMap("baidumap", "",
            "<mark id='far' name='Far' longitude='11' latitude='51'/>"
            "<mark id='near' name='Near' longitude='10' latitude='50.0078125'/>");
    moveTo({50, 10});
    EXPECT_EQ(script("[map.getSelectedMark().id, map.getCurrentLatitude(), map.startRoute('far')]"),
              "near,50.000000,true");
    wait();
    EXPECT_NE(painted().find("not installed"), std::string::npos) << painted();
    installMapApp();
    script("map.startRoute('far')");
    EXPECT_EQ(
        lastOpened(),
        "baidumap://map/direction?origin=50.000000,10.000000&destination=51.000000,11.000000&mode=driving");
}

TEST_F(Maps, showTheNearestMarkOnEitherSideOfTheUser) {
    for (const char* latitude : {"50.03", "49.97"}) {
        feed("position", "null");
        showMap("baidumap", "style='height:200dp'",
                std::string("<mark longitude='10' latitude='") + latitude + "'/>");
        moveTo({50, 10});
        wait();
        const CLLocationCoordinate2D place = map().annotations().front()->coordinate;
        EXPECT_TRUE(map().bounds().contains(map().convertCoordinate(place))) << latitude;
    }
}

}  // namespace
