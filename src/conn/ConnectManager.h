// Turn request events into request records and send them. The three managers differ in what the user sees:
// the foreground one opens the progress page, the background one shows nothing at all.
#pragma once

#include "conn/request/HttpReqInfo.h"

enum ConnectManagerKind { ConnectDownload = 1, ConnectBackground = 2, ConnectForeground = 3 };

class ConnectManager : public Object {
  public:
    explicit ConnectManager(int kind) : kind_(kind) {}

    int handleKestReqEvent(EventObj& event);
    /// Drops the requests of all managers and resets the network.
    void clearAllReqs();

  private:
    void tryUpgradeIfNeed(const HttpReqEvent& event);
    void showStarted(const JRef<HttpReqInfo*>& request);
    const int kind_;
};

class ForeGroundConnectManager : public ConnectManager {
  public:
    ForeGroundConnectManager() : ConnectManager(ConnectForeground) {}
    static ForeGroundConnectManager* getInstance();
};

class BackGroundConnectManager : public ConnectManager {
  public:
    BackGroundConnectManager() : ConnectManager(ConnectBackground) {}
    static BackGroundConnectManager* getInstance();
};

class DownLoadConnectManager : public ConnectManager {
  public:
    DownLoadConnectManager() : ConnectManager(ConnectDownload) {}
    static DownLoadConnectManager* getInstance();
};
