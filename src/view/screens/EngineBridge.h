// What the engine tells the native management screens, which it doesn't know. The screens' bridge answers;
// until that is set every call does nothing.
#pragma once

#include <string>

class DownLoadInfo;

class EngineBridge {
  public:
    /// Never null.
    static EngineBridge& current() { return *place(); }
    /// Not owned.
    static void setCurrent(EngineBridge& bridge) { place() = &bridge; }
    virtual ~EngineBridge() = default;

    /// Opens the app that the settings name in place of the home screen, or the demo's first page. False when
    /// there is nothing of the kind.
    virtual bool tryloadDirectLoadApp() { return false; }

    // ---- Downloads
    /// Pushed among the client's own screens, or presented over an app in that app's theme.
    virtual void showDownloadView(bool /*fromClient*/) {}
    virtual bool isDownloadViewShown() { return false; }
    virtual void processDownloadSetTransactionInfo(const DownLoadInfo&) {}
    /// One of the downloads is whole.
    virtual void downloadComplete() {}
    /// One of the downloads has stopped half-way.
    virtual void downloadInterrupted() {}

    // ---- Push messages
    /// Brings the list of messages to the front, unless the pattern lock is there.
    virtual void pushInfoResponse() {}
    /// As the screen in front, or in a panel of that.
    virtual bool isPushListShown() { return false; }
    /// Lets a list that is in front read the store again.
    virtual void tryShowPushlistAndRefreshData() {}
    virtual void showClearPushInfoDialog() {}

    /// The server has told the newest version of the client.
    virtual void processUpgradeResponse(const std::string& /*latest*/, const std::string& /*current*/) {}

  private:
    static EngineBridge*& place() {
        static EngineBridge nobody;
        static EngineBridge* bridge = &nobody;
        return bridge;
    }
};
