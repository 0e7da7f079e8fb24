#include "Classes/pad/PadManagerVC.h"

#include "Classes/bridge/Bridge.h"
#include "Classes/common/FormScreen.h"
#include "Classes/common/Look.h"
#include "os/global/Global.h"
#include "platform/controls/UITextField.h"
#include "platform/device/UIScreen.h"
#include "platform/dialogs/Toast.h"
#include "platform/screens/UINavigationController.h"
#include "view/progress/ProgressManager.h"
#include "view/screens/Screens.h"

namespace {

constexpr CGFloat menuWidth = 97;
constexpr CGFloat middleWidth = 320;
constexpr CGFloat detailWidth = 560;
constexpr CGFloat screenWidth = 1024;

std::weak_ptr<PadManagerVC> instance;

CGFloat top() {
    return UIScreen::mainScreen().coveredByStatusBar();
}

/// Does nothing for a screen that isn't there or doesn't listen.
template <class Call>
void tell(const std::shared_ptr<UIViewController>& screen, Call call) {
    if (auto* managed = dynamic_cast<PadManagedScreen*>(screen.get())) call(*managed);
}

void putInto(const std::shared_ptr<UIView>& panel, const std::shared_ptr<UIViewController>& screen) {
    panel->removeAllSubviews();
    screen->view()->setFrame(CGRect{{}, screen->view()->frame().size});
    panel->addSubview(screen->view());
}

}  // namespace

std::shared_ptr<PadManagerVC> PadManagerVC::getInstance() {
    auto container = instance.lock();
    if (!container) instance = container = std::make_shared<PadManagerVC>();
    return container;
}

void PadManagerVC::viewDidLoad() {
    view()->setBackgroundColor(Look::color(Palette::Background));
    middleScreens_ = {Screens::make(ScreenId::AppManager)};
    if (isDemoCenter_) {
        middleScreens_.push_back(Screens::make(ScreenId::DemoAppManager));
    } else {
        for (const ScreenId id : {ScreenId::Downloads, ScreenId::PushList, ScreenId::Settings,
                                  ScreenId::Registration, ScreenId::About})
            middleScreens_.push_back(Screens::make(id));
    }
    entry_ = place(ScreenId::PadEntry, menuWidth);
    const CGFloat height =
        entry_ ? entry_->view()->frame().size.height : view()->bounds().size.height - top();
    middlePanel_ = addPanel({-middleWidth, top(), middleWidth, height});
    menu_ = place(isDemoCenter_ ? ScreenId::PadDemoMenu : ScreenId::PadMenu, 0);
    detailPanel_ = addPanel({screenWidth, top(), detailWidth, 748});
}

void PadManagerVC::viewWillAppear(bool animated) {
    PadBaseVC::viewWillAppear(animated);
    if (entry_) entry_->viewWillAppear(animated);
    // An app was in front, and may have brought files or messages. The first, of apps, knows by itself.
    const auto at = static_cast<size_t>(selected_ - 1);
    if (selected_ >= 2 && at < middleScreens_.size() && middleScreens_[at])
        middleScreens_[at]->viewWillAppear(animated);
}

PadManagerVC::Screen PadManagerVC::place(ScreenId id, CGFloat x) {
    Screen screen = Screens::make(id);
    if (!screen) return nullptr;
    screen->view()->setFrame(CGRect{{x, top()}, screen->view()->frame().size});
    view()->addSubview(screen->view());
    return screen;
}

std::shared_ptr<UIView> PadManagerVC::addPanel(const CGRect& frame) {
    const auto panel = std::make_shared<UIView>(frame);
    panel->setHidden(true);
    panel->setClipsToBounds(true);
    view()->addSubview(panel);
    return panel;
}

void PadManagerVC::slide(const std::shared_ptr<UIView>& panel, CGFloat x, std::function<void()> then) {
    const auto move = [panel, x] { panel->setFrame({{x, panel->frame().origin.y}, panel->frame().size}); };
    UIView::animateWithDuration(0.4, move, [panel, x, then = std::move(then)](bool) {
        if (then && panel->frame().origin.x == x) then();
    });
    ProgressManager::getInstance()->followScreen();
}

