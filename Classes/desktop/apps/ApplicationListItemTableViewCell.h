// The row of one app in the control panel: logo, name, version and date, and its two buttons. Those that its
// state doesn't allow are grey, and go while the list is edited.
#pragma once

#include "Classes/common/RowListView.h"
#include "Classes/desktop/apps/AppActionDelegate.h"

class ActionButton;

class ApplicationListItemTableViewCell : public ListCell {
  public:
    static constexpr const char* Identifier = "TableCell";
    static constexpr CGFloat Height = 100;

    ApplicationListItemTableViewCell();
    void processCellData(const JRef<AppDataInfo*>& app, bool isEdit,
                         const WeakRef<AppActionDelegate>& delegate);
    void layoutSubviews() override;

  private:
    std::shared_ptr<UIImageView> logo_;
    std::shared_ptr<UILabel> name_, version_;
    std::shared_ptr<ActionButton> installButton_, deleteButton_;
};
