#include "html/view/notices/TransmissionView.h"

#include <cstdio>

#include "event/EventManager.h"
#include "event/PopupPageEvent.h"
#include "event/ViewEvents.h"
#include "markup/AttributeSet.h"
#include "markup/HtmlIds.h"
#include "markup/MarkupWriter.h"
#include "os/global/Global.h"
#include "os/global/ResMng.h"
#include "os/graphics/Font.h"
#include "os/graphics/Graphics.h"
#include "os/image/ImageExt.h"
#include "os/utils/Sizes.h"
#include "platform/controls/UIProgressView.h"

namespace {

constexpr int Finished = 2;
constexpr unsigned TextColour = 0xFF9C9C9C;

// In dp.
constexpr int Side = 16;
constexpr int IconSide = 24;
constexpr int SizeWidth = 50;
constexpr int RowHeight = 50;
constexpr int RunningRowHeight = 80;
constexpr int BarHeight = 10;  // pixels

constexpr char MenuStyle[] =
    "location:bottom;width:100%;height:195dp;opacity:0.5;openanimation:slideup;closeanimation:slidedown";

int px(int dp) {
    return Utils::getPixelByDp(dp);
}

}  // namespace

TransmissionView::TransmissionView(Element* of) : View(of) {
    parseBaseAttribute();
    state_ = getAttribute(AttrState)->parseToInt(Finished);
    value = filename;
    attributes->setAttribute(AttrValue, value);  // from where a turn of the device reads it again
    currentBytes_ = getAttribute(AttrCb)->parseToLong(0);
    totalBytes_ = getAttribute(AttrTb)->parseToLong(0);
    nameFont_ = ResMng::getFont(FontBold, 14);
    sizeFont_ = ResMng::getFont(FontBold, 10);
}

bool TransmissionView::isFinished() const {
    return state_ == Finished;
}

float TransmissionView::progress() const {
    return totalBytes_ > 0 ? float(currentBytes_) / float(totalBytes_) : 0;
}

JRef<String*> TransmissionView::getScheduleData(long bytes) {
    char text[32];
    if (bytes > 1048576)
        std::snprintf(text, sizeof text, "%2.1fMB", double(bytes) / 1048576);
    else if (bytes > 1024)
        std::snprintf(text, sizeof text, "%2.1fKB", double(bytes) / 1024);
    else
        std::snprintf(text, sizeof text, "%ldB", bytes);
    return newString(text);
}

SizeExt TransmissionView::setSize(int, int, int, int) {
    rect.width = static_cast<int>(Global::getGlobal()->getCurrentScreenSize().width);
    rect.height = px(isFinished() ? RowHeight : RunningRowHeight);
    return {rect.width, rect.height};
}

void TransmissionView::createSysView() {
    View::createSysView();
    if (!sysView || isFinished()) return;
    if (!bar_) bar_ = std::make_shared<UIProgressView>();
    bar_->setFrame(
        CGRect(px(Side), rect.height - px(Side) / 2 - BarHeight, rect.width - 2 * px(Side), BarHeight));
    bar_->setProgress(progress());
    sysView->addSubview(bar_);
}

void TransmissionView::setProgress(long currentBytes, long totalBytes) {
    currentBytes_ = currentBytes;
    totalBytes_ = totalBytes;
    if (bar_) bar_->setProgress(progress());
}

void TransmissionView::paint(Graphics* graphics, const RectExt& area) {
    if (!icon_) icon_ = getJImage(getAttribute(AttrIcon)->c_str(), false);
    if (isPressed())
        graphics->drawImage(getJImageFromBundle("selected_l.png"), area);
    else
        graphics->drawImage(getJImageFromBundle("bg_transmissionview.png"), area);
    const int icon = px(IconSide), side = px(Side), top = isFinished() ? (area.height - icon) / 2 : side;
    const int textLeft = area.x + 2 * side + icon, sizeLeft = area.x + area.width - side - px(SizeWidth);
    const int nameRight = isFinished() ? sizeLeft - side : area.x + area.width - side;
    graphics->drawImage(icon_, {area.x + side, area.y + top, icon, icon});
    graphics->drawSingleLineString(nameFont_, value, {textLeft, area.y + top, nameRight - textLeft, icon},
                                   TextColour, AlignLeft, AlignMiddle);
    if (isFinished())
        graphics->drawSingleLineString(sizeFont_, getScheduleData(totalBytes_),
                                       {sizeLeft, area.y + top, px(SizeWidth), icon}, TextColour, AlignLeft,
                                       AlignMiddle);
}

void TransmissionView::onTap(int) {
    if (isFinished()) createDLedMenu();
}

void TransmissionView::createDLedMenu() {
    const int task = getName()->parseToInt(-1);
    if (task < 0) return;  // its buttons would act on another download
    const std::string id = std::to_string(task);
    MarkupWriter page;
    page.open("html").open("head").open("title").attribute("show", "false").close();
    page.open("link").attribute("href", "bundle:client.css").close().close();
    page.open("body").attribute("style", "background-color:#e3e8ee;margin:0;padding:0");
    const auto choice = [&page](const char* textKey, const std::string& command, const char* style) {
        page.open("div").attribute("class", "choice").attribute("style", style);
        page.attribute("href", "script:" + command).text(ResMng::getResVal(textKey)).close();
    };
    choice("common.openfile", "dlmng.openfile?id=" + id, "margin:0 0 1dp 0");
    choice("pages.saveas", "dlmng.save?id=" + id, "margin:0 0 1dp 0");
    choice("common.delete", "dlmng.removefileandtask?id=" + id + "&tabName=downloaded",
           "margin:0 0 1dp 0;color:#d9433b");
    choice("common.cancel", "close", "color:#6b7785");
    auto* menu = new PopupPageEvent();
    menu->content = page.finish();
    menu->appId = getAppId();
    menu->showOverCurrent = 1;
    menu->scriptsInPageBelow = true;
    menu->style = newString(MenuStyle);
    EventManager::getInstance()->getModule(ModuleLogic)->aSend(ModuleWindows, menu);
}
