// A screen that is one table, whose source and delegate it is.
#pragma once

#include "platform/screens/UIViewController.h"
#include "platform/scroll/UITableView.h"

class UITableViewController : public UIViewController,
                              public UITableViewDataSource,
                              public UITableViewDelegate {
  public:
    std::shared_ptr<UITableView> tableView();

  protected:
    void loadView() override;
};
