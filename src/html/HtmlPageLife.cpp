// The life of a page: which handlers run when, who gets the focus, and which screen comes to the front.
#include <algorithm>
#include <deque>
#include <utility>

#include "html/HtmlPage.h"
#include "html/PageFiles.h"
#include "html/PageGuests.h"
#include "html/PageUse.h"
#include "html/ViewRoles.h"
#include "html/js/engine/JScript.h"
#include "html/view/core/BodyView.h"
#include "html/view/form/text/TabStop.h"
#include "markup/HtmlIds.h"
#include "os/global/Global.h"
#include "os/global/ResMng.h"
#include "os/utils/Paths.h"
#include "platform/screens/UINavigationController.h"
#include "view/screens/BaseViewController.h"
#include "view/screens/KestNavigationControllerViewController.h"
#include "view/window/WinManagerModule.h"

namespace {

/// A control that can take a text and wants the focus as soon as its page is there.
StartFocusRole* wantsFocus(View& view) {
    auto* control = dynamic_cast<StartFocusRole*>(&view);
    if (!control || view.getDisabled() || view.readonly || !control->isNeedShowFocus()) return nullptr;
    return TabStop::isInReach(view) ? control : nullptr;
}

UINavigationController* rootNavigation() {
    const WinManagerModule* windows = WinManagerModule::instance();
    return windows ? dynamic_cast<UINavigationController*>(windows->getNavigationController().get())
                   : nullptr;
}

/// Where the page stood when "onloaded" ran last.
struct ToldPlace {
    RectExt rect;
};

/// Another page or one of the client's screens lies over the one that shows the page.
bool isCovered(const HtmlPage& page) {
    const UINavigationController* navigation = rootNavigation();
    return page.window && navigation &&
           (navigation->presentedViewController() ||
            navigation->topViewController().get() != page.getHostWindow());
}

}  // namespace

void HtmlPage::runHandler(const JRef<String*>& text) {
    // Nothing is heard before "onload": what that brings back would be saved empty.
    if (life_ != Life::Coming && script && !isEmpty(text)) script->callFunction(text);
}

void HtmlPage::runHandlerForWhole(const JRef<String*>& text) {
    const JRef<HtmlPage*> kept = this;
    if (!isEmpty(text)) tellChange();  // a half-typed word ends only where it may be saved or replaced
    runHandler(text);
}

void HtmlPage::onLoad() {
    if (life_ == Life::Ended) return;   // replaced from the last script of the page before it
    const JRef<HtmlPage*> kept = this;  // a handler may close the page
    if (life_ == Life::Coming) life_ = Life::Asleep;
    runHandler(onloadHandler);
    needsDisplay = true;
    if (getSysView()) getSysView()->setNeedsDisplay();
    const JRef<ArrayList*> views = getAllClildViews();
    for (int i = views->length() - 1; i >= 0; i--) {
        if (StartFocusRole* control = wantsFocus(*views->at<View*>(i))) {
            control->setShowFocus();
            return;
        }
    }
}

void HtmlPage::onLoaded() {
    // One that turns the device as it comes in, or a group's that slides in, is drawn before it starts.
    if (life_ != Life::Awake) {
        needsDisplay = true;
        return;
    }
    if (const auto* told = findState<ToldPlace>()) {
        // What opens here may stand another way up. It turns the page, and back as it goes, and would come
        // again for ever.
        needsDisplay = isCovered(*this);
        if (needsDisplay || told->rect == rect) return;
    }
    state<ToldPlace>().rect = rect;
    const JRef<HtmlPage*> kept = this;
    runHandler(onloadedHandler);
}

void HtmlPage::onStop() {
    if (life_ != Life::Awake) return;
    const JRef<HtmlPage*> kept = this;
    life_ = Life::Asleep;
    tellChange();
    stopViews();
    runHandler(onstopHandler);
}

void HtmlPage::stopViews() {
    const JRef<View*> body = getSingleView(TagBody);
    if (auto* view = dynamic_cast<BodyView*>(body.get())) view->onStop();
    if (rootView) rootView->childViewOnStop();
}

void HtmlPage::onResume() {
    if (!getSysView() || life_ == Life::Ended) return;
    const JRef<HtmlPage*> kept = this;
    showDialogViewIfNeed();
    if (std::exchange(life_, Life::Awake) != Life::Awake) {
        runHandler(onstartHandler);
        if (life_ != Life::Awake) return;  // it has closed itself
        startViews();
        if (needsDisplay) getSysView()->setNeedsDisplay();
    }
    ensureShowWindow();
    if (auto* browser = dynamic_cast<BrowserRole*>(viewsByTag.first(newString("browser"))))
        browser->initcookie();
}

void HtmlPage::startViews() {
    const JRef<View*> body = getSingleView(TagBody);
    if (auto* view = dynamic_cast<BodyView*>(body.get())) view->onResume();
    if (rootView) rootView->childViewOnStart();
}

void HtmlPage::onResume(bool wasStopped) {
    const JRef<HtmlPage*> kept = this;
    const CGSize screen = Global::getGlobal()->getCurrentScreenSize();
    const int width = static_cast<int>(screen.width), height = static_cast<int>(screen.height);
    const WinManagerModule* windows = WinManagerModule::instance();
    if (centred) {
        if (!isPopup) setNeedsLayout(false);
    } else if (isPopup) {
        resetPageSize(width, height, windows && windows->getIsUIInterfaceOrientationLands());
    } else if (rect.width != width && rect.height != height) {
        rect.width = width;
        rect.height = height;
        setNeedsLayout(false);
    }
    if (wasStopped) {
        onResume();
        return;
    }
    if (!getSysView()) return;
    BaseViewController* const host = getHostWindow();
    if (isPopup && grayBackground && host && shownDialogs->isEmpty()) host->dimAround(*this);
    ensureShowWindow();
    showDialogViewIfNeed();
}

