// The native view of "baidumap". Its pages count in "bd09ll", and its addresses are looked up one at a time.
#pragma once

#include <deque>

#include "html/view/maps/MapParentView.h"

class baiduMapSysView final : public MapParentView {
  public:
    using MapParentView::MapParentView;

    void setZoomLevel(int zoom) override { setZoom(zoom); }
    void setZoom(int zoom) override;
    bool setFixRegin() override;
    void search(Search kind, const std::string& words, const std::string& city, SearchDone done) override;

  private:
    struct Geocoding {
        std::string name;
        std::string city;
        SearchDone done;
        bool timesOut;  // then it ends without a word; so do all that become marks
    };

    CLLocationCoordinate2D toWgs84(CLLocationCoordinate2D place) const override;
    CLLocationCoordinate2D fromWgs84(CLLocationCoordinate2D place) const override;
    bool isShown(const Mark& mark) const override { return mark.lineId.empty() || mark.record.isShow; }
    void addGeoMarkByNameWithoutCallBack(const MapMarkInfo& record) override;
    void forgetSoughtMarks() override;
    bool isWaitingForMarks() const override { return !geoMarkArray_.empty(); }
    void navigateTo(const Mark& mark) override;

    /// `ended` follows the answer, or stands in for one that is too late.
    void geocode(const Geocoding& geocoding, std::function<void()> ended);
    void enqueue(Geocoding geocoding);
    void baiduGeocode();
    void searchHasDone();

    std::deque<Geocoding> geoMarkArray_;  // the first one is under way
};
