#include "Classes/phone/EnterClientViewController.h"

#include "Classes/bridge/Bridge.h"
#include "Classes/common/Look.h"
#include "Classes/manage/apps/ApplicationViewControllerForIphone.h"
#include "Classes/phone/AppInfoCell.h"
#include "Classes/phone/MoreOptionViewController.h"
#include "Classes/phone/VerticalPageController.h"
#include "platform/controls/UIControl.h"
#include "platform/views/KeyAnswers.h"
#include "platform/views/UIGestureRecognizer.h"
#include "view/progress/ProgressManager.h"
#include "view/screens/Screens.h"

namespace {

constexpr size_t MostCards = 5;
constexpr CGFloat StaysVisible = 44;  // of the screen that has slid aside
constexpr double SlideTime = 0.3;
constexpr CGFloat SpaceAboveOnlyCard = 80;
constexpr CGFloat NextDotAt[] = {98, 366, 632, 899};  // offsets of the cards' table
constexpr unsigned Stretches = UIViewAutoresizingFlexibleWidth | UIViewAutoresizingFlexibleHeight;

}  // namespace

void EnterClientViewController::viewDidLoad() {
    InstalledAppsScreen::viewDidLoad();
    setTitle(NSLocalizedString("common.homepage"));
    setLeftBarItem(NSLocalizedString("phone.apps"), Icon::Apps);
    setRightBarItem(NSLocalizedString("phone.more"), Icon::Menu);

    const CGSize size = view()->bounds().size;
    list_->setFrame({{}, size});
    verticalView_ =
        std::make_shared<VerticalPageController>(CGRect(size.width - 11, size.height / 2 - 31, 6, 62));
    verticalView_->setAutoresizingMask(UIViewAutoresizingFlexibleLeftMargin |
                                       UIViewAutoresizingFlexibleTopMargin |
                                       UIViewAutoresizingFlexibleBottomMargin);
    list_->addSubview(verticalView_);

    applicationVC_ = std::make_shared<ApplicationViewControllerForIphone>();
    moreOptonVC_ = std::make_shared<MoreOptionViewController>();
    addPanel(*applicationVC_, 0);
    addPanel(*moreOptonVC_, StaysVisible);

    overView_ = std::make_shared<UIControl>(column().frame());
    overView_->setAutoresizingMask(Stretches);
    overView_->setBackgroundColor(Look::color(Palette::Text).colorWithAlphaComponent(0.45));
    overView_->setAlpha(0);
    overView_->setHidden(true);
    overView_->addTarget(
        this, [this](UIControl&) { restoreEnterViewLocation(); }, UIControlEventTouchDown);
    KeyAnswers::set(*overView_, nullptr, [this] { restoreEnterViewLocation(); });
    view()->addSubview(overView_);

    for (const auto direction :
         {UISwipeGestureRecognizerDirection::Right, UISwipeGestureRecognizerDirection::Left}) {
        const auto swipe =
            std::make_shared<UISwipeGestureRecognizer>(this, [this](UIGestureRecognizer& swiped) {
                handelPan(static_cast<UISwipeGestureRecognizer&>(swiped));
            });
        swipe->setDirection(direction);
        column().addGestureRecognizer(swipe);
    }
    observeMenu();
}

// ---- The panels

void EnterClientViewController::handelPan(UISwipeGestureRecognizer& swipe) {
    swipe.direction() == UISwipeGestureRecognizerDirection::Right ? leftBarButtonItemDown()
                                                                  : rightBarButtonItemDown();
}

void EnterClientViewController::addPanel(ClientViewController& panel, CGFloat x) {
    const CGSize size = view()->bounds().size;
    panel.view()->setFrame({x, 0, size.width - StaysVisible, size.height});
    panel.view()->setAutoresizingMask(Stretches);
    panel.view()->setHidden(true);
    panel.setLeftBarItem("");
    panel.setRightBarItem(NSLocalizedString("manage.done"));
    panel.setHost({.close = [this] { restoreEnterViewLocation(); }});
    view()->insertSubview(panel.view(), 0);
}