void HtmlPage::oninactivate() {
    if (!getSysView()) return;
    runHandlerForWhole(oninactivateHandler);
}

void HtmlPage::onactivate() {
    if (!getSysView()) return;
    const JRef<HtmlPage*> kept = this;
    showDialogViewIfNeed();
    runHandlerForWhole(onactivateHandler);
    ensureShowWindow();
}

void HtmlPage::didEnterBackground() {
    if (rootView) rootView->didEnterBackground();
}

void HtmlPage::didBecomeActive() {
    if (rootView) rootView->didBecomeActive();
}

namespace {
/// The last pages that have closed, by their uniqueId.
std::deque<std::pair<std::string, Moment>> closedLast;
}  // namespace

bool isWrittenSince(const HtmlPage& page, const JRef<String*>& closedPage) {
    const auto* use = page.findState<PageUse>();
    const auto closed =
        std::ranges::find(closedLast, cText(closedPage), &std::pair<std::string, Moment>::first);
    return use && use->written && closed != closedLast.end() && use->written->ago() <= closed->second.ago();
}

void HtmlPage::onDestory() {
    const JRef<HtmlPage*> kept = this;
    onStop();
    const Life before = std::exchange(life_, Life::Ended);
    if (before == Life::Ended) return;
    constexpr size_t Kept = 100;
    closedLast.emplace_front(uniqueId->str(), Moment());
    if (closedLast.size() > Kept) closedLast.pop_back();
    if (before != Life::Coming) runHandler(ondestroyHandler);
    PageGuests::endOf(*this);
}

void HtmlPage::onAccelerate() {
    if (!getSysView()) return;
    const JRef<HtmlPage*> kept = this;
    runHandlerForWhole(onaccelerateHandler);
    runHandlerForWhole(shakeHandler);
}

void HtmlPage::onResize() {
    runHandlerForWhole(onresizeHandler);
}

void HtmlPage::onPush(const ScriptValue& message) {
    if (script && !isEmpty(pushHandler)) script->callJSFunction(pushHandler, {message});
}

void HtmlPage::vpncallback(bool succeeded) {
    if (script) script->callFunction(newString(succeeded ? "vpncallback(1)" : "vpncallback(0)"));
}

void HtmlPage::ensureShowWindow() {
    // While another app stands over this one, its screens are not ours to change.
    const std::shared_ptr<UIViewController> own = window ? window->getSysView() : nullptr;
    UINavigationController* const navigation = rootNavigation();
    if (!navigation || !getHostWindow() || (own && own.get() != navigation)) return;
    // One that is covered stays so: what lies above may hold what somebody has typed.
    if (getHostWindow()->navigationController() != navigation)
        navigation->pushViewController(getHostWindow()->shared_from_this(), false);
}

int HtmlPage::setFocus(View* view) {
    // The end of an edit may run a script that removes either of them, or closes the page.
    const JRef<HtmlPage*> kept = references() > 0 ? this : nullptr;
    const JRef<View*> next = view, focused = focusedView.get();
    if (next != focused) {
        focusedView = view;
        for (const JRef<View*>& one : {next, focused}) {
            if (!one) continue;
            one->setFocus(one == next);
            if (one->getPage()) one->redrawSelf();
        }
        return 1;
    }
    if (!view) return 0;
    if (!view->getFocus()) {
        view->setFocus(true);
        view->redrawSelf();
    }
    if (view->getTagType() != TagMenubar) {
        ArrayList bars;
        getViews(bars, TagMenubar);
        for (int i = 0; i < bars.length(); i++) bars.at<View*>(i)->setFocus(false);
    }
    return 0;
}

void HtmlPage::endEditIn(const View& leaving) {
    HtmlPage* page = leaving.getPage();
    const View* around = page ? page->focusedView.get() : nullptr;
    while (around && around != &leaving) around = around->parent;
    // Not to nobody: the page would count as untouched, and an update start its app anew without a question.
    if (around) page->setFocus(leaving.parent);
}

void HtmlPage::tellChangeBefore(const View& tapped) {
    HtmlPage* page = tapped.getPage();
    if (!page || JScript::isRunning()) return;
    page->state<PageUse>().isUsed = true;
    if (page->focusedView.get() != &tapped) page->tellChange();
}

void HtmlPage::tellChange() {
    if (auto* typedInto = dynamic_cast<StartFocusRole*>(focusedView.get())) typedInto->tellChange();
}

JRef<String*> HtmlPage::getNumByErrorLineNum(unsigned line) {
    const int joinedLine = static_cast<int>(line) + 1;
    const ScriptPart* part = nullptr;
    for (const ScriptPart& one : scriptParts_)
        if (one.firstLine <= joinedLine) part = &one;
    const bool isInPage = joinedLine > 0;  // else the error lies in the text of a handler
    if (isInPage && (!part || !part->file)) return String::nullString();
    const auto text = [](const char* key) { return ResMng::getResVal(std::string(key)); };
    const JRef<String*> file = isInPage ? part->file : Utils::fileForAuthors(*this);
    const std::string place = isInPage ? std::to_string(part->fileLine + joinedLine - part->firstLine)
                                       : text("common.jserrornotget");
    return newString(text("common.jserrorfilename") + cText(Utils::getRelativePath(file)) + "\r\n" +
                     text("common.jserrorlinenumber") + place + "\r\n" + text("common.jserrorfunctionname") +
                     cText(errorFunctionText) + "\r\n\r\n");
}
