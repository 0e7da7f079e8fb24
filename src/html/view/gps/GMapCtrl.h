// The native side of the element "gmap": a search bar above a map. It shows points with their distance from
// the user, a centre point, and routes from the user to them.
#pragma once

#include "html/js/engine/ScriptValue.h"
#include "platform/controls/UISearchBar.h"
#include "platform/map/MKMapView.h"
#include "platform/net/HttpQueue.h"

class View;

struct DisplayMap : MKAnnotation {
    ScriptObject callback;  // for the callout's button, in place of a route
};

class GMapCtrl final : public UIView, public MKMapViewDelegate, public UISearchBarDelegate {
  public:
    /// The parent hears of searches by a CallbackEvent: the text, or "gps" for the button beside it.
    GMapCtrl(const CGRect& frame, WeakRef<View> parent);

    /// Routes open in the browser and aren't drawn.
    bool useSystemcontrol = false;

    MKMapView& mapView() { return *mapView_; }
    /// In place of those shown before.
    void showAllLocation(MKAnnotations points, bool fitsRegion);
    /// The centre point is one of them, until others are shown.
    const MKAnnotations& points() const { return points_; }
    void showMyLocation();
    /// Puts the centre point there; it keeps the title that it got first.
    void setGmapCenter(CLLocationCoordinate2D place, const std::string& title);
    /// From the user to each, in place of the routes shown before; they wait until he is found.
    void showRoutesTo(const std::vector<CLLocationCoordinate2D>& destinations);
    /// The action for a segmented control: its first segment is the plain map, the others the satellite's.
    /// Other controls are ignored.
    void changeMapType(const UIControl& sender);

    void layoutSubviews() override;

  private:
    struct Routes : Weakable {
        size_t awaited = 0;
        bool hasFailed = false;
        std::vector<CLLocationCoordinate2D> destinations;  // as long as the user hasn't been found
        std::vector<ShapeLayer::Id> lines;
        std::vector<CLLocationCoordinate2D> points;  // of all
    };

    CLLocationCoordinate2D userPlace() const {
        return mapView_->userLocation().value_or(CLLocationCoordinate2D());
    }
    void writeDistance(MKAnnotation& point, int decimals) const;
    /// Asks for the points of a route; takeRoute gets them, or none.
    void calculateRoutesFrom(CLLocationCoordinate2D start, CLLocationCoordinate2D end);
    void takeRoute(const std::vector<CLLocationCoordinate2D>& route);
    void tellParent(const std::string& text);

    bool mapViewMayLocateUser() override;
    void didUpdateUserLocation(CLLocationCoordinate2D place) override;
    void didFailToLocateUserWithError(CLError error) override;
    void calloutAccessoryControlTapped(MKAnnotation& annotation) override;
    void mapViewWasTouched() override { searchBar_->resignFirstResponder(); }
    void searchBarSearchButtonClicked(UISearchBar& bar) override { tellParent(bar.text()); }

    const WeakRef<View> parent_;
    const std::shared_ptr<UISearchBar> searchBar_;
    const std::shared_ptr<UIButton> myLocation_;
    const std::shared_ptr<MKMapView> mapView_;
    MKAnnotations points_;
    std::shared_ptr<DisplayMap> centerPoint_;
    std::unique_ptr<Routes> routes_ = std::make_unique<Routes>();
    HttpQueue routeRequests_;
};
