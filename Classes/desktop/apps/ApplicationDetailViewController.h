// One app in full in the control panel, with the buttons that its state allows.
#pragma once

#include "Classes/desktop/BaseViewControllerForPad.h"
#include "Classes/desktop/apps/AppActionDelegate.h"

class Form;

class ApplicationDetailViewController : public BaseViewControllerForPad {
  public:
    ApplicationDetailViewController(const JRef<AppDataInfo*>& app, const WeakRef<AppActionDelegate>& delegate)
        : app_(app), delegate_(delegate) {}

    const AppDataInfo& app() const { return *app_; }
    void viewDidLoad() override;

  private:
    void addButtons(Column& card);
    void addFacts(Form& form);

    JRef<AppDataInfo*> app_;
    WeakRef<AppActionDelegate> delegate_;
};
