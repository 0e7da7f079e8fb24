#include "driver/Feeds.h"

#include "conn/DeviceActions.h"
#include "driver/Commands.h"
#include "platform/controls/TextInput.h"
#include "platform/device/Battery.h"
#include "platform/device/DeviceRecord.h"
#include "platform/graphics/UIImage.h"
#include "platform/location/PositionSource.h"
#include "platform/loop/NSDate.h"
#include "platform/loop/RunLoop.h"
#include "platform/media/Camera.h"
#include "platform/media/PhotoAlbum.h"
#include "platform/notices/Notifications.h"
#include "platform/sound/Microphone.h"

using namespace Commands;

namespace {

void feedCamera(const JsonNode& file) {
    const bool isMissing = file.kind == JsonNode::Null;
    const auto picture = isMissing ? nullptr : UIImage::imageWithContentsOfFile(text(file));
    if (!isMissing && !picture) throw "this is no picture: " + text(file);
    Camera::setMissing(isMissing);
    Camera::setTestPicture(picture);
}

void resetCamera() {
    Camera::setMissing(false);
    Camera::setTestPicture(nullptr);
}

void feedDate(const JsonNode& value) {
    const auto date = NSDateFormatter("yyyy-MM-dd'T'HH:mm:ss").dateFromString(text(value));
    if (!date) throw "this is no date: " + text(value);
    RunLoop::main().setDate(date->timeIntervalSince1970());
}

void resetDate() {
    RunLoop::main().setDate(static_cast<double>(std::time(nullptr)));
}

void feedMicrophone(const JsonNode& hertz) {
    Microphone::feedTone(hertz.kind == JsonNode::Null ? std::nullopt : std::optional<double>(number(hertz)));
}

void feedNetwork(const JsonNode& value) {
    static const std::map<std::string, DeviceNetwork> kinds = {
        {"wifi", DeviceNetwork::WiFi}, {"other", DeviceNetwork::Other}, {"none", DeviceNetwork::None}};
    const auto kind = kinds.find(text(value));
    if (kind == kinds.end()) throw "there is no network " + text(value);
    DeviceRecord::current().network = kind->second;
}

void feedNotification(const JsonNode& payload) {
    if (!Notifications::shared().receiveJson(JsonNode{payload.kind, {}, {}, payload.children}.write()))
        throw std::string("this is no payload");
}

void feedPermissions(const JsonNode& value) {
    Utils::setDeviceAccess(value.kind == JsonNode::Null ? std::nullopt : std::optional(flag(value)));
}

void feedBattery(const JsonNode& percent) {
    Battery::feed(percent.kind == JsonNode::Null ? -1 : static_cast<int>(number(percent)));
}

void feedPosition(const JsonNode& value) {
    PositionSource& source = PositionSource::shared();
    if (value.kind == JsonNode::Null) return source.feed(CLErrorDenied);
    if (value.text == "lost") return source.feed(CLErrorLocationUnknown);
    if (value.text == "searching") return source.feedSilence();
    const auto given = [&value](const char* label, double otherwise) {
        return value.find(label) ? number(value, label) : otherwise;
    };
    source.feed({.coordinate = {number(value, "latitude"), number(value, "longitude")},
                 .altitude = given("altitude", 0),
                 .horizontalAccuracy = given("accuracy", 10),
                 .speed = given("speed", -1),
                 .timestamp = NSDate::date().dateByAddingTimeInterval(-given("age", 0))});
}

struct Feed {
    std::string_view name;
    void (*take)(const JsonNode& value);
    void (*reset)() = nullptr;  // called only after the feed was used
};

const Feed feeds[] = {
    {"album", [](const JsonNode& folder) { PhotoAlbum::setFolder(text(folder)); },
     [] { PhotoAlbum::setFolder(""); }},
    {"battery", feedBattery, [] { Battery::feed(std::nullopt); }},
    {"camera", feedCamera, resetCamera},
    {"date", feedDate, resetDate},
    {"keyboard", [](const JsonNode& height) { UITextInputMode::setKeyboardHeight(number(height)); },
     [] { UITextInputMode::setKeyboardHeight(0); }},
    {"microphone", feedMicrophone, [] { Microphone::feedTone(std::nullopt); }},
    {"network", feedNetwork, [] { DeviceRecord::current().network = DeviceNetwork::Machine; }},
    {"notification", feedNotification},
    {"permissions", feedPermissions},
    {"position", feedPosition, [] { PositionSource::shared().useMachine(); }},
};

std::vector<const Feed*> used;

}  // namespace

void Feeds::feed(const JsonNode& value) {
    const Feed* found = std::ranges::find(feeds, value.label, &Feed::name);
    if (found == std::end(feeds)) throw "there is no feed " + value.label;
    used.push_back(found);
    found->take(value);
}

void Feeds::reset() {
    for (const Feed* feed : std::exchange(used, {}))
        if (feed->reset) feed->reset();
}