void EnterClientViewController::leftBarButtonItemDown() {
    setAnnimationWithFrame(view()->bounds().offset(view()->bounds().size.width - StaysVisible, 0),
                           *applicationVC_);
    NSNotificationCenter::defaultCenter().postNotificationName(AppManagerNotice::WillAppear);
    NSNotificationCenter::defaultCenter().postNotificationName(AppManagerNotice::Load);
}

void EnterClientViewController::rightBarButtonItemDown() {
    setAnnimationWithFrame(view()->bounds().offset(StaysVisible - view()->bounds().size.width, 0),
                           *moreOptonVC_);
}

void EnterClientViewController::setAnnimationWithFrame(const CGRect& frame, ClientViewController& panel) {
    for (const auto& one : {applicationVC_, moreOptonVC_}) one->view()->setHidden(one.get() != &panel);
    overView_->setHidden(false);
    UIView::animateWithDuration(SlideTime, [&] {
        column().setFrame(frame);
        overView_->setFrame(column().frame());
        overView_->setAlpha(1);
    });
    ProgressManager::getInstance()->followScreen();
}

CGRect EnterClientViewController::panelInUse() const {
    if (column().frame().origin.x == 0) return {};
    return (moreOptonVC_->view()->isHidden() ? applicationVC_ : moreOptonVC_)->view()->frame();
}

void EnterClientViewController::restoreEnterViewLocation() {
    const auto slideBack = [this] {
        column().setFrame(view()->bounds());
        overView_->setFrame(view()->bounds());
        overView_->setAlpha(0);
    };
    UIView::animateWithDuration(SlideTime, slideBack,
                                [self = WeakRef<EnterClientViewController>(this)](bool) {
                                    if (!self || self->column().frame().origin.x != 0)
                                        return;  // it has turned round on its way
                                    self->overView_->setHidden(true);
                                    self->applicationVC_->view()->setHidden(true);
                                    self->moreOptonVC_->view()->setHidden(true);
                                });
    ProgressManager::getInstance()->followScreen();
}

void EnterClientViewController::observeMenu() {
    for (const auto& [notice, screen] : {std::pair(MenuNotice::Messages, ScreenId::PushList),
                                         std::pair(MenuNotice::Settings, ScreenId::Settings),
                                         std::pair(MenuNotice::Registration, ScreenId::Registration),
                                         std::pair(MenuNotice::About, ScreenId::About)})
        observe(notice, [this, screen](const NSNotification&) { push(Screens::make(screen)); });
    observe(MenuNotice::Downloads, [this](const NSNotification&) { bridge().showDownloadView(true); });
    observe(MenuNotice::Start, [this](const NSNotification&) { close(); });
}

// ---- Cards or a list

bool EnterClientViewController::showsCards() const {
    return appDatas_.size() <= MostCards;
}

void EnterClientViewController::loaLocalService() {
    InstalledAppsScreen::loaLocalService();
    UITableView& table = list_->table();
    table.setShowsVerticalScrollIndicator(!showsCards());
    table.setContentInset({0, 0, showsCards() ? 12.0 : 0.0, 0});
    verticalView_->setPageNumber(showsCards() ? static_cast<int>(appDatas_.size()) : 0);
    scrollViewDidScroll(table);
}

void EnterClientViewController::scrollViewDidScroll(UIScrollView& table) {
    const auto passed =
        std::ranges::count_if(NextDotAt, [&](CGFloat offset) { return table.contentOffset().y > offset; });
    verticalView_->UpdatePageViewWithIndex(
        std::min(static_cast<int>(passed), static_cast<int>(appDatas_.size()) - 1));
}

CGFloat EnterClientViewController::heightForRowAtIndexPath(UITableView&, const NSIndexPath&) {
    return showsCards() ? AppCardCell::Height : AppInfoCell::Height;
}

CGFloat EnterClientViewController::heightForHeaderInSection(UITableView&, int) {
    return appDatas_.size() == 1 ? SpaceAboveOnlyCard : 0;
}

std::shared_ptr<UITableViewCell> EnterClientViewController::cellForRowAtIndexPath(UITableView& table,
                                                                                  const NSIndexPath& path) {
    if (!showsCards()) return InstalledAppsScreen::cellForRowAtIndexPath(table, path);
    const auto card = ListCell::of<AppCardCell>(table);
    card->show(*appDatas_[static_cast<size_t>(path.row)]);
    return card;
}