void PadManagerVC::selectIndex(int index, bool isForMessage) {
    if (index == selected_) return;
    selected_ = index;
    isForMessage_ = isForMessage;
    if (index == 7 || (isDemoCenter_ && index == 2)) return backHome();
    const auto at = static_cast<size_t>(index - 1);
    if (index < 1 || at >= middleScreens_.size() || !middleScreens_[at]) return;
    tell(menu_, [index](PadManagedScreen& menu) { menu.markIndex(index); });
    showMiddleView(middleScreens_[at]);
}

void PadManagerVC::showMiddleView(const Screen& screen) {
    view()->endEditing(true);
    if (auto* hosted = dynamic_cast<ClientViewController*>(screen.get())) {
        hosted->setHost({.close = [this] { closePanels(); },
                         .push = [this](const Screen& detail) { showDetailView(detail); }});
        hosted->view()->setFrame(middlePanel_->bounds());
        hosted->bridge().processDownloadingInfoRequest();  // whatever list of files was chosen the last time
        hosted->viewWillAppear(false);
    }
    hideDetailView();
    tell(entry_, [](PadManagedScreen& entry) { entry.isHideZheZhaoView(false); });
    putInto(middlePanel_, screen);
    middlePanel_->setHidden(false);
    slide(middlePanel_, menuWidth);
}

void PadManagerVC::zheZhaoClicked() {
    if (isViewLoaded() && detailPanel_->isHidden()) closePanels();
}

void PadManagerVC::closePanels() {
    const auto field = Global::getGlobal()->getUITextFieldView();
    if (field && field->isFirstResponder()) {
        field->resignFirstResponder();
        return;
    }
    if (!isForMessage_) FormScreen::abandon(middleScreens_);
    hideDetailView();
    slide(middlePanel_, menuWidth - middleWidth,
          [self = std::static_pointer_cast<PadManagerVC>(shared_from_this())] {
              self->selected_ = -1;
              self->middlePanel_->setHidden(true);
              tell(self->entry_, [](PadManagedScreen& entry) { entry.isHideZheZhaoView(true); });
              tell(self->menu_, [](PadManagedScreen& menu) { menu.backToAppManager(); });
          });
}

void PadManagerVC::showDetailView(const Screen& screen) {
    view();
    detail_ = screen;
    if (auto* hosted = dynamic_cast<ClientViewController*>(screen.get())) {
        hosted->setHost({.close = [this] { hideDetailView(); }});
        hosted->view()->setFrame(detailPanel_->bounds());
    }
    putInto(detailPanel_, screen);
    detailPanel_->setHidden(false);
    slide(detailPanel_, screenWidth - detailWidth);
}

void PadManagerVC::hideDetailView() {
    if (!isViewLoaded() || detailPanel_->isHidden()) return;
    slide(detailPanel_, screenWidth, [self = std::static_pointer_cast<PadManagerVC>(shared_from_this())] {
        self->detail_.reset();
        self->detailPanel_->setHidden(true);
    });
}

std::shared_ptr<UIViewController> PadManagerVC::getPushView() const {
    const auto found = std::ranges::find_if(middleScreens_, [](const Screen& screen) {
        return Screens::isScreen(screen.get(), ScreenId::PushList);
    });
    return found == middleScreens_.end() ? nullptr : *found;
}

CGRect PadManagerVC::panelInUse() const {
    for (const auto& panel : {detailPanel_, middlePanel_}) {
        if (!panel || panel->isHidden()) continue;
        const CGRect frame = panel->frame();  // where it slides to: a panel that leaves takes no box along
        if (frame.origin.x >= menuWidth && frame.origin.x < screenWidth) return frame;
    }
    return {};
}

void PadManagerVC::showToastWithTitle(const std::string& text) {
    Toast::showInView(text, view());
}

void PadManagerVC::backHome() {
    selected_ = -1;
    const auto self = shared_from_this();
    instance.reset();
    if (navigationController()) navigationController()->popViewControllerAnimated(true);
}
