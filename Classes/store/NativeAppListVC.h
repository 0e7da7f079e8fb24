// The apps of one category, or those that the server recommends for a file.
#pragma once

#include "Classes/store/NativeBaseVC.h"
#include "conn/store/NativeLocalAppManager.h"
#include "view/screens/Screens.h"

class NativeAppListView;

class NativeAppListVC : public NativeBaseVC, public NativeAppListScreen {
  public:
    /// Before it is shown.
    void setAppDataInfoList(const ArrayList& serverApps) override;
    void viewDidLoad() override;

  private:
    void appsChanged(Change change) override;

    NativeApps appInfoList_;
    std::shared_ptr<NativeAppListView> list_;
};
