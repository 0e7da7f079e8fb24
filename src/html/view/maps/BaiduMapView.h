// The element "baidumap".
#pragma once

#include "html/view/maps/MapTagView.h"
#include "html/view/maps/baiduMapSysView.h"

class BaiduMapView : public MapTagView {
  public:
    explicit BaiduMapView(Element* of) : MapTagView(of, {.mostZoom = 19, .knowsCoorType = true}) {}

  private:
    std::shared_ptr<MapParentView> makeMap(const CGRect& frame) override {
        return std::make_shared<baiduMapSysView>(frame, this);
    }
};
