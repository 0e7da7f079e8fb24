// The client's version beside the newest one on the server, and the way to update it.
#pragma once

#include "Classes/bridge/BridgeDelegates.h"
#include "Classes/common/ClientViewController.h"

class Row;

class UpgradeController : public ClientViewController, public VersionManagementBridgeDelegate {
  public:
    void viewDidLoad() override;
    void viewWillAppear(bool animated) override;
    void processUpgradeResponse(const std::string& latest, const std::string& current) override;

  private:
    std::shared_ptr<Row> currentVersion_, latestVersion_;
};
