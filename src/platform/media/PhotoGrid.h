// Picture files as squares in rows that scroll. Only those that can be seen have a view.
#pragma once

#include <map>

#include "platform/scroll/UIScrollView.h"

class PhotoGrid : public UIScrollView {
  public:
    PhotoGrid(std::vector<std::string> paths, std::function<void(const std::string& path)> tapped);
    void layoutSubviews() override;

  private:
    void didScroll() override { placeTiles(); }
    void placeTiles();
    std::shared_ptr<UIView> makeTile(const std::string& path);

    const std::vector<std::string> paths_;
    const std::function<void(const std::string&)> tapped_;
    std::map<int, std::shared_ptr<UIView>> tiles_;  // by their place among the paths
    int columns_ = 1;
    CGFloat pitch_ = 0;  // a tile and a gap
};
