#include "html/view/gps/GmapView.h"

#include <cmath>

#include "event/Alerts.h"
#include "event/CallbackEvent.h"
#include "html/HtmlPage.h"
#include "html/PageLinks.h"
#include "markup/AttributeSet.h"
#include "markup/HtmlIds.h"
#include "os/base/Numbers.h"
#include "os/base/Texts.h"
#include "os/db/DataBase.h"
#include "os/global/Global.h"
#include "os/image/ImageExt.h"
#include "os/xml/MarkupFault.h"
#include "view/device/location/MapServices.h"

namespace {

constexpr int TitleBarHeight = 48;

double degreesWithin(const std::string& text, double limit) {
    const double degrees = readDegrees(text);
    return std::isnan(degrees) ? 0 : std::clamp(degrees, -limit, limit);
}

CLLocationCoordinate2D placeOf(const AddressInfo& entry) {
    return {degreesWithin(entry.latitude, 90), degreesWithin(entry.longitude, 180)};
}

}  // namespace

GmapView::GmapView(Element* of) : View(of) {
    parseBaseAttribute();
    isSatellite = getAttribute(AttrIssatellite)->equals("true");
    isLine = getAttribute(AttrIsline)->equals("true");
    useSystemControl = !getAttribute(AttrUsesystemcontrol)->equals("false");
}

void GmapView::setParent(View* newParent) {
    View::setParent(newParent);
    if (std::exchange(hasReadEntries_, true)) return;
    const JRef<String*> database = attributes->getAttribute_Str(AttrDatabase, "sys:./data/db/shops.db");
    getDefaultAddrInfo(Utils::getAbsolutionPath(database, getPage()),
                       attributes->getAttribute_Str(AttrTable, "shops"));
}

void GmapView::getDefaultAddrInfo(const JRef<String*>& path, const JRef<String*>& table) {
    DataBase database;
    if (isEmpty(path) || !database.open(path, false)) {
        const JRef<String*> named = getAttribute(AttrDatabase);  // without one scripts may add all places
        if (!isEmpty(named) && getPage()) Utils::logUnreadableFile(getPage()->pageUrl, named);
        return;
    }
    if (!database.isTableExit(table)) return;
    const std::string quotedName = "\"" + replaced(table->str(), "\"", "\"\"") + "\"";
    // As numbers, degrees would come with one decimal.
    const JRef<ArrayList*> rows = database.executeQuery(
        newString("select uid , storeName , cast(longitude as text) , cast(latitude as text) , description , "
                  "isshow from " +
                  quotedName));
    for (int i = 0; i < rows->length() - 1; ++i) {  // the last one names the columns
        const auto column = [row = rows->at<ArrayList*>(i)](int index) {
            return textOf(row->at<Object*>(index));
        };
        allEntries_.push_back({.longitude = column(2),
                               .latitude = column(3),
                               .storeName = column(1),
                               .description = column(4),
                               .imgPath = {},
                               .callback = {},
                               .isShow = column(5) == "true"});
    }
    shownEntries_ = allEntries_;
}

// ---- In the page

int GmapView::getPreferredSpan(int axis) {
    const CGSize screen = Global::getGlobal()->getCurrentScreenSize();
    if (axis == 0) return static_cast<int>(screen.width);
    return axis == 1 ? static_cast<int>(screen.height) - TitleBarHeight : 0;
}

SizeExt GmapView::setSize(int, int, int styleWidth, int styleHeight) {
    rect.width = styleWidth > SizeNotSet ? styleWidth : getPreferredSpan(0);
    rect.height = styleHeight >= 0 ? styleHeight : getPreferredSpan(1);
    return {rect.width, rect.height};
}

void GmapView::createSysView() {
    const bool isNew = !controller_ && isDisplayed() && !isHidden();
    if (isNew) controller_ = std::make_shared<GMapCtrl>(rect.GetCGRect(), this);
    if (!controller_) return;
    controller_->useSystemcontrol = useSystemControl;
    controller_->mapView().setTileSource(MapServices::tiles(isSatellite));
    sysView = controller_;
    View::createSysView();
    controller_->layoutIfNeeded();
    if (!isNew) return;
    if (haveEntriesChanged_) entriesChanged();  // the map draws what has been added before it was there
    refresh();
}

// ---- The places

void GmapView::add(const AddressInfo& entry) {
    shownEntries_.push_back(entry);
    entriesChanged();
}

void GmapView::remove(int index) {
    if (index >= 0 && index < std::ssize(shownEntries_)) shownEntries_.erase(shownEntries_.begin() + index);
    entriesChanged();
}

void GmapView::removeAll() {
    shownEntries_.clear();
    entriesChanged();
}

void GmapView::entriesChanged() {
    haveEntriesChanged_ = true;
    if (!isLine) return;
    // A script that adds many places asks for their routes once.
    RunLoop::main().cancel(routing_);
    routing_ = RunLoop::main().callAfter(0, this, [this] {
        std::vector<CLLocationCoordinate2D> places;
        std::ranges::transform(shownEntries_, std::back_inserter(places), placeOf);
        if (controller_) controller_->showRoutesTo(places);
    });
}

void GmapView::refresh() {
    if (!controller_) return;
    const bool areNew = std::exchange(haveEntriesChanged_, false);
    controller_->showAllLocation(areNew ? getShowAddrInfo() : controller_->points(), true);
}

MKAnnotations GmapView::getShowAddrInfo() {
    MKAnnotations points;
    for (const AddressInfo& entry : shownEntries_) {
        const auto point = std::make_shared<DisplayMap>();
        point->coordinate = placeOf(entry);
        point->title = entry.storeName;
        point->subtitle = entry.description;
        point->callback = entry.callback;
        if (const JRef<ImageExt*> image = getJImage(entry.imgPath.c_str(), false))
            point->image = image->getImage();
        points.push_back(point);
    }
    return points;
}

int GmapView::handleOtherEvent(EventObj& event) {
    if (event.typeId != EventCallback || !controller_) return 0;
    const std::string wanted = cText(static_cast<CallbackEvent&>(event).texts[0]);
    if (wanted == "gps") {
        controller_->showMyLocation();
        return 1;
    }
    std::vector<AddressInfo> found;
    std::ranges::copy_if(allEntries_, std::back_inserter(found),
                         [&wanted](const AddressInfo& entry) { return entry.storeName.starts_with(wanted); });
    if (wanted.empty() || found.empty()) {
        Utils::showAlertTexts(AlertError, "gps.didnotfound", "gps.nothisplace");
        return 0;
    }
    shownEntries_ = std::move(found);
    entriesChanged();
    refresh();
    return 0;
}
