#include "html/view/gps/AddressReverseGeoder.h"

#include "event/Alerts.h"
#include "event/CallbackEvent.h"
#include "html/view/core/View.h"
#include "os/base/Texts.h"
#include "view/device/location/MapServices.h"

static std::string addressText(const Placemark& place) {
    const auto part = [](const std::string& text) { return text.empty() ? "(null)" : text; };
    return "country:" + part(place.country) + " region:" + part(place.administrativeArea) +
           " city:" + part(place.locality) + " street:" + part(place.subLocality) +
           " street_number:" + part(place.thoroughfare);
}

void AddressReverseGeoder::startedReverseGeoderWithLatitude(double latitude, double longitude) {
    MapServices::geocoder().reverse({latitude, longitude}, this, [this](const Placemarks& places) {
        if (places.empty()) return Utils::showAlertTexts(AlertError, "common.tip", "config.gps");
        CallbackEvent event;
        event.texts[0] = newString(addressText(places.front()));
        if (parent_) parent_->handleEvent(event);
    });
}
