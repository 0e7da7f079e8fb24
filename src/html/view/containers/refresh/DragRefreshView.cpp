#include "html/view/containers/refresh/DragRefreshView.h"

#include "html/view/containers/ContainerSupport.h"
#include "html/view/core/BlockView.h"
#include "html/view/core/native/SysblockView.h"
#include "markup/AttributeSet.h"
#include "os/global/ResMng.h"
#include "os/image/ImageExt.h"
#include "os/utils/Colours.h"
#include "os/utils/Text.h"
#include "platform/device/NSBundle.h"

namespace {
constexpr int DefaultTimeOut = 10000;  // milliseconds
constexpr unsigned CaptionColor = 0xFFC2C2C2;
constexpr double BackSeconds = 0.25;

/// What the markup may say of a state, and what holds when it doesn't.
struct StateRow {
    int captionAttribute;
    int iconAttribute;
    const char* captionAtTop;
    const char* captionAtBottom;
    const char* iconAtTop;
    const char* iconAtBottom;
    const char* iconType;
};
constexpr StateRow StateRows[] = {
    {AttrDragcaption, AttrDragicon, "common.dragdowncaption", "common.dragupcaption", "dragdown", "dragup",
     "png"},
    {AttrReleasecaption, AttrReleaseicon, "common.releasecaption", "common.releasecaption", "dragup",
     "dragdown", "png"},
    {AttrRefreshcaption, AttrRefreshicon, "common.loading", "common.loading", "loading", "loading", "gif"}};
}  // namespace

DragRefreshView::DragRefreshView(Element* of) : View(of) {
    View::parseBaseAttribute();
}

bool DragRefreshView::isAtTop() const {
    return !getAttribute(AttrType)->equals("bottom");
}

SizeExt DragRefreshView::setSize(int availableWidth, int, int, int) {
    if (std::exchange(stripWidth_, availableWidth) != availableWidth) areStateViewsStale_ = true;
    rect.width = rect.height = 0;
    return {0, 0};
}

// The native strip.

void DragRefreshView::createSysView() {
    const std::shared_ptr<UIView> above = isDisplayed() && !isHidden() && parent ? parentSysView() : nullptr;
    if (!above) {
        setPullViewShow(false);
        releaseSysView();
        return;
    }
    if (!sysView) {
        sysView = std::make_shared<UIView>();
        sysView->setUserInteractionEnabled(false);
        sysView->setHidden(true);
    }
    if (areStateViewsStale_) readyPullStateViews();
    const int y = isAtTop() ? -stripHeight_ : std::max(parent->contentHeight, parent->rect.height);
    sysView->setFrame(
        CGRect(std::max(0, (parent->rect.width - stripWidth_) / 2), y, stripWidth_, stripHeight_));
    sysView->setBackgroundColor(toUIColor(style.getBackgroundColor(0)));
    if (sysView->superview() != above.get()) above->addSubview(sysView);
    // Also content that fits can be pulled.
    if (auto* scroll = dynamic_cast<UIScrollView*>(above.get())) scroll->setAlwaysBounceVertical(true);
    showStateView();
}

DragStateView::Content DragRefreshView::contentFor(DragPullRefreshState state) {
    const StateRow& row = StateRows[state - DragPull];
    const JRef<String*> caption = getAttribute(row.captionAttribute), icon = getAttribute(row.iconAttribute);
    const JRef<ImageExt*> background = getCSSBGImage();
    const char* const ownCaption = isAtTop() ? row.captionAtTop : row.captionAtBottom;
    const char* const ownIcon = isAtTop() ? row.iconAtTop : row.iconAtBottom;
    return {.caption = (isEmpty(caption) ? ResMng::getResVal(ownCaption) : caption)->str(),
            .iconFile = isEmpty(icon)
                            ? NSBundle::mainBundle().pathForResource(ownIcon, row.iconType).value_or("")
                            : readableFileOf(*this, icon),
            .background = background ? background->getImage() : nullptr,
            .font = UIFont::systemFontOfSize(style.getFontsize(20, false)),
            .secondFont = UIFont::systemFontOfSize(style.getSndFontSize(16, false)),
            .color = toUIColor(style.getFontcolor(CaptionColor)),
            .secondColor = toUIColor(style.getSndFontColor(CaptionColor)),
            .hasSecondLine = !getAttribute(AttrShowtype)->equals("oneline"),
            .showsElapsed = getAttribute(AttrTimetype)->equals("interval")};
}

void DragRefreshView::readyPullStateViews() {
    areStateViewsStale_ = false;
    stripHeight_ = 0;
    for (const DragPullRefreshState state : {DragPull, DragRelease, DragRefreshing}) {
        const auto view = std::make_shared<DragStateView>(contentFor(state), stripWidth_, lastUpdate_);
        stripHeight_ = std::max(stripHeight_, int(view->frame().size.height));
        stateViews_[state - DragPull] = view;
    }
    for (const std::shared_ptr<DragStateView>& view : stateViews_) {
        view->setFrame(view->frame().offset(0, int(stripHeight_ - view->frame().size.height) / 2));
    }
    sysView->removeAllSubviews();
}

void DragRefreshView::showStateView() {
    if (!sysView) return;
    // Only the one that is seen lies in the strip, so that a moving icon rests meanwhile.
    const std::shared_ptr<DragStateView>& view = stateViews_[std::max(state_, DragPull) - DragPull];
    view->setSecondCaptionByDate(lastUpdate_);
    if (view->superview() == sysView.get()) return;
    sysView->removeAllSubviews();
    sysView->addSubview(view);
}

// States.

void DragRefreshView::setPullViewState(DragPullRefreshState state) {
    const DragPullRefreshState before = std::exchange(state_, state);
    if (state != DragRefreshing) RunLoop::main().cancel(std::exchange(timeOutCall_, 0));
    if (state == DragRefreshing && before != DragRefreshing) {
        timeOutCall_ = RunLoop::main().callAfter(timeOutSeconds(), this, [this] { onTimeOut(); });
    }
    showStateView();
}

double DragRefreshView::timeOutSeconds() const {
    const int given = Utils::parseToInt(getAttribute(AttrTimeout), DefaultTimeOut);
    return (given < 0 ? DefaultTimeOut : given) / 1000.0;
}

void DragRefreshView::onscroll() {
    const JRef<View*> kept = this;
    openLink(getAttribute(AttrOnscroll), getAttribute(AttrTarget));
}

void DragRefreshView::setPullViewShow(bool isShown) {
    if (isShown || state_ == DragHidden) return;
    lastUpdate_ = Moment();
    setPullViewState(DragHidden);
    if (sysView) sysView->setHidden(true);
    if (parent)
        UIView::animateWithDuration(BackSeconds, [this] { parent->onDragViewLoadingFinished(isAtTop()); });
}

void DragRefreshView::onTimeOut() {
    const JRef<View*> kept = this;
    setPullViewShow(false);
    runHandlerOf(*this, getAttribute(AttrOntimeout));
}
