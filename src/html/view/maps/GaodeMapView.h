// The element "gaodemap".
#pragma once

#include "html/view/maps/MapTagView.h"
#include "html/view/maps/gaodeMapSysView.h"

class GaodeMapView : public MapTagView {
  public:
    explicit GaodeMapView(Element* of) : MapTagView(of, {.mostZoom = 15, .knowsCoorType = false}) {}

  private:
    std::shared_ptr<MapParentView> makeMap(const CGRect& frame) override {
        return std::make_shared<gaodeMapSysView>(frame, this);
    }
};
