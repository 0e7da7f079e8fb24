#include "html/view/containers/paged/PageControlView.h"

#include <algorithm>

#include "html/HtmlPage.h"
#include "html/MarkupNotes.h"
#include "html/js/net/AjaxManager.h"
#include "html/js/net/JSAjaxValue.h"
#include "html/view/containers/ContainerSupport.h"
#include "html/view/containers/paged/PageControlScrollView.h"
#include "html/view/core/InnerMarkup.h"
#include "html/view/core/TopLevelContainerView.h"
#include "html/view/core/native/SysblockView.h"
#include "markup/AttributeSet.h"
#include "markup/Element.h"
#include "markup/HtmlConst.h"
#include "markup/HtmlDocument.h"
#include "os/base/Logger.h"
#include "os/net/UrlUtil.h"
#include "os/utils/Files.h"
#include "os/xml/XmlParser.h"

namespace {
/// What stands in the body of a whole page; any other text as it is.
std::string bodyOf(const std::string& file) {
    const size_t start = file.find("<body"), end = file.find("</body>");
    if (start == std::string::npos || end == std::string::npos) return file;
    const size_t inside = XmlParser::endOfTag(file, start);
    return inside <= end ? file.substr(inside, end - inside) : file;
}
}  // namespace

PageControlView::PageControlView(Element* of) : DivView(of), url_(getAttribute(AttrUrl)) {}

TopLevelContainerView* PageControlView::container() const {
    auto* above = dynamic_cast<TopLevelContainerView*>(getIsCurrentViewInBodyOrLeftOrRightContainer().get());
    const bool isOneOfSeveral =
        above && std::ranges::count(above->pages, this, &JRef<PageControlView*>::get) > 0;
    return isOneOfSeveral ? above : nullptr;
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
    const TopLevelContainerView* above = container();
    return above && above->isMoving(*this);
}

void PageControlView::moveToNewPosition(RectExt to) {
    // Meanwhile its native view is where the animation has put it.
    DivView::moveToNewPosition(sysView && isMoving() ? RectExt(sysView->frame()) : to);
    ensureShowDragView();
}

// Coming and going.

bool PageControlView::getIsShow() const {
    return container() ? !isTurnedAway() : getAttribute(AttrShow)->equals("true");
}

bool PageControlView::isTurnedAway() const {
    const TopLevelContainerView* above = container();
    return above && above->nextPageView() != this;
}

void PageControlView::show() {
    if (const JRef<TopLevelContainerView*> above = container()) above->showPage(*this);
}

void PageControlView::tellBars() {
    if (!getPage()) return;
    for (const _HTMLID tag : {TagTabbar, TagMenubar}) {
        for (View* bar : getPage()->viewsByTag.views(HtmlConst::tagName(tag))) bar->synPageIndex(this);
    }
}

bool PageControlView::mayRun() const {
    const TopLevelContainerView* above = container();
    return !above || above->isAtRest(*this);
}

void PageControlView::onStart() {
    if (!sysView || !mayRun()) return;
    const JRef<View*> kept = this;
    const bool comesBack = std::exchange(life_, Life::Asleep) != Life::New;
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
    life_ = Life::Awake;
    runHandlerOf(*this, getAttribute(AttrOnstart));
}

void PageControlView::onStop(bool makesRoom) {
    const bool isAwake = life_ == Life::Awake;
    if (isAwake) life_ = Life::Asleep;
    if (makesRoom) life_ = Life::New;
    if (isAwake && sysView) runHandlerOf(*this, getAttribute(AttrOnstop));
}

bool PageControlView::isContainViewsWhitchCanNotBeenDrag() const {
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

bool PageControlView::isFileOfApp(const HtmlDocument* document) const {
    return document && file_.get() == document;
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

bool PageControlView::take(const std::string& text) {
    const std::string body = bodyOf(text);
    if (body.size() < text.size() && text.find("<script") < text.find("<body"))
        MarkupNotes::add(*element, "only the <body> of " + url_->str() + " is taken, not its scripts");
    if (!InnerMarkup::replace(*this, newString(body), HtmlConst::TagIdToName(getTagType()))) return false;
    file_ = isOnServer() || element->getElementCount() == 0 ? nullptr : element->getElement(0)->getDocument();
    if (HtmlPage* page = getPage()) page->tabHasCome(*this);
    return true;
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
        // An answer that broke off, or is empty, is asked for again when the page is next shown.
        isLoaded_ = take(cText(text)) && !isEmpty(text);
    } else {
        KEST_LOG(LogDebug, "pageview response fail, status %d, %d bytes", status, text ? text->length() : 0);
    }
    allowPaging();
    if (mayRun()) doJSOnStart();
}

void PageControlView::processAjaxInterrupt() {
    deleteNetRequest();
    allowPaging();
}

void PageControlView::allowPaging() {
    if (TopLevelContainerView* above = container()) above->allowTurning();
}
