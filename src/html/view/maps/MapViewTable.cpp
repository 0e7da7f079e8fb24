// The tags of maps and of the position.
#include "html/ViewTable.h"
#include "html/view/gps/GmapView.h"
#include "html/view/gps/GpsView.h"
#include "html/view/maps/BaiduMapView.h"
#include "html/view/maps/GaodeMapView.h"

ViewTable mapViews() {
    return {
        {TagBaidumap, make<BaiduMapView>},
        {TagGaodemap, make<GaodeMapView>},
        {TagGmap, make<GmapView>},
        {TagGps, make<GpsView>},
    };
}
