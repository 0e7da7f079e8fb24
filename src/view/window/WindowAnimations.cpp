// How pages come in and go. The stack of pages has its new state before an animation starts; what depends on
// its end (closing the page below, starting the new one) happens in its completion.
#include "html/PageGuests.h"
#include "html/view/core/native/SysblockView.h"
#include "os/base/Logger.h"
#include "os/global/Global.h"
#include "os/utils/Animations.h"
#include "os/xml/MarkupFault.h"
#include "platform/animation/CAAnimation.h"
#include "platform/controls/UIImageView.h"
#include "platform/views/CALayer.h"
#include "view/screens/BaseViewController.h"
#include "view/screens/KestNavigationControllerViewController.h"
#include "view/window/AnimationDelegate.h"
#include "view/window/PagePicture.h"
#include "view/window/WinManagerModule.h"

namespace {

/// Transitions that the native views play themselves have the same numbers there.
unsigned nativeTransition(SwitchPageAnimationOptions animation) {
    return animation <= AnimationFlipFromBottom ? animation : 0;
}

double duration(unsigned transition) {
    return transition == AnimationCurlUp || transition == AnimationCurlDown ? 0.8 : 0.4;
}

/// Where a page stands before it comes in.
CGRect startFrame(SwitchPageAnimationOptions animation, const CGRect& home) {
    const CGFloat x = home.origin.x, y = home.origin.y, width = home.size.width, height = home.size.height;
    switch (animation) {
        case AnimationSlideRight:
            return home.offset(-width, 0);
        case AnimationSlideLeft:
            return home.offset(width, 0);
        case AnimationSlideUp:
            return home.offset(0, height);
        case AnimationSlideDown:
            return home.offset(0, -height);
        case AnimationDiagonalExpandFromLeftTop:
            return {x, y, 2, 2};
        case AnimationDiagonalExpandFromLeftBottom:
            return {x, y + height, 2, 2};
        case AnimationDiagonalExpandFromRightTop:
            return {x + width, y, 2, 2};
        case AnimationDiagonalExpandFromRightBottom:
            return {x + width, y + height, 2, 2};
        default:
            return home;
    }
}

/// Where the picture of a closed page goes.
CGRect endFrame(SwitchPageAnimationOptions animation, const CGRect& from, CGSize screen) {
    const CGFloat x = from.origin.x, y = from.origin.y, width = from.size.width, height = from.size.height;
    switch (animation) {
        case AnimationSlideRight:
            return {screen.width, y, width, height};
        case AnimationSlideLeft:
            return {-screen.width, y, width, height};
        case AnimationSlideUp:
            return {x, -screen.height, width, height};
        case AnimationSlideDown:
            return {x, screen.height, width, height};
        case AnimationZoom:
            return {x + width / 2 - 1, y + height / 2 - 1, 0, 0};
        case AnimationDiagonalShrinkToLeftTop:
            return {x, y, 0, 0};
        case AnimationDiagonalShrinkToLeftBottom:
            return {x, y + height, 0, 0};
        case AnimationDiagonalShrinkToRightTop:
            return {x + width, y, 0, 0};
        case AnimationDiagonalShrinkToRightBottom:
            return {x + width, y + height, 0, 0};
        default:
            return from;
    }
}

std::shared_ptr<CAKeyframeAnimation> zoom(bool isPopup) {
    const auto scale = [](double factor) { return CGAffineTransform::scale(factor, factor); };
    auto animation = std::make_shared<CAKeyframeAnimation>("transform");
    animation->setDuration(0.6);
    animation->setTimingFunction(CAMediaTimingFunction::EaseInEaseOut);
    if (isPopup) {
        animation->setValues({scale(0.1), scale(1.2), scale(0.9), scale(1)});
    } else {
        animation->setValues({scale(0.1), scale(1.2), scale(1)});
    }
    return animation;
}

bool floats(const HtmlPage& page) {
    return page.isPopup && page.grayBackground;
}

}  // namespace

