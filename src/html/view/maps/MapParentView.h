// What the native views of "baidumap" and "gaodemap" share: a map with a table of marks, lines and polygons
// by id, the user's position and searches. The two differ in their coordinates and zoom levels, and in how
// they search, fit the region and start a route.
//
// Coordinates are those of the page here, except where they come from the map or go to it.
#pragma once

#include <deque>
#include <map>

#include "html/view/maps/MapMarkInfo.h"
#include "html/view/maps/ShapeStyle.h"
#include "platform/map/MKMapView.h"
#include "view/device/location/Geocoder.h"

/// The page view that shows the map.
class MapOwner {
  public:
    virtual void openHref(const std::string& link) = 0;
    /// None when there is no such picture.
    virtual std::shared_ptr<UIImage> getImageWithPath(const std::string& path) = 0;
    virtual bool mayLocateUser() = 0;

  protected:
    ~MapOwner() = default;
};

class MapParentView : public UIView, public MKMapViewDelegate {
  public:
    enum class ShapeKind { Line, Polygon };
    enum class Search {
        Places,      // by a keyword
        Address,     // one place
        AddressMark  // one place, which is to become a mark
    };
    /// A place as a search gives it, and the mark that would stand for it.
    struct Found {
        AddrInfoValue address;
        MapMarkInfo mark;
    };
    using SearchDone = std::function<void(const std::vector<Found>&)>;

    MapParentView(const CGRect& frame, WeakRef<MapOwner> owner);

    /// Places the marks of the page's markup and goes to the first.
    void preAddMarks(const std::vector<MapMarkInfo>& markupMarks);
    void setMapType(bool isSatellite);
    void setShapeStyle(const ShapeStyle& style) { shapeStyle_ = style; }
    MKMapView& mapView() { return *mapView_; }

    // ---- Centre and zoom
    /// The zoom of the markup, and a later one of a script.
    virtual void setZoomLevel(int zoom) = 0;
    virtual void setZoom(int zoom) = 0;
    /// "longitude,latitude". A place that isn't on the globe stands for the user's.
    void setCenterWithUserPoint(const std::string& text);
    /// Goes to the user, once the position is known.
    void setCenterWithCoordinate();
    /// Shows the user and the nearest mark, which is selected the first time. False when it can't.
    virtual bool setFixRegin() = 0;
    /// 0, 0 until it is known.
    CLLocationCoordinate2D currentPosition() const;

    // ---- Marks
    /// Takes the mark and goes to it; the next addMarks shows it.
    void addMarkElement(const MapMarkInfo& record, const std::string& lineId = {},
                        ShapeKind shapeKind = ShapeKind::Line);
    void addMarks();
    void addMark(const MapMarkInfo& record);
    bool clearMark(const std::string& id);
    bool clearMarks();
    int timesCleared() const { return timesCleared_; }
    std::optional<MapMarkInfo> getSelectedMark() const;
    void startRoute(const std::string& id);

    // ---- Lines and polygons. Their points are marks too, and go with them.
    /// Does nothing when the id is in use.
    virtual void addShape(ShapeKind kind, const std::vector<MapMarkInfo>& points, const std::string& id,
                          const std::string& styleText);
    void clearShape(ShapeKind kind, const std::string& id);
    void clearShapes(ShapeKind kind);

    /// The answer is empty when nothing is found; it is dropped with this view.
    virtual void search(Search kind, const std::string& words, const std::string& city, SearchDone done) = 0;

  protected:
    struct Mark : MKAnnotation {
        MapMarkInfo record;
        std::string lineId;  // of the line or polygon that it is a point of
        ShapeKind shapeKind = ShapeKind::Line;
    };

    virtual CLLocationCoordinate2D toWgs84(CLLocationCoordinate2D place) const { return place; }
    virtual CLLocationCoordinate2D fromWgs84(CLLocationCoordinate2D place) const { return place; }
    virtual void centerOn(CLLocationCoordinate2D wgs84) { mapView_->setCenterCoordinate(wgs84, true); }
    virtual bool isShown(const Mark&) const { return true; }
    /// Looks up a mark that has a name and a city in place of coordinates.
    virtual void addGeoMarkByNameWithoutCallBack(const MapMarkInfo& record) = 0;
    /// Puts it where it is found, unless it is cleared before. What it is called there it is called on the
    /// map; the rest is its own.
    SearchDone placingOf(const MapMarkInfo& record);
    virtual void forgetSoughtMarks() { soughtMarks_.clear(); }
    /// An answer doesn't say what it is for, so scripts are told in the order of their questions. This keeps
    /// a question's turn; what it gives takes the telling, of which only the first counts.
    std::function<void(std::function<void()> tell)> keepTurn();
    virtual bool isWaitingForMarks() const { return false; }
    /// Hands the way from the user to the mark over to another program.
    virtual void navigateTo(const Mark& mark) = 0;

    /// Goes to the user, if that is still to be done and can be.
    void goToUser();
    /// With the place's name and whole address, and a mark that is described by that address.
    Found foundAt(const Placemark& place) const;
    /// Of annotations, at least one; the user's position must be known.
    std::shared_ptr<MKAnnotation> nearestToUser(const MKAnnotations& annotations) const;
    void selectAtFirstLoad(const std::shared_ptr<MKAnnotation>& annotation);

    const std::shared_ptr<MKMapView> mapView_;
    std::vector<std::shared_ptr<Mark>> marks_;  // in the order of their coming
    ShapeStyle shapeStyle_;

  private:
    CLLocationCoordinate2D placeOf(const MapMarkInfo& record) const;
    void keepMark(const MapMarkInfo& record, const std::string& lineId = {},
                  ShapeKind shapeKind = ShapeKind::Line);
    bool removeMarks(const std::function<bool(const Mark&)>& isMeant);
    std::shared_ptr<UIImage> imageAt(const std::string& path);
    void doNav(const Mark& mark);

    bool mapViewMayLocateUser() override { return owner_ && owner_->mayLocateUser(); }
    void didUpdateUserLocation(CLLocationCoordinate2D) override { goToUser(); }
    void didFailToLocateUserWithError(CLError error) override;
    void calloutAccessoryControlTapped(MKAnnotation& annotation) override;

    const WeakRef<MapOwner> owner_;
    std::vector<std::weak_ptr<Mark>> waitingMarks_;  // for addMarks
    int timesCleared_ = 0;
    std::vector<std::shared_ptr<MapMarkInfo>> soughtMarks_;       // whose places are looked up
    std::deque<std::shared_ptr<std::function<void()>>> answers_;  // each empty until it has come
    std::map<std::pair<ShapeKind, std::string>, ShapeLayer::Id> shapes_;
    std::map<std::string, std::shared_ptr<UIImage>> images_;  // by path: marks share a few
    bool isFirstLoad_ = true;
    bool isAutoLocate_ = false;  // the map has yet to go to the user
};
