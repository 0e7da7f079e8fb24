#include "html/view/containers/paged/PageControlView.h"

#include <algorithm>

#include "html/HtmlPage.h"
#include "html/MarkupNotes.h"
#include "html/js/net/AjaxManager.h"
#include "html/js/net/JSAjaxValue.h"
#include "html/view/containers/ContainerSupport.h"
#include "html/view/containers/ContentSwitch.h"
#include "html/view/containers/paged/PageControlScrollView.h"
#include "html/view/core/TopLevelContainerView.h"
#include "html/view/core/native/SysblockView.h"
#include "markup/AttributeSet.h"
#include "markup/HtmlConst.h"
#include "os/base/Logger.h"
#include "os/net/UrlUtil.h"
#include "os/utils/Files.h"
#include "platform/views/CALayer.h"

namespace {
/// What stands in the body of a whole page; any other text as it is.
std::string bodyOf(const std::string& file) {
    const size_t start = file.find("<body"), end = file.find("</body>");
    if (start == std::string::npos || end == std::string::npos) return file;
    const size_t inside = file.find('>', start) + 1;
    return inside <= end ? file.substr(inside, end - inside) : file;
}
}  // namespace

PageControlView::PageControlView(Element* of)
    : DivView(of), url_(getAttribute(AttrUrl)), isShown_(getAttribute(AttrShow)->equals("true")) {}

TopLevelContainerView* PageControlView::container() const {
    auto* above = dynamic_cast<TopLevelContainerView*>(getIsCurrentViewInBodyOrLeftOrRightContainer().get());
    const auto isThis = [this](const JRef<View*>& page) { return page.get() == this; };
    return above && std::ranges::any_of(above->pages, isThis) ? above : nullptr;
}

// Layout.

SizeExt PageControlView::setSize(int availableWidth, int availableHeight, int, int) {
    const TopLevelContainerView* above = container();
    const int height = above ? above->lastHeight : availableHeight;
    return DivView::setSize(availableWidth, height, availableWidth, height);
}

std::shared_ptr<UIView> PageControlView::parentSysView() {
    const TopLevelContainerView* above = container();
    return above ? above->pagingView : DivView::parentSysView();
}

void PageControlView::createSysView() {
    findDragRefreshView();
    if (sysView && isMoving()) {
        for (const JRef<View*>& child : children) child->createSysView();
        updateContentSize();
        return;
    }
    DivView::createSysView();
    if (auto* block = dynamic_cast<SysblockView*>(sysView.get())) block->setResponseScroll(true);
    resetSubViewsIfNeed();
}

bool PageControlView::isMoving() const {
    if (isSwitching_) return true;
    const TopLevelContainerView* above = container();
    if (!above || above->shownPageView() != this) return false;
    return std::ranges::any_of(above->pages, [](const JRef<View*>& view) {
        const auto* page = dynamic_cast<const PageControlView*>(view.get());
        return page && page->isSwitching_;
    });
}

void PageControlView::moveToNewPosition(RectExt to) {
    // Meanwhile its native view is where the animation has put it.
    DivView::moveToNewPosition(sysView && isMoving() ? RectExt(sysView->frame()) : to);
    ensureShowDragView();
}

// Coming and going.

void PageControlView::setIsShow(bool isShown, bool hidesView) {
    isShown_ = isShown;
    if (sysView && hidesView) sysView->setHidden(!isShown);
    attributes->setAttribute(AttrShow, newString(isShown ? "true" : "false"));
}

void PageControlView::show() {
    const JRef<View*> kept = this;
    const JRef<TopLevelContainerView*> above = container();
    if (!above) return;
    // The handlers of a page that ends its way now may change the list.
    for (const JRef<View*>& view : std::vector(above->pages)) {
        auto* page = dynamic_cast<PageControlView*>(view.get());
        if (page && page->isSwitching_) page->endSwitch(false);
    }
    if (View* leaving = above->shownPageView(); leaving && leaving != this) HtmlPage::endEditIn(*leaving);
    if (container() != above.get()) return;

    const int shownIndex = above->getPageViewShowIndex();
    SwitchPageAnimationOptions animation = AnimationSlideLeft;
    if (index_ < shownIndex) animation = above->getPageBackAnimation();
    if (index_ > shownIndex) animation = above->getPageAnimation();
    auto* shown = dynamic_cast<PageControlView*>(above->shownPageView());
    if (animation == AnimationNone || !sysView || !above->pagingView || !shown) return endSwitch(true);

    shown->setIsShow(false, false);
    setIsShow(true, false);
    isSwitching_ = true;
    const ContentSwitch change{above->pagingView, shown == this ? nullptr : shown->sysView, sysView,
                               CGRect(shown->rect.x, rect.y, rect.width, rect.height)};
    change.run(animation, [self = WeakRef<PageControlView>(this), number = ++switches_] {
        if (self && self->isSwitching_ && self->switches_ == number) self->endSwitch(true);
    });
}

