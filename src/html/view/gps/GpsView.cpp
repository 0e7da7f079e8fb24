#include "html/view/gps/GpsView.h"

#include "conn/DeviceActions.h"
#include "event/Alerts.h"
#include "event/CallbackEvent.h"
#include "html/HtmlPage.h"
#include "html/PageGuests.h"
#include "os/base/Texts.h"
#include "os/global/Global.h"
#include "os/graphics/Graphics.h"
#include "os/utils/Colours.h"
#include "platform/device/NSBundle.h"

namespace {

constexpr int Height = 80;
constexpr int SideRoom = 20;
constexpr int Radius = 6;
constexpr int RowIndent = 3;
constexpr unsigned BorderColor = MAKE_RGB(0, 0, 0, 255);
constexpr unsigned TextColor = MAKE_RGB(10, 0, 0, 255);
constexpr unsigned White = MAKE_RGB(255, 255, 255, 255);

}  // namespace

GpsView::GpsView(Element* of)
    : View(of),
      longitude(NSLocalizedString("common.curlongitude")),
      latitude(NSLocalizedString("common.curlatitude")) {}

GpsView::GpsView(HtmlPage* page) : GpsView(static_cast<Element*>(nullptr)) {
    scriptPage_ = page;
}

JRef<HtmlPage*> GpsView::askingPage() const {
    return scriptPage_ ? scriptPage_.get() : getPage();
}

bool GpsView::begin() {
    if (std::exchange(isStarted_, true) && !controller_.hasGivenUp()) return false;
    const JRef<HtmlPage*> page = askingPage();
    start_ = page && page->script ? page->script->start() : JScript::Start::ByUser;
    return true;
}

void GpsView::StarGps() {
    const JRef<HtmlPage*> page = askingPage();
    if (!page || !begin()) return;
    const bool isAuthorized = mayBeLocated();
    if (!isStarted_) return;  // timers have run while the user was asked
    controller_.startGPS(isAuthorized);
    if (element) return redrawSelf();
    untilAnswered_ = this;
    PageGuests::add(page.get(), this, [this] { StopGps(); });
}

bool GpsView::mayBeLocated() const {
    const JRef<HtmlPage*> page = askingPage();
    return page && Utils::isDeviceAccessDo(AccessPosition, page->appId);
}

void GpsView::StopGps() {
    const JRef<GpsView*> kept = std::exchange(untilAnswered_, nullptr);
    if (std::exchange(isStarted_, false)) controller_.stopGPS();
}

int GpsView::getPreferredSpan(int axis) {
    if (axis == 0) return Global::getGlobal()->getScreenWidth() - SideRoom;
    return axis == 1 ? Height : 0;
}

SizeExt GpsView::setSize(int availableWidth, int, int, int) {
    rect.width = std::max(0, std::min(getPreferredSpan(0), availableWidth));
    rect.height = getPreferredSpan(1);
    return {rect.width, rect.height};
}

void GpsView::paint(Graphics* graphics, const RectExt& area) {
    graphics->drawRoundRect(BorderColor, area, Radius, style.getBackgroundColor(White), 1);
    const JRef<Font*> bold = new Font(FontBold, 14);
    const auto write = [&](const std::string& text, const RectExt& into) {
        graphics->drawSingleLineString(bold, newString(text), into, TextColor, AlignCenter, AlignMiddle);
    };
    if (!isStarted_) return write(NSLocalizedString("gps.tap"), area);
    if (!locationTime.empty() && !isSucceeded_) return write(NSLocalizedString("common.gpserror"), area);
    RectExt row(area.x + RowIndent, area.y, area.width, area.height / 3);
    for (const std::string& text : {NSLocalizedString("gps.time") + locationTime, longitude, latitude}) {
        write(text, row);
        row.y += row.height;
    }
}

void GpsView::onTap(int) {
    if (!mayBeLocated()) return Utils::showAlertTexts(AlertPlain, "common.tip", "config.gps");
    if (begin()) controller_.startGPS(true);
    redrawSelf();
}

int GpsView::handleOtherEvent(EventObj& event) {
    if (event.typeId != EventCallback) return 0;
    const auto& texts = static_cast<CallbackEvent&>(event).texts;
    latitude = cText(texts[0]);
    longitude = cText(texts[1]);
    locationTime = cText(texts[2]);
    isSucceeded_ = texts[3] && texts[3]->equalsIgnoreCase("true");
    const JRef<GpsView*> kept = std::exchange(untilAnswered_, nullptr);
    if (element) redrawSelf();
    const ScriptObject function = callback;  // it may set another one
    if (!function) return 0;
    JScript::callBack(function, start_, [&] { return function.call(); });
    // Further positions come by themselves, but the function may have started anew for a better one.
    if (isSucceeded_)
        start_ = start_ == JScript::Start::ByUser ? JScript::Start::Later : JScript::Start::Again;
    return element ? 0 : 1;
}
