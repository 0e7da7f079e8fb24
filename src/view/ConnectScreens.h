// Connects the connection layer with what is above it: pages, screens, dialogs, downloads and previews.
#pragma once

#include "conn/ConnectDelegate.h"

class ConnectScreens : public ConnectDelegate {
  public:
    /// From now on the connection layer asks this one.
    static void install();

    bool isLoginPage(HtmlPage* page) override;
    bool hasScript(HtmlPage* page) override;
    void pagecallback(HtmlPage* group, int child, const JRef<String*>& markup) override;
    bool hasOpenWindows() override;
    WeakRef<HtmlPage> activePage() override;

    void showNetConnectPage(const JRef<HttpResponseProgressInfo*>& progress) override;
    void openFileByOtherApp(const JRef<String*>& path, const JRef<String*>& name) override;
    void popTopScreen() override;

    void setNSImageBody(View* view, const NSData& picture) override;
    void setOriginAppid(const JRef<String*>& appId) override;
    std::string getDownAddrWithInfoAddr(const std::string& address) override;
};
