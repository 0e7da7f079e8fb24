// The row of actions that opens under an app or a downloaded file. Each is a label with a link; the screen
// decides what a link does.
#pragma once

#include "Classes/common/Icon.h"
#include "Classes/common/RowListView.h"
#include "html/view/text/TouchLabel.h"

class ApplicationSecondCell : public ListCell {
  public:
    // The links that are no "script:" commands.
    static constexpr const char* OpenLink = "打开";
    static constexpr const char* DeleteLink = "删除";

    explicit ApplicationSecondCell(WeakRef<TouchLabelDelegate> delegate);

    /// Without a link it is grey and takes no touches. The bin makes it red.
    void addAction(const std::string& title, Icon icon, const std::string& href);
    void layoutSubviews() override;

  private:
    WeakRef<TouchLabelDelegate> delegate_;
    std::vector<std::shared_ptr<TouchLabel>> labels_;
};
