#include "html/view/gps/LocationView.h"

#include "conn/DirectHttp.h"
#include "event/CallbackEvent.h"
#include "os/json/JsonMembers.h"
#include "os/utils/Encodings.h"
#include "os/utils/Text.h"
#include "platform/loop/NSDate.h"
#include "view/device/location/MapServices.h"

namespace {

constexpr int NoReplyYet = -1;
constexpr int EmptyReply = -2;

/// Six decimals are a tenth of a metre.
std::string degrees(const JRef<String*>& text) {
    return std::to_string(Utils::strToDouble(text, 0));
}

std::string encoded(const std::string& text) {
    return Utils::urlEncoding(new ByteStream(text.c_str()))->str();
}

}  // namespace

LocationView::LocationView() : View(nullptr), statusCode_(NoReplyYet) {}

void LocationView::startGetLocationInfo(const JRef<String*>& latitude, const JRef<String*>& longitude,
                                        const JRef<String*>& coordType) {
    statusCode_ = NoReplyYet;
    isSucceeded_ = false;
    reply_.reset();
    latitudeText = cText(latitude);
    longitudeText = cText(longitude);

    const std::string service = MapServices::addressLookup();
    if (service.empty()) return callback(0, "");
    HttpReqEvent request(nullptr, RequestDirectAjax);
    request.params->put("url", (service + "&location=" + degrees(latitude) + "," + degrees(longitude) +
                                "&output=json&pois=0&coordtype=" + encoded(cText(coordType)))
                                   .c_str());
    if (timeoutSeconds_ > 0) request.timeoutSeconds = timeoutSeconds_;
    DirectHttp::directHttpInstance()->processBaiduLocationRequestInfo(
        request, [view = JRef<LocationView*>(this)](const DirectHttp::Answer& answer) {
            view->callback(answer.status, answer.text);
        });
}

void LocationView::callback(int status, const std::string& text) {
    statusCode_ = text.empty() ? EmptyReply : status;
    reply_ = JsonNode::parse(text);
    if (!reply_) return;
    if (reply_->find("status")) isSucceeded_ = memberText(*reply_, "status") == "0";
    if (const JsonNode* position = resultPart("location")) {
        latitudeText = memberText(*position, "lat");
        longitudeText = memberText(*position, "lng");
    }
    if (const JsonNode* address = resultPart("addressComponent")) {
        addressText = memberText(*address, "province");
        for (const char* key : {"city", "district", "street", "street_number"})
            addressText += " " + memberText(*address, key);
    }
    tellScript();
}

const JsonNode* LocationView::resultPart(const char* part) const {
    const JsonNode* result = reply_ ? reply_->find("result") : nullptr;
    return result ? result->find(part) : nullptr;
}

JRef<String*> LocationView::getAddressComponent(const std::string& key) const {
    const JsonNode* address = resultPart("addressComponent");
    if (!address || !address->find(key)) return nullptr;
    if (reply_->find("status") && memberText(*reply_, "status") != "0") return nullptr;
    return newString(memberText(*address, key));
}

int LocationView::getMessageCode() const {
    switch (statusCode_) {
        case 200:
            return 0;
        case EmptyReply:
            return 1;
        case 1:
        case 2:
            return 2;
        case NoReplyYet:
            return 3;
        default:
            return 4;
    }
}

int LocationView::handleOtherEvent(EventObj& event) {
    if (event.typeId != EventCallback) return 0;
    addressText = cText(static_cast<CallbackEvent&>(event).texts[0]);
    return tellScript();
}

bool LocationView::tellScript() {
    locationTime = NSDateFormatter("yyyy-MM-dd HH:mm:ss").stringFromDate(NSDate::date());
    const ScriptObject function = callbackFunction;  // it may set another one
    if (!function) return false;
    JScript::callBack(function, start, [&] { return function.call(); });
    return true;
}
