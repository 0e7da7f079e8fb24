// Starts and stops the FTP server over the storage root, and tells its address and who may log in. The server
// lives no longer than this screen, and only on the network where the user has started it.
#pragma once

#include "Classes/common/DeviceViewController.h"
#include "Classes/wifiFtp/FtpSettings.h"
#include "Classes/wifiFtp/server/FtpServer.h"

class NSTimer;
class Row;

class wifiFtpServerStartViewController : public DeviceViewController, public FtpServerDelegate {
  public:
    ~wifiFtpServerStartViewController() override;

    void viewDidLoad() override;
    /// Asks before it closes.
    void leftBarButtonItemDown() override;
    void rightBarButtonItemDown() override;

  private:
    enum class State { Running, Stopped, NoWifi };

    bool getIsAnonymous() const override { return settings_.isAnonymous; }
    std::string getFtpUserName() const override { return settings_.userName; }
    std::string getFtpPWD() const override { return settings_.userPwd; }
    void didRefuseLogin(const std::string& address, int tries) override;

    void makeViews();
    void setAllStateViewsState();
    void toggleServerState();
    void startFtpServer();
    void stopFtpServer();
    void listenWifiState();
    void onFtpParasChanged(const FtpSettings& saved);
    void toast(const std::string& text);

    FtpSettings settings_;
    std::unique_ptr<FtpServer> theServer_;
    State currentServerState_ = State::Stopped;
    bool serverStopedByUser_ = true;  // it must not start by itself
    std::string BSSID_;               // of the network on which it was offered
    std::shared_ptr<NSTimer> wifiStateTimer_;

    std::shared_ptr<IconView> toggleServerStateImageView_;
    std::shared_ptr<UILabel> wifiStateTipLable_, ftpUrlLable_;
    std::shared_ptr<Row> networkRow_, loginRow_, refusedRow_;
    std::shared_ptr<ActionButton> startButton_, stopButton_;
};