void Window::showPageWithAnimal(const JRef<HtmlPage*>& page, bool closePrevious,
                                const std::shared_ptr<BaseViewController>& controller,
                                const WeakRef<HtmlPage>& asker) {
    if (isInFront()) {
        Global::getGlobal()->hideKeyBoard();
        WinManagerModule::instance()->closeToastPage();  // what comes from now on is said about the new page
    }
    // The script of an edit that has ended may have closed it, which would leave a dead screen.
    if (getPageIndex(page.get()) < 0) return startSeen();
    const JRef<HtmlPage*> below = pageAt(getPageIndex(page.get()) - 1);
    const bool isOnPopup = floats(*page) && below && floats(*below);
    // One that takes the place of another, as the next level of a menu does, floats over what that did.
    if (isOnPopup && closePrevious && below->getHostWindow())
        PagePicture::pass(*below->getHostWindow()->view(), *controller->view());
    else if (floats(*page))
        PagePicture::put(*controller->view(), *navController_->view());

    if (closePrevious && !page->findState<Replaced>()) page->state<Replaced>() = {below.get(), asker};

    // The first page of an app is simply there.
    const SwitchPageAnimationOptions animation =
        pages->length() > 1 ? page->getEnterPageAnimationOption() : 0;
    // One dimming layer is enough for two pop-ups.
    if (animation && isOnPopup && !closePrevious) page->setPopPageBackGroundAlpha(0);
    if (floats(*page)) controller->readyGrayBG(page->getPopPageBackGroundAlpha(), nullptr);

    if (!animation)
        showAtOnce(page, closePrevious, controller);
    else if (animation == AnimationFade || animation == AnimationZoom)
        fadeIn(*page, animation, controller);
    else
        slideIn(page, animation, controller);
}

void Window::showAtOnce(const JRef<HtmlPage*>& page, bool closePrevious,
                        const std::shared_ptr<BaseViewController>& controller) {
    if (closePrevious) {
        // What lies over the old page ends with it, and isn't left to the root below.
        if (navController_->presentedViewController()) navController_->dismissViewControllerAnimated(false);
        takePlace(*page);
    }
    if (getPageIndex(page.get()) < 0) return startSeen();  // by a script of the one that it replaces
    controller->view()->addSubview(page->getSysView());
    navController_->pushViewController(controller, false);
    page->getSysView()->setNeedsDisplay();
    startPage(page);
}

void Window::fadeIn(HtmlPage& page, SwitchPageAnimationOptions animation,
                    const std::shared_ptr<BaseViewController>& controller) {
    const auto end = std::make_shared<AnimationDelegate>();
    end->win = this;
    end->willShowPage = &page;
    if (animation == AnimationFade) {
        const auto fade = std::make_shared<CATransition>();
        fade->setDuration(0.5);
        fade->setDelegate(end);
        navController_->view()->layer()->addAnimation(fade, "openpageanimation");
    } else {
        const auto grow = zoom(page.isPopup);
        // A list of the client's own: scripts may change other pages under the finger as they start.
        grow->setRestsWhenUsed(page.openerView.get() != nullptr);
        grow->setDelegate(end);
        page.getSysView()->layer()->addAnimation(grow);
    }
    if (!floats(page)) end->oldpage = PagePicture::put(*controller->view(), *navController_->view());
    controller->view()->addSubview(page.getSysView());
    navController_->pushViewController(controller, false);
}

void Window::slideIn(const JRef<HtmlPage*>& page, SwitchPageAnimationOptions animation,
                     const std::shared_ptr<BaseViewController>& controller) {
    // Behind a page that slides in, the old one is seen until it is covered.
    if (!floats(*page)) PagePicture::put(*controller->view(), *navController_->view());
    navController_->pushViewController(controller, false);
    const auto view = page->getSysView();
    const CGRect home = view->frame();
    const unsigned transition = nativeTransition(animation);
    view->setFrame(startFrame(animation, home));
    const WeakRef<Window> window = this;
    const auto controllerView = controller->view();
    UIView::transitionWithView(
        controllerView, duration(transition), transition,
        [view, home, controllerView] {
            controllerView->addSubview(view);  // only now: a curl or flip starts from the old page
            view->setFrame(home);
        },
        [window, page, controllerView](bool) {
            const JRef<Window*> kept = window.get();
            if (!kept || kept->getPageIndex(page.get()) < 0) return;  // closed meanwhile
            kept->takePlace(*page);
            if (!floats(*page)) PagePicture::remove(*controllerView);
            kept->startPage(page);
        });
}

void Window::startPage(const JRef<HtmlPage*>& page) {
    startInTurn(page, [this, page] {
        // Dialogs and busy boxes that its scripts have shown while it loaded lie on its screen already.
        if (!page->isPopup && page->getHostWindow())
            page->getHostWindow()->view()->insertSubview(page->getSysView(), 0);
        page->onLoad();
        // A panel that its scripts have opened while it came in lies over a picture of the page before.
        const JRef<HtmlPage*> top = pageAt(getActivePageIndex());
        if (top && top != page && top->getHostWindow()) top->getHostWindow()->renewPicture();
        startSeen();
        tellEarlyNews();
        showAwaited();
    });
}

