// The page view of a map with marks. It reads the element and the marks that its children describe, makes the
// native view, and brings the results of searches to the page's script.
#pragma once

#include "html/js/engine/ScriptValue.h"
#include "html/view/core/View.h"
#include "html/view/maps/MapParentView.h"

class MapTagView : public View, public MapOwner {
  public:
    /// Made at first need, so that scripts can fill a map before they show it.
    MapParentView& map();
    /// Only from then on does it look for the user.
    bool hasBeenShown() const { return hasBeenShown_; }
    /// Whether its marks have a "coortype".
    bool knowsCoorType() const { return kind_.knowsCoorType; }

    void setCenter(const std::string& longitude, const std::string& latitude);
    void setZoom(int zoom);
    int getZoom() const { return zoom_; }
    /// "satellite", in any letter case; every other name means the plain map.
    void setMapTypeS(const JRef<String*>& name);
    const char* getMapTypeForJs() const { return isSatellite_ ? "satellite" : "normal"; }

    // Each search calls its function with the result and 0, or -1 when nothing was found. Without the
    // function it has no effect.
    void getAddrResult(const std::string& keyword, const std::string& city);
    void addMarksByName(const std::string& keyword, const std::string& city);
    void getGeoResult(const std::string& address, const std::string& city);
    void addGeoMarkByName(const std::string& address, const std::string& city);
    ScriptObject onGetAddrResult;
    ScriptObject onAddMarkResult;
    ScriptObject onGetGeoResult;
    ScriptObject onAddGeoMarkResult;

    SizeExt setSize(int availableWidth, int availableHeight, int styleWidth, int styleHeight) override;
    void createSysView() override;

  protected:
    struct Kind {
        int mostZoom;  // of the attribute
        bool knowsCoorType;
    };
    MapTagView(Element* element, Kind kind);
    virtual std::shared_ptr<MapParentView> makeMap(const CGRect& frame) = 0;

  private:
    using Results = std::vector<MapParentView::Found>;

    void parseMarkAttribue();
    void onload();
    /// `take` makes the script's result.
    void search(MapParentView::Search kind, const std::string& words, const std::string& city,
                ScriptObject MapTagView::*function, ScriptValue (MapTagView::*take)(const Results&));
    ScriptValue onGetAddrResultFun(const Results& found);
    ScriptValue onAddrMarkResultFun(const Results& found);
    ScriptValue onGetGeoResultFun(const Results& found);
    ScriptValue onAddGeoMarkByNameFun(const Results& found);

    void openHref(const std::string& link) override;
    std::shared_ptr<UIImage> getImageWithPath(const std::string& path) override;
    bool mayLocateUser() override;

    const Kind kind_;
    std::shared_ptr<MapParentView> map_;
    std::vector<MapMarkInfo> markArray_;
    std::string center_;  // "longitude,latitude"; empty: where the user is
    int zoom_;
    bool isSatellite_ = false;
    bool isClearedSince_ = false;  // the map's marks, since the search began that is being told
    bool hasBeenShown_ = false;
};
