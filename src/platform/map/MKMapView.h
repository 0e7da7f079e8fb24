// A map: tiles, lines and polygons on them, annotations with callouts, and the user's position. A finger pans
// it; two fingers, the wheel and a double tap zoom it. All coordinates are WGS-84.
//
// MKMapViewTouches.cpp follows the fingers.
#pragma once

#include "platform/controls/UIControl.h"
#include "platform/location/CLLocationManager.h"
#include "platform/loop/RunLoop.h"
#include "platform/map/PinLayer.h"
#include "platform/map/ShapeLayer.h"
#include "platform/map/TileLayer.h"
#include "platform/views/WheelTarget.h"

class MapCallout;

class MKMapViewDelegate {
  public:
    /// Asked once, on a turn of its own, so it may wait for the user.
    virtual bool mapViewMayLocateUser() = 0;
    virtual void didUpdateUserLocation(CLLocationCoordinate2D) {}
    virtual void didFailToLocateUserWithError(CLError) {}
    virtual void calloutAccessoryControlTapped(MKAnnotation&) {}
    /// The user has laid a finger on the map.
    virtual void mapViewWasTouched() {}

  protected:
    ~MKMapViewDelegate() = default;
};

class MKMapView : public UIControl, public WheelTarget, public CLLocationManagerDelegate {
  public:
    static constexpr int LeastZoom = 1;
    static constexpr int MostZoom = 20;

    explicit MKMapView(const CGRect& frame);

    void setDelegate(WeakRef<MKMapViewDelegate> delegate) { delegate_ = delegate; }
    void setTileSource(const TileSource& source);

    // ---- What is seen. While the map glides, the getters tell where it will come to rest.
    CLLocationCoordinate2D centerCoordinate() const { return MKCoordinateForMapPoint(goal_.center); }
    void setCenterCoordinate(CLLocationCoordinate2D center, bool animated);
    /// As tiles count it.
    double zoomLevel() const { return goal_.zoom; }
    void setZoomLevel(double zoom, bool animated);
    /// At the deepest level that shows all of it, with room for pins at its edges.
    void setRegion(const MKCoordinateRegion& region, bool animated);
    CGPoint convertCoordinate(CLLocationCoordinate2D coordinate) const;

    // ---- What lies on it
    void addAnnotation(const std::shared_ptr<MKAnnotation>& annotation);
    void removeAnnotations(const MKAnnotations& annotations);
    MKAnnotations annotations() const { return pins_.annotations(); }
    /// Opens its callout and brings that into view; none closes the one that is open.
    void selectAnnotation(const std::shared_ptr<MKAnnotation>& annotation);
    const std::shared_ptr<MKAnnotation>& selectedAnnotation() const { return selected_; }
    ShapeLayer::Id addOverlay(const MKOverlay& overlay);
    void removeOverlay(ShapeLayer::Id overlay);

    // ---- The user. The device is asked only while the map is in a window and the client in front.
    void showUserLocation();
    const std::optional<CLLocationCoordinate2D>& userLocation() const { return userLocation_; }

    void setFrame(const CGRect& frame) override;
    void drawRect(const CGRect& dirty, CGContext& context) override;
    bool holdsDrag() const override { return true; }
    void touchesBegan(const UITouchSet& touches, UIEvent& event) override;
    void touchesMoved(const UITouchSet& touches, UIEvent& event) override;
    void touchesEnded(const UITouchSet& touches, UIEvent& event) override;
    void touchesCancelled(const UITouchSet& touches, UIEvent& event) override;
    void wheelTurned(CGPoint at, double notches) override;

  private:
    struct Glide {
        MapCamera from;
        double startTime;
        double duration;
    };
    /// From the first finger that comes down until the last one lifts.
    struct Gesture {
        std::map<const UITouch*, CGPoint> fingers;  // where the map has followed them to
        CGPoint middle;                             // between them
        bool isTap = true;
        CGPoint velocity;  // points a second
        double lastMove = 0;
    };

    /// Within so many seconds; at once when nobody would see the way.
    void moveTo(MapCamera goal, double duration);
    void zoomAbout(CGPoint point, double zoom);
    void requestFrame();
    void showFrame();
    void drawUser(CGContext& context) const;
    void drawAttribution(CGContext& context) const;
    CGRect calloutFrame(const MapCamera& camera) const;
    void bringCalloutIntoView();
    void tapped(CGPoint point, int count);

    void didMoveToWindow() override { updateLocating(); }
    void askForUserLocation();
    void updateLocating();
    void didUpdateToLocation(const CLLocation& location) override;
    void didFailWithError(CLError error) override;

    WeakRef<MKMapViewDelegate> delegate_;
    std::unique_ptr<TileLayer> tiles_;
    ShapeLayer shapes_;
    PinLayer pins_;
    std::shared_ptr<MKAnnotation> selected_;
    std::shared_ptr<MapCallout> callout_;

    MapCamera goal_;
    MapCamera shown_;  // differs from the goal while the map glides
    std::optional<Glide> glide_;
    std::optional<MKCoordinateRegion> unfitted_;  // was asked for while the map had no size
    bool isFrameRequested_ = false;
    bool hasBeenDrawn_ = false;
    Gesture gesture_;

    enum class Locating { Unwanted, Asking, AwaitsService, Settled } locating_ = Locating::Unwanted;
    bool isInBackground_ = false;
    CLLocationManager locationManager_{kCLLocationAccuracyBest, 5};
    std::optional<CLLocationCoordinate2D> userLocation_;
};
