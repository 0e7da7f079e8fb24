// A row of an index bar: an optional icon, a caption, an optional second one, and a line below.
#pragma once

#include "html/view/indexbar/IndexbarRecords.h"
#include "platform/scroll/UITableViewCell.h"

class UIImageViewBridge;

class IndexbarTableViewCell : public UITableViewCell {
  public:
    struct Heights {
        int cell = 0, caption = 0, sndCaption = 0;
    };

    explicit IndexbarTableViewCell(const std::string& reuseIdentifier);
    void doAddSubview(const IndexBarItemAttribute& item, const IndexbarVariables& settings,
                      const Heights& heights);
    void askAgain();
    void layoutSubviews() override {}  // everything is placed by doAddSubview

  private:
    void showIcon(const std::string& icon, const IndexbarVariables& settings, int height);

    std::shared_ptr<UIImageViewBridge> icon_;
    std::shared_ptr<UILabel> caption_, sndCaption_;
    std::shared_ptr<UIView> line_;
};
