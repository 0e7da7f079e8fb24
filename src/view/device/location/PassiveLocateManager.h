// The background location task. While a plan that a location server has set is in force, it records the
// device's position at intervals and reports the records to that server, also when the client isn't in front.
//
// PassiveLocateManager.cpp collects, PassiveLocateManagerServer.cpp talks to the server.
#pragma once

#include <functional>

#include "conn/PlainHttpNetwork.h"
#include "os/json/JsonNode.h"
#include "os/xml/DomElement.h"
#include "platform/device/UIApplication.h"
#include "platform/location/CLLocationManager.h"
#include "platform/loop/NSTimer.h"
#include "view/device/location/BackgroundGpsInfo.h"

class PassiveLocateManager final : public Weakable,
                                   public CLLocationManagerDelegate,
                                   public PlainHttpDelegate {
  public:
    enum Result { Succeeded = 0, NetworkFailed = 1, Refused = 2 };
    /// Each is called once at most; a new one replaces one that waits.
    using CallBack = std::function<void(Result)>;
    using QueryCallBack = std::function<void(Result, const std::string& taskId)>;

    /// The first call starts the task, when one is configured.
    static PassiveLocateManager& sharedInstance();
    static void releaseInstance();
    /// The task ends with the app that has named its server, which gets no more positions.
    static void appRemoved(const JRef<String*>& appId);

    /// Keeps the addresses "queryTaskUrl", "confirmTaskUrl" and "uploadUrl" of a JSON object, for that app.
    bool setBgLocationUrl(const std::string& json, const JRef<String*>& appId);
    /// Asks for the task of the "userId" and "ecId" of a JSON object, and starts it.
    void queryTask(const std::string& json, QueryCallBack callBack);
    /// Empty at first, then the query, then the server's task, as JSON.
    const std::string& getTask() const { return taskJsonStr_; }
    /// Reports the records now, if the task is in force and there are any.
    void uploadLocationDataWithCallbackFun(CallBack callBack);
    /// Finds the position and reports it under this task id, whatever the plan says. Others that wait for it
    /// under ids of their own are reported with it.
    void immediateLocation(const std::string& taskId, CallBack callBack);

  private:
    static constexpr const char* OwnerAttribute = "appid";

    PassiveLocateManager();
    ~PassiveLocateManager();

    void initTask();
    bool updateLocationTask();
    bool canLocate() const;
    void startLocationTask();
    void stopLocationTask();
    void receptionLocation();
    /// False when there is no service.
    bool restartUpdates();
    void stopUpdatesOnOldSystem();
    void immediateUpdate();
    PropertyList saveLocationAndLog();
    PropertyList recordLocationData();
    void endBackgroundTask();
    void didUpdateToLocation(const CLLocation& location) override;
    void didFailWithError(CLError error) override;

    void uploadLocationData();
    struct OnDemand {
        std::string taskId;
        CallBack told;
        double timeLeft;  // seconds
    };
    void uploadImmediateEntry(const PropertyList& entry, const OnDemand& asked);
    struct Report;
    void sendReport(const std::string& taskId, std::vector<JsonNode> infos,
                    const std::shared_ptr<Report>& report);
    void changeTaskStatus(int status);
    void send(PlainHttpRequest request);
    bool isOutdated(HttpRequest& request) const;
    void requestDone(HttpRequest& request) override;
    void requestWrong(HttpRequest& request) override;
    void takeTask(const JsonNode* config);
    void callQueryTaskCallBackWithResultCode(Result result);
    void endReport(const std::shared_ptr<Report>& report, Result result);

    BackgroundGpsInfo gpsInfo_;
    JRef<DomElement*> configDomElement_;
    std::string taskJsonStr_;
    std::string userId_;
    std::string ecid_;
    int reporttype_ = 0;  // 1 once a task was asked for

    CLLocationManager locationManager_{kCLLocationAccuracyHundredMeters, 500};
    std::optional<CLLocation> locationValue_;  // the last fix; recorded again when no new one comes
    NSDate lastLocationDate_;                  // when it was accepted
    bool isLocationRunning_ = false;           // a fix is waited for
    bool isTaskRunning_ = false;
    std::shared_ptr<NSTimer> locationTimer_;  // collects
    bool isCollecting_ = false;               // what a tick has asked for is still to be recorded
    std::shared_ptr<NSTimer> locTaskTimer_;   // reports
    UIBackgroundTaskIdentifier backgroundTask_ = UIBackgroundTaskInvalid;

    QueryCallBack queryTaskCallBack_;
    std::string lastQuery_;  // for whom, and where
    CallBack uploadDataCallBack_;
    std::weak_ptr<Report> reportUnderWay_;  // of the record file
    std::vector<OnDemand> onDemand_;        // until the position is there; then each goes with its report
    bool isImmediateAwaited_ = false;
};
