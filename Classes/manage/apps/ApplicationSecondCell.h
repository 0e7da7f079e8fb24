// The row of actions that opens under an app or a downloaded file.
#pragma once

#include "Classes/common/ActionButton.h"
#include "Classes/common/RowListView.h"

class ApplicationSecondCell : public ListCell {
  public:
    ApplicationSecondCell();

    std::shared_ptr<ActionButton> addAction(const std::string& title, Icon icon, bool destroys = false);
    void layoutSubviews() override;

  private:
    std::shared_ptr<ButtonRow> buttons_;
};
