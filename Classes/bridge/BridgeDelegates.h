// The records that a bridge hands to screens, and the roles in which a screen hears of them.
#pragma once

#include <memory>
#include <string>
#include <vector>

#include "Classes/manage/apps/AppList.h"
#include "conn/ServerSettings.h"

class UIImage;
class UIViewController;

// ---- Apps

class ApplicationManagementBridgeDelegate {
  public:
    /// Those that AppList::known tells, after the server has been asked.
    virtual void processAppListDictionary(const AppRecords& /*apps*/) {}
    /// The server's list can't be had; the text says why.
    virtual void processAppListFailure(const std::string& /*reason*/) {}
    virtual void processShowConnectingDialog() {}

  protected:
    ~ApplicationManagementBridgeDelegate() = default;
};

class DesktopManagementBridgeDelegate {
  public:
    virtual void processLocalApplicationArray(const AppRecords& apps) = 0;

  protected:
    ~DesktopManagementBridgeDelegate() = default;
};

struct OpenedApp {
    std::string appId;
    std::shared_ptr<UIImage> picture;  // of its page on top
    bool isActive = false;
};

// ---- Settings

class SettingManagementBridgeDelegate {
  public:
    virtual void processSettingInfoDictionary(const ServerSettings::Values& settings) = 0;

  protected:
    ~SettingManagementBridgeDelegate() = default;
};

struct UserDetails {
    std::string phone, name, enterpriseCode;
    bool operator==(const UserDetails&) const = default;
};

class RegisterManagementBridgeDelegate {
  public:
    virtual void processRegisterInfoDictionary(const UserDetails& registration) = 0;

  protected:
    ~RegisterManagementBridgeDelegate() = default;
};

struct DeviceInformation {
    std::string resolution, version, esn, imsi;
};

class VersionManagementBridgeDelegate {
  public:
    virtual void processUpgradeResponse(const std::string& latest, const std::string& current) = 0;

  protected:
    ~VersionManagementBridgeDelegate() = default;
};

// ---- Downloads

struct DownloadEntry {
    int taskId = -1;   // while it runs also the id of its request; a finished file gets a new one
    std::string uuid;  // stays the same for an address
    std::string appId, url, fileName;
    std::string extension;  // lower case
    long currentBytes = 0, totalBytes = 0;
    bool isPaused = false;  // it doesn't run, for whatever reason
    bool isPausedByUser = false;
    bool operator==(const DownloadEntry&) const = default;
};
using DownloadEntries = std::vector<DownloadEntry>;

class DownloadManagementBridgeDelegate {
  public:
    /// The screen can be seen, or is on its way in or out.
    virtual bool isShow() = 0;
    /// In the order of their start.
    virtual void processDownloadingInfoResponse(const DownloadEntries& unfinished) = 0;
    /// The newest first.
    virtual void processDownloadedInfoResponse(const DownloadEntries& files) = 0;
    virtual void processDownloadSetTransactionInfo(const DownloadEntry& progress) = 0;
    /// The lists have changed: asks again for the one that it shows.
    virtual void refreshData() = 0;
    /// The same, because a file has come.
    virtual void downloadComplete() = 0;
    virtual void hideDownloadView() = 0;

  protected:
    ~DownloadManagementBridgeDelegate() = default;
};

/// The list of downloads, as whoever brings it up sees it.
class DownloadScreen {
  public:
    /// Not from the client: from an app, whose theme it takes.
    virtual void setIsShowFromClient(bool fromClient) = 0;

  protected:
    ~DownloadScreen() = default;
};

// ---- Push messages

struct PushInfo {
    std::string docId, title;
    std::string request;  // opens it, see PushManagerModule
    std::string updated;  // "yyyy-MM-dd HH:mm:ss"
    bool hasAttachment = false;
    bool isRead = false;
};

class PushListScreen {
  public:
    virtual void refreshData(const std::vector<PushInfo>& messages) = 0;
    virtual void scrollToNewest() = 0;

  protected:
    ~PushListScreen() = default;
};

/// A screen that has a list of messages in one of its panels.
class PushListHolder {
  public:
    /// The list, or none.
    virtual std::shared_ptr<UIViewController> getPushView() const = 0;
    virtual void showPushView() = 0;
    virtual bool isPushViewShown() const = 0;

  protected:
    ~PushListHolder() = default;
};
