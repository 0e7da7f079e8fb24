// Picture files as squares in rows that scroll, the chosen ones with a tick. Only those that can be seen have
// a view.
#pragma once

#include <map>

#include "platform/scroll/UIScrollView.h"

class PhotoGrid : public UIScrollView {
  public:
    PhotoGrid(std::vector<std::string> paths, std::function<void(const std::string& path)> tapped,
              std::function<bool(const std::string& path)> isChosen);
    /// After a change of what is chosen.
    void updateMarks();
    void layoutSubviews() override;

  private:
    void didScroll() override { placeTiles(); }
    void placeTiles();
    std::shared_ptr<UIView> makeTile(const std::string& path);

    const std::vector<std::string> paths_;
    const std::function<void(const std::string&)> tapped_;
    const std::function<bool(const std::string&)> isChosen_;
    std::map<int, std::shared_ptr<UIView>> tiles_;  // by their place among the paths
    int columns_ = 1;
    CGFloat pitch_ = 0;  // a tile and a gap
};
