#include "html/view/NetConnentView.h"

#include "conn/HttpResponseProgressInfo.h"
#include "event/ViewEvents.h"
#include "os/Font.h"
#include "os/Graphics.h"
#include "os/ResMng.h"
#include "os/utils/Sizes.h"
#include "platform/controls/UIActivityIndicatorView.h"

namespace {
constexpr int BoxWidth = 300;
constexpr int BoxHeight = 195;
constexpr int CornerDp = 4;
constexpr int TextDp = 18;
constexpr unsigned BoxColor = 0xE63B3B3B;
constexpr unsigned TextColor = 0xFFFFFFFF;
}  // namespace

NetConnentView::NetConnentView(Element* of) : View(of) {
    caption_ = ResMng::getResVal("http.conserver");
}

SizeExt NetConnentView::setSize(int, int, int, int) {
    rect.width = BoxWidth;
    rect.height = BoxHeight;
    return {BoxWidth, BoxHeight};
}

void NetConnentView::createSysView() {
    View::createSysView();
    if (!sysView) return;
    if (!wheel_) wheel_ = std::make_shared<UIActivityIndicatorView>(UIActivityIndicatorViewStyle::WhiteLarge);
    sysView->addSubview(wheel_);
    wheel_->setCenter({BoxWidth / 2.0, BoxHeight / 3.0});
    wheel_->startAnimating();
}

void NetConnentView::setShown(bool isShown) {
    if (sysView) sysView->setHidden(!isShown);
    if (wheel_) isShown ? wheel_->startAnimating() : wheel_->stopAnimating();
}

void NetConnentView::processHttpResponseProgressInfo(const JRef<HttpResponseProgressInfo*>& info) {
    if (!info) return;
    if (info->kind == ProgressStarted) {
        caption_ = isEmpty(info->text) ? ResMng::getResVal("http.conserver") : info->text;
        setShown(true);
    } else if (info->kind == ProgressEnded) {
        setShown(false);
    } else if (info->kind == ProgressCaption && !isEmpty(info->text)) {
        caption_ = info->text;
    }
    redrawSelf(false);
}

void NetConnentView::paint(Graphics* graphics, const RectExt& area) {
    const JRef<Font*> face = ResMng::getFont(0, style.getFontsize(TextDp, false));
    const int corner = Utils::getPixelByDp(CornerDp);
    graphics->drawRoundRect(0, area, corner, BoxColor, 0);
    graphics->drawString(
        face, caption_, {area.x + corner, area.y + area.height / 2, area.width - 2 * corner, area.height / 2},
        TextColor, AlignCenter | AlignMiddle);
}

int NetConnentView::handleEvent(EventObj& event) {
    if (event.typeId != EventDraw) return 0;
    paint(static_cast<DrawEvent&>(event).graphics, GetClientRect());
    return 1;
}
