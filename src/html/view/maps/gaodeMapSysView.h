// The native view of "gaodemap". It takes coordinates as they are, and has lines of one look and no polygons.
#pragma once

#include "html/view/maps/MapParentView.h"

class gaodeMapSysView final : public MapParentView {
  public:
    using MapParentView::MapParentView;

    void setZoomLevel(int zoom) override;
    void setZoom(int zoom) override;
    bool setFixRegin() override;
    void addShape(ShapeKind kind, const std::vector<MapMarkInfo>& points, const std::string& id,
                  const std::string& styleText) override;
    void search(Search kind, const std::string& words, const std::string& city, SearchDone done) override;

  private:
    void centerOn(CLLocationCoordinate2D wgs84) override;
    void addGeoMarkByNameWithoutCallBack(const MapMarkInfo& record) override;
    void navigateTo(const Mark& mark) override;
    void showAtZoom(int zoom);

    int zoomLevel_ = 0;  // each new centre is shown at it; one more than what the page has asked for
};
