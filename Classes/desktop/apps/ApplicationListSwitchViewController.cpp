#include "Classes/desktop/apps/ApplicationListSwitchViewController.h"

#include "Classes/desktop/apps/ApplicationDetailViewController.h"
#include "Classes/desktop/apps/ApplicationListViewController.h"
#include "platform/device/NSBundle.h"

namespace {
constexpr double FlipTime = 1.25;
}

ApplicationListSwitchViewController::ApplicationListSwitchViewController()
    : list_(std::make_shared<ApplicationListViewController>()) {
    list_->onChosen = [this](const JRef<AppDataInfo*>& app) {
        UIView::transitionWithView(holder_, FlipTime, UIViewAnimationOptionTransitionFlipFromRight,
                                   [&] { showDetail(app); });
    };
    list_->onChanged = [this] { updateDetail(); };
}

void ApplicationListSwitchViewController::viewDidLoad() {
    hiddenNavigationBar();
    holder_ = makeBody<UIView>();
    holder_->setFrame(view()->bounds());
}

void ApplicationListSwitchViewController::viewWillAppear(bool) {
    detail_.reset();
    embed(*list_, *holder_);
    if (presentingViewController()) {  // no desktop is in sight to go back to
        list_->setLeftBarItem(NSLocalizedString("screens.back"), Icon::Back);
        list_->setHost({.close = [this] { close(); }});
    }
    list_->requestApplist();
}

/// The app may have been updated meanwhile, or removed.
void ApplicationListSwitchViewController::updateDetail() {
    if (!detail_) return;
    const JRef<AppDataInfo*> app = list_->find(detail_->app().appId);
    const bool wasInstalled = detail_->app().status != AppNotInstalled;
    if (!app || (wasInstalled && app->status == AppNotInstalled))
        switchToApplicationListView(false);
    else
        showDetail(app);
}

void ApplicationListSwitchViewController::showDetail(const JRef<AppDataInfo*>& app) {
    const auto detail = std::make_shared<ApplicationDetailViewController>(app, list_.get());
    detail->setHost({.close = [this, isOnline = app->status == AppNotInstalled] {
        switchToApplicationListView(isOnline);
    }});
    embed(*detail, *holder_);
    detail_ = detail;
}

void ApplicationListSwitchViewController::switchToApplicationListView(bool isOnline) {
    list_->showPage(isOnline);
    if (detail_)
        UIView::transitionWithView(holder_, FlipTime, UIViewAnimationOptionTransitionFlipFromLeft,
                                   [this] { viewWillAppear(true); });
}
