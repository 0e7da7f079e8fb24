#include "html/view/notices/ProgressBarView.h"

#include "event/AppEvents.h"
#include "event/EventManager.h"
#include "os/graphics/Graphics.h"
#include "os/image/ImageExt.h"
#include "os/utils/Sizes.h"
#include "platform/controls/UIActivityIndicatorView.h"
#include "view/window/WinManagerModule.h"

namespace {
RectExt inPixels(int x, int y, int width, int height) {
    using Utils::getPixelByDp;
    return {getPixelByDp(x), getPixelByDp(y), getPixelByDp(width), getPixelByDp(height)};
}
}  // namespace

ProgressBarView::ProgressBarView(Element* of) : View(of), panelImage_(getJImageFromBundle("dialog_bg.png")) {}

ProgressBarView::~ProgressBarView() = default;

int ProgressBarView::getPreferredSpan(int axis) {
    if (axis == 0) return Utils::getPixelByDp(300);
    return axis == 1 ? Utils::getPixelByDp(195) : 0;
}

SizeExt ProgressBarView::setSize(int, int, int, int) {
    rect.width = getPreferredSpan(0);
    rect.height = getPreferredSpan(1);
    return {rect.width, rect.height};
}

void ProgressBarView::createSysView() {
    View::createSysView();
    if (!sysView || !isLoading_) return;
    if (!indicator_)
        indicator_ = std::make_shared<UIActivityIndicatorView>(UIActivityIndicatorViewStyle::WhiteLarge);
    indicator_->setFrame(inPixels(131, 80, 37, 37).GetCGRect());
    sysView->addSubview(indicator_);
    indicator_->startAnimating();
}

void ProgressBarView::paint(Graphics* graphics, const RectExt&) {
    if (isLoading_) graphics->drawImage(panelImage_, inPixels(46, 50, 208, 100));
}

void ProgressBarView::setFocus(bool hasFocus) {
    if (!hasFocus) progressHidden();
}

void ProgressBarView::progressHidden() {
    if (const auto indicator = std::exchange(indicator_, nullptr)) {
        indicator->stopAnimating();
        indicator->removeFromSuperview();
    }
    isLoading_ = false;
    redrawSelf();
    auto* close = new ClosePageEvent();
    close->appId = getAppId();
    close->sysPageIndex = SysPageProgress;
    EventManager::postEvent(ModuleWindows, close);
}