void Window::startInTurn(const JRef<HtmlPage*>& page, const std::function<void()>& start) {
    constexpr int Most = 10;                  // pages that lead on at once
    constexpr double Glance = 0.2, Rest = 1;  // seconds
    const auto begin = [this, start] {
        const JRef<Window*> kept = this;
        start();
        calm_ = RunLoop::main().callAfter(Glance, this, [this] {
            const HtmlPage* top = pageAt(getActivePageIndex());  // else the next one is on its way
            const bool stays = top && (top->centred || top->life() == HtmlPage::Life::Awake);
            if (stays || !isInFront()) hurried_ = 0;  // behind another app they hold up nobody
        });
    };
    if (!page || page->life() == HtmlPage::Life::Awake) return start();
    RunLoop::main().cancel(calm_);
    if (++hurried_ <= Most) return begin();
    if (hurried_ <= Most + 2)
        KEST_LOG(LogWarn,
                 "%s and others open or close each other as soon as they start: each rests first now",
                 Utils::nameForAuthors(page->pageUrl).c_str());
    RunLoop::main().callAfter(Rest, this, [this, page, begin] {
        if (getPageIndex(page.get()) >= 0) begin();
    });
}

void Window::stopPages(bool onlyCovered) {
    const JRef<Window*> kept = this;
    for (int i = getActivePageIndex(); i >= 0; i--) {
        const JRef<HtmlPage*> page = pageAt(i);  // none once a script has closed others
        if (page && !(onlyCovered && isSeen(*page))) page->onStop();
    }
}

bool Window::stopCoveredBy(HtmlPage& page) {
    if (const JRef<HtmlPage*> below = pageAt(getPageIndex(&page) - 1))
        WinManagerModule::joinVisit(page, *below);
    stopPages(true);
    if (getPageIndex(&page) >= 0) return true;
    startSeen();
    return false;
}

void Window::startSeen() {
    const JRef<Window*> kept = this;
    for (int i = 0; i < pages->length(); i++) {
        const JRef<HtmlPage*> page = pageAt(i);
        if (page->life() == HtmlPage::Life::Asleep && isSeen(*page)) page->onResume(true);
    }
}

bool Window::isInFront() const {
    return WinManagerModule::instance()->front() == this;
}

void Window::showInFront(HtmlPage& asker, std::function<void()> show) {
    // A page whose scripts ask while it loads would come in over it.
    const auto screens = navController_->viewControllers();
    const auto isHost = [host = asker.getHostWindow()](const auto& screen) { return screen.get() == host; };
    const bool isThere = !asker.getHostWindow() || std::ranges::any_of(screens, isHost);
    if (isInFront() && isThere) return show();
    awaited_ = std::move(show);
    PageGuests::add(&asker, this, [this] { awaited_ = nullptr; });
}

void Window::showAwaited() {
    RunLoop::main().callAfter(0, this, [this] {
        if (!isInFront()) return;
        if (const auto show = std::exchange(awaited_, nullptr)) show();
    });
}

bool Window::isSeen(HtmlPage& page) const {
    int index = getPageIndex(&page);
    if (index < 0 || !isInFront()) return false;
    while (++index < pages->length())
        if (!pageAt(index)->scriptsInPageBelow) return false;
    return true;
}

void Window::closePageWithAnimal(const Closed& closed, bool startsPageBelow) {
    if (isInFront()) Global::getGlobal()->hideKeyBoard();
    const auto wake = [window = WeakRef<Window>(this), startsPageBelow] {
        if (window && startsPageBelow)
            window->startInTurn(window->pageAt(window->getActivePageIndex()),
                                [window] { window->startSeen(); });
    };
    const auto picture = closed.picture;
    if (!picture || !closed.animation) return wake();
    const auto screen = navController_->topViewController()->view();
    const unsigned transition = nativeTransition(closed.animation);
    const CGRect end =
        endFrame(closed.animation, picture->frame(), Global::getGlobal()->getCurrentScreenSize());
    screen->addSubview(picture);
    UIView::transitionWithView(
        screen, duration(transition), transition,
        [picture, end, transition] {
            if (end.isEmpty()) {  // a frame without room would show nothing from the start
                picture->setCenter(end.origin);
                picture->setTransform(CGAffineTransform::scale(0.001, 0.001));
            } else {
                picture->setFrame(end);
            }
            if (transition) picture->setHidden(true);  // the transition shows what is below
        },
        [picture, wake](bool) {
            picture->removeFromSuperview();
            wake();
        });
}
