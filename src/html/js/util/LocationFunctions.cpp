// The functions of "util" for positions: routes in the map app, and the background location task.
#include "conn/DeviceActions.h"
#include "event/Alerts.h"
#include "html/HtmlPage.h"
#include "html/js/device/JSPositionValues.h"
#include "html/js/util/UtilTables.h"
#include "html/view/gps/CellIdInfoView.h"
#include "os/base/Texts.h"
#include "os/global/ResMng.h"
#include "os/json/JsonMembers.h"
#include "platform/device/NSBundle.h"
#include "platform/device/NSString.h"
#include "platform/dialogs/Toast.h"
#include "platform/location/CLLocationManager.h"
#include "view/device/location/LocationJournal.h"
#include "view/device/location/PassiveLocateManager.h"
#include "view/screens/kestViewController.h"

namespace {

using Result = PassiveLocateManager::Result;

void sayUnavailable(const char* function) {
    Utils::showAlert(AlertPlain, ResMng::getResVal("common.tip"),
                     newString(NSString::format(NSLocalizedString("common.utils.nonavailbale"), {function})));
}

// ---- Routes

/// A value of the address: it can't begin another key.
std::string escaped(const std::string& text) {
    return NSString::addPercentEscapes(text, NSString::Utf8, "&#|");
}

/// Of the "start" or the "end"; empty without both of its coordinates.
std::string routePoint(const JsonNode& route, const std::string& which) {
    const std::string latitude = memberText(route, which + "Lan");
    const std::string longitude = memberText(route, which + "Lon");
    const std::string name = memberText(route, which + "Name");
    if (latitude.empty() || longitude.empty()) return {};
    return escaped("latlng:" + latitude + "," + longitude + (name.empty() ? "" : "|name:" + name));
}

/// The first of the choices stands in for a text that is none of them.
std::string oneOf(const std::string& text, std::initializer_list<const char*> choices) {
    for (const char* choice : choices)
        if (NSString::lowercase(text) == choice) return escaped(text);
    return *choices.begin();
}

void openBaiduMapNavi(ScriptCall& call) {
    const auto route = JsonNode::parse(call[0].json()->str());
    if (!route) return;
    const std::string origin = routePoint(*route, "start");
    const std::string destination = routePoint(*route, "end");
    if (origin.empty() || destination.empty()) return;
    const std::string city = memberText(*route, "city");
    const std::string address =
        "baidumap://map/direction?origin=" + origin + "&destination=" + destination +
        "&mode=" + oneOf(memberText(*route, "mode"), {"driving", "transit", "walking"}) +
        "&coord_type=" + oneOf(memberText(*route, "coordType"), {"bd09ll", "bd09mc", "gcj02", "wgs84"}) +
        (city.empty() ? "" : "&region=" + escaped(city));
    const auto url = NSURL::URLWithString(address);
    if (url && UIApplication::sharedApplication().openURL(*url)) return;
    if (const auto screen =
            kestViewController::getInstance()->getTopViewControllerWithinAllChildsIncludeSelf())
        Toast::showInView(NSLocalizedString("common.baimaptips"), screen->view());
}

// ---- The background task

PassiveLocateManager& task() {
    return PassiveLocateManager::sharedInstance();
}

/// Whoever steers the task gets positions, so the user is asked as for any other way to them. Without a
/// service nobody can be asked, and the task would go on when there is one.
bool mayLocate(const HtmlPage& page) {
    return CLLocationManager::locationServicesEnabled() &&
           Utils::isDeviceAccessDo(AccessPosition, page.appId);
}

bool setBgLocationUrl(HtmlPage& page, ScriptArgument addresses) {
    if (addresses.isNull()) return false;
    const std::string json = addresses.json()->str();
    return !json.empty() && mayLocate(page) && task().setBgLocationUrl(json, page.appId);
}

ScriptValue queryTask(HtmlPage& page, ScriptCall& call) {
    if (call[0].isNull() || call[1].isNull()) return {};
    const std::string json = call[0].json()->str();
    if (json.empty()) return false;
    const ScriptFunction function = strictFunction(call, 1);
    if (!function) return {};
    const auto tell = [function](Result result, const std::string& taskId) {
        function.call({static_cast<int>(result), taskId});
    };
    mayLocate(page) ? task().queryTask(json, tell) : tell(Result::Refused, "");
    return {};
}

ScriptValue getTask(ScriptCall&) {
    const std::string& json = task().getTask();
    return json.empty() ? ScriptValue(nullptr) : ScriptValue(ScriptJson{json});
}

void uploadLocationData(HtmlPage& page, ScriptCall& call) {
    if (call[0].isNull()) return;
    const ScriptFunction function = strictFunction(call, 0);
    if (!function) return;
    const auto tell = [function](Result result) { function.call({static_cast<int>(result)}); };
    mayLocate(page) ? task().uploadLocationDataWithCallbackFun(tell) : tell(Result::Refused);
}

void immediateLocation(HtmlPage& page, ScriptCall& call) {
    if (call[0].isNull() || call[1].isNull()) return;
    const std::string taskId = call[0].text()->str();
    const ScriptFunction function = strictFunction(call, 1);
    if (!function) return;
    const auto tell = [function](Result result) {
        constexpr int Failed = 2;
        function.call({result == Result::Succeeded ? 0 : Failed, static_cast<int>(result)});
    };
    mayLocate(page) ? task().immediateLocation(taskId, tell) : tell(Result::Refused);
}

ScriptValue getLogPath(ScriptCall&) {
    const std::vector<std::string> files = LocationJournal::getLogPath();
    return ScriptValue::List(files.begin(), files.end());
}

}  // namespace

UtilTable locationFunctions() {
    return {
        {"getCellIdInfo(ignored...) -> cellIdInfo // always the same samples",
         [](ScriptCall&) { return JSPositionValues::cellIdInfoClass_.of(new CellIdInfoView); }},
        {"getGpsState(ignored...) // tells the user that it isn't available",
         [](ScriptCall&) { sayUnavailable("getGpsState"); }},
        {"getNetGpsState(ignored...) // tells the user that it isn't available",
         [](ScriptCall&) { sayUnavailable("getNetGpsState"); }},
        {"startGpsSetting(ignored...) // tells the user that it isn't available",
         [](ScriptCall&) { sayUnavailable("startGpsSetting"); }},
        {"isGpsOpen() // gives nothing: use Gps", [](ScriptCall&) {}},
        {"openBaiduMapNavi({startLan, startLon, startName?, endLan, endLon, endName?, city?, mode?, "
         "coordType?}) // shows the way, only in Baidu's own app; mode is 'driving', 'transit' or 'walking'",
         openBaiduMapNavi},
        {"setBgLocationUrl({queryTaskUrl, confirmTaskUrl, uploadUrl}) -> boolean // see [the location "
         "task](../maps.md#the-location-task)",
         setBgLocationUrl},
        {"queryTask({userId, ecId}, done(result, taskId)) // 0 when it succeeded, 1 without a network, 2 "
         "when it was refused",
         queryTask},
        {"getTask() -> object or null", getTask},
        {"uploadLocationData(done(result)) // as for queryTask. With nothing to report it waits for the next "
         "report",
         uploadLocationData},
        {"immediateLocation(taskId, done(result, detail)) // 0 or 2, and the result that queryTask would "
         "give",
         immediateLocation},
        {"getLogPath() -> text[] // the files of the location task's journal", getLogPath},
    };
}
