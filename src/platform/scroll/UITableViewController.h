// A screen that is one table, whose source and delegate it is.
#pragma once

#include "platform/screens/UIViewController.h"
#include "platform/scroll/UITableView.h"

class UITableViewController : public UIViewController,
                              public UITableViewDataSource,
                              public UITableViewDelegate {
  public:
    explicit UITableViewController(UITableViewStyle style = UITableViewStyle::Plain) : style_(style) {}
    std::shared_ptr<UITableView> tableView();

    int numberOfRowsInSection(UITableView&, int) override { return 0; }
    std::shared_ptr<UITableViewCell> cellForRowAtIndexPath(UITableView&, const NSIndexPath&) override;

  protected:
    void loadView() override;

  private:
    UITableViewStyle style_;
};
