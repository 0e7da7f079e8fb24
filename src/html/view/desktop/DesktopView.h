// <homepage>: a launcher with a card for each installed app, and a bar of commands below. It leaves 48 points
// of the screen to a header. A client that runs one app only shows its waiting picture and opens that app,
// unless the launcher is a page of that app.
//
//     <homepage><menu><item href="script:gosetting" img="res:a.png" focussrc="res:b.png"/></menu></homepage>
#pragma once

#include "html/view/core/View.h"
#include "html/view/desktop/DesktopMenubarMenuInfo.h"
#include "view/window/HomeDesktop.h"

class DesktopScrollView;

class DesktopView : public View, public HomeDesktop {
  public:
    explicit DesktopView(Element* element);
    ~DesktopView() override;

    void setParent(View* newParent) override;
    int getPreferredSpan(int axis) override;
    SizeExt setSize(int availableWidth, int availableHeight, int styleWidth, int styleHeight) override;
    void createSysView() override;
    void childViewOnStart() override;

    /// Asks the server for the app's latest version; the answer opens its home page.
    bool openApp(const JRef<String*>& appId, bool flag) override;
    void reloadAppData() override;
    /// Has the logic module run the command of a menu entry.
    void runCommand(const JRef<String*>& command);

  private:
    void becomeHomeView();
    bool givesWayToStartApp();
    void buildDesktop();
    void startDirectLoadApp();

    DesktopMenu menu_;
    std::shared_ptr<DesktopScrollView> pages_;
};
