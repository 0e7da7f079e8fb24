// Presents the tablet's settings, or its apps, over the whole of another screen.
#pragma once

class UIViewController;

class BasePageManagement {
  public:
    /// That screen owns this object.
    explicit BasePageManagement(UIViewController& current) : currentViewController_(current) {}

    void showSettingView();
    void showApplicationListView();

  private:
    UIViewController& currentViewController_;
};
