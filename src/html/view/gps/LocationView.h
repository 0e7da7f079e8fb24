// Finds the postal address of a position for a script, by asking a geocoding service on the web. Its host and
// key are the deployment's ("geocodinghost", "geocodingkey"); without them every lookup fails. No page shows
// this view.
#pragma once

#include "html/js/engine/JScript.h"
#include "html/view/core/View.h"
#include "os/json/JsonNode.h"

class LocationView : public View {
  public:
    LocationView();

    /// Several lookups may be under way; each reply replaces the results.
    void startGetLocationInfo(const JRef<String*>& latitude, const JRef<String*>& longitude,
                              const JRef<String*>& coordType);
    /// A request that was sent is still answered.
    void stopGetLocationInfo() {}
    /// Only whole seconds count; less than one stands for the usual time.
    void setTimeout(int milliseconds) { timeoutSeconds_ = milliseconds / 1000; }
    bool isSuccess() const { return isSucceeded_; }
    /// 0 answered, 1 an empty reply or none, as without a network, 2 no connection by a status that says so
    /// (nobody sends it), 3 not yet answered, 4 any other status.
    int getMessageCode() const;
    /// "province", "city", "district", "street" or "street_number" of the last good reply; else null.
    JRef<String*> getAddressComponent(const std::string& key) const;
    /// The device's own geocoder tells an address with a CallbackEvent.
    int handleOtherEvent(EventObj& event) override;

    // As they were asked for, then as the service has answered.
    std::string latitudeText;
    std::string longitudeText;
    std::string addressText;
    std::string locationTime;  // of the last result
    /// Called after each reply that could be read.
    ScriptObject callbackFunction;
    JScript::Start start = JScript::Start::ByUser;  // of the script that has asked last

  private:
    void callback(int status, const std::string& text);
    const JsonNode* resultPart(const char* name) const;
    bool tellScript();

    std::optional<JsonNode> reply_;
    int statusCode_;
    int timeoutSeconds_ = -1;  // below 1: the usual one of requests
    bool isSucceeded_ = false;
};
