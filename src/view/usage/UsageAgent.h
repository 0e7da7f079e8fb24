// Records how apps are used (pages seen, events, errors) and reports it to the analytics server. Every row is
// stored first, and goes only when the server has said that it has it. The current app is the one that called
// last. Main thread; nothing here waits for the network.
#pragma once

#include <map>
#include <optional>
#include <set>

#include "platform/base/WeakRef.h"
#include "platform/loop/Moment.h"
#include "view/usage/UsageDatabase.h"

/// Under each of them an app's stored logs are sent when it starts.
enum class UsageReportPolicy { RealTime = 0, AtStart = 1, ByInterval = 2 };

class UsageAgent : public Weakable {
  public:
    struct App {
        std::string appKey, appversion;
    };
    struct Start {
        App app;
        std::string serverURL;
        UsageReportPolicy policy = UsageReportPolicy::AtStart;
        std::string ecid = {}, lastEnterTime = {}, esn = {};
    };

    static UsageAgent& getInstance();
    static void releaseInstance();
    /// Milliseconds since 1970.
    static std::string getCurrentTime();

    /// Begins a session and sends what is stored of the app.
    void startWithAppkey(const Start& start);
    void setEcid(const std::string& ecid) { start_.ecid = ecid; }
    void setIsLogEnabled(bool enabled) { isLogEnabled_ = enabled; }

    void startLogPageView(const std::string& page, const App& app);
    /// Nothing is recorded for a page that wasn't started.
    void endLogPageView(const std::string& page, const App& app);
    void onEvent(const std::string& eventId, const std::string& label, const App& app,
                 const std::string& page);
    void saveErrorLog(const std::string& message);

    /// A run counts from the session's beginning.
    void startAppLog(const std::string& run);
    /// Exit code "0" records the run and ends it, "1" records it so far, "2" takes its records back.
    void stopAppLog(const std::string& run, const std::string& exited);
    void stopApp();

    UsageDatabase& database() { return database_; }

  private:
    UsageAgent();
    void begin(const std::string& mark, const Moment& moment);
    UsageRow interval(const std::string& mark, const std::string& activity) const;
    void record(const UsageLog& log, UsageRow row, bool sendsAtOnce);
    void archiveClientData();
    void post(std::vector<UsageEntry> entries, bool wereStored);
    UsageTerminalInfo getDeviceInfo() const;

    UsageDatabase database_;
    Start start_;
    std::string sessionId_;
    std::optional<Moment> appstartData_;
    std::map<std::string, Moment> begun_;  // by their marks; those of an earlier run have only these
    bool isLogEnabled_ = false;
    std::set<std::pair<const UsageLog*, int64_t>> underWay_;  // rows that a second upload must not repeat
};
