// A list of native apps. A tap on one opens its actions under it.
#pragma once

#include "Classes/common/OpenRow.h"
#include "Classes/common/RowListView.h"
#include "conn/store/NativeLocalAppManager.h"
#include "html/view/text/TouchLabel.h"

class UIViewController;

class NativeAppListView : public RowListView,
                          public UITableViewDataSource,
                          public UITableViewDelegate,
                          public TouchLabelDelegate {
  public:
    /// How the details of an app are brought up.
    using Push = std::function<void(const std::shared_ptr<UIViewController>&)>;
    explicit NativeAppListView(Push push);

    void setAppDataInfoList(NativeApps apps);
    /// Works out the state of each app anew.
    void updateStates();
    void closeActions() { openRow_.close(); }

  private:
    /// The row of actions that fit the state of the app.
    std::shared_ptr<UITableViewCell> dealAppstate(const NApplicationInfo& app);
    using TouchLabelDelegate::labelDownWithHref;
    void labelDownWithHref(const std::string& href) override;

    int numberOfRowsInSection(UITableView&, int) override { return openRow_.rowCount(appInfoList_.size()); }
    CGFloat heightForRowAtIndexPath(UITableView&, const NSIndexPath& path) override;
    std::shared_ptr<UITableViewCell> cellForRowAtIndexPath(UITableView& table,
                                                           const NSIndexPath& path) override;
    void didSelectRowAtIndexPath(UITableView& table, const NSIndexPath& path) override {
        openRow_.tapped(table, path);
    }

    Push push_;
    NativeApps appInfoList_;
    OpenRow openRow_;
};
