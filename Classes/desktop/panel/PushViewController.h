// The push messages on a tablet, with their whole titles: a tab of the control panel, or a screen over an
// app.
#pragma once

#include "Classes/manage/messages/PushViewControllerForIphone.h"

class PushViewController : public PushViewControllerForIphone {
  public:
    /// The one that lies over apps; it lives as long as somebody shows it.
    static std::shared_ptr<PushViewController> getInstance();

    /// Doesn't ask the server: who shows the list does.
    void viewWillAppear(bool animated) override;

  private:
    CGFloat heightForRowAtIndexPath(UITableView& table, const NSIndexPath& path) override;
    std::shared_ptr<UITableViewCell> cellForRowAtIndexPath(UITableView& table,
                                                           const NSIndexPath& path) override;
};