void PageControlView::endSwitch(bool tellsBars) {
    isSwitching_ = false;
    const JRef<View*> kept = this;
    const JRef<TopLevelContainerView*> above = container();
    if (!above) return;
    const bool areSideBySide = above->getPageDrag();
    for (const JRef<View*>& page : above->pages) {
        if (!page->sysView) continue;
        page->sysView->layer()->removeAllAnimations();
        page->sysView->setFrame(page->rect.GetCGRect());
        page->sysView->setHidden(!areSideBySide && page.get() != this);
    }
    isPassing_ = !tellsBars;
    above->showPageAt(index_);
    isPassing_ = false;
}

void PageControlView::tellBars() {
    if (!getPage()) return;
    for (const _HTMLID tag : {TagTabbar, TagMenubar}) {
        for (View* bar : getPage()->viewsByTag.views(HtmlConst::tagName(tag))) bar->synPageIndex(this);
    }
}

bool PageControlView::startsLater() const {
    const TopLevelContainerView* above = container();
    return above && !(above->shownPageView() == this && isShown_ && above->isAwake());
}

void PageControlView::onStart() {
    if (!sysView || !isShown_) return;
    const JRef<View*> kept = this;
    if (!isPassing_) tellBars();
    if (startsLater()) return;
    isStarted = true;
    const bool comesBack = std::exchange(wasCovered_, false);
    if (isLoading()) return;  // the handler runs when the answer has come
    const bool isRefreshed =
        !std::exchange(keepsContent, false) && attributes->getAttribute_Bool(AttrIsrefresh, false);
    if (!isLoaded_ || isRefreshed) {
        if (isOnServer()) return request(comesBack);
        loadFile();
        isLoaded_ = true;
    }
    doJSOnStart();
}

void PageControlView::doJSOnStart() {
    runs_ = true;
    runHandlerOf(*this, getAttribute(AttrOnstart));
}

void PageControlView::onStop() {
    wasCovered_ = isShown_;  // else another one takes its place
    if (std::exchange(runs_, false) && sysView) runHandlerOf(*this, getAttribute(AttrOnstop));
}

bool PageControlView::isContainViewsWhitchCanNotBeenDrag() {
    return std::ranges::any_of(children, [](const JRef<View*>& child) {
        return child->getTagType() == TagGmap || child->getTagType() == TagBrowser;
    });
}

// Content.

JRef<String*> PageControlView::address() const {
    HtmlPage* page = getPage();
    return page ? page->getUrlPath(url_) : url_;
}

bool PageControlView::isOnServer() const {
    JRef<String*> unused;
    return !isEmpty(url_) && UrlUtil::parseUrl(address(), unused) == LinkNetwork;
}

void PageControlView::refresh() {
    isOnServer() ? request(false) : loadFile();
}

void PageControlView::loadFile() {
    const std::string file = readableFileOf(*this, url_);
    const JRef<ByteStream*> bytes = file.empty() ? nullptr : Utils::readfile(newString(file));
    if (!bytes) return;
    isLoaded_ = true;  // a script may fill its fields before it is first shown
    take(bytes->toString()->str());
    allowPaging();
}

void PageControlView::take(const std::string& text) {
    const std::string body = bodyOf(text);
    if (body.size() < text.size() && text.find("<script") < text.find("<body"))
        MarkupNotes::add(*element, "only the <body> of " + url_->str() + " is taken, not its scripts");
    setInnerHtml(newString(body));
}

void PageControlView::request(bool comesBack) {
    if (!getPage()) return;
    deleteNetRequest();
    const JRef<JSAjaxValue*> ajax = new JSAjaxValue;
    ajax->info->page = getPage();
    ajax->info->view = this;
    ajax->info->url = address();
    ajax->info->method = newString("get");
    ajax->info->isShowProgress = true;
    AjaxManager::getInstance()->processAjaxReq(ajax.get());
    if (comesBack) ajax->info->start = JScript::Start::Again;
    allowPaging();
}

void PageControlView::processAjaxResponse(int status, const JRef<String*>& text) {
    const JRef<View*> kept = this;
    sessionId = -1;
    if (!getPage()) return;
    if (status == 200) {
        isLoaded_ = true;
        take(cText(text));
    } else {
        KEST_LOG(LogDebug, "pageview response fail, status %d, %d bytes", status, text ? text->length() : 0);
    }
    allowPaging();
    if (!startsLater()) doJSOnStart();
}

void PageControlView::processAjaxInterrupt() {
    deleteNetRequest();
    allowPaging();
}

void PageControlView::allowPaging() {
    if (TopLevelContainerView* above = container()) above->allowTurning();
}
