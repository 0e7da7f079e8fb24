#include "Classes/pad/PadEnterClientVC.h"

#include "Classes/bridge/Bridge.h"
#include "Classes/common/Look.h"
#include "Classes/common/TapControl.h"
#include "Classes/manage/apps/ApplicationViewControllerForIphone.h"
#include "Classes/pad/PadApplicationCell.h"
#include "os/global/Global.h"
#include "platform/loop/NSDate.h"
#include "platform/loop/NSNotificationCenter.h"
#include "platform/loop/NSTimer.h"

namespace {
constexpr CGSize Size{927, 748};
constexpr CGFloat HeadingHeight = 76;
constexpr CGFloat SpaceAboveCards = 32;
constexpr double FadeTime = 0.3, DateCheck = 60;  // seconds
}  // namespace

void PadEnterClientVC::viewDidLoad() {
    view()->setFrame({{}, Size});
    addHeading();
    list_ = std::make_shared<RowListView>(this, this);
    list_->setFrame({0, HeadingHeight, Size.width, Size.height - HeadingHeight});
    list_->table().setRowHeight(PadApplicationCell::Height);
    list_->table().setTableHeaderView(std::make_shared<UIView>(CGRect(0, 0, 0, SpaceAboveCards)));
    view()->addSubview(list_);

    const auto mask = std::make_shared<TapControl>();
    mask->setFrame(view()->bounds());
    mask->setBackgroundColor(Look::color(Palette::Text).colorWithAlphaComponent(0.45));
    mask->setAlpha(0);
    mask->setUserInteractionEnabled(false);
    mask->onTap(this, [] { PadManagerVC::getInstance()->zheZhaoClicked(); });
    view()->addSubview(zheZhaoView_ = mask);

    for (const char* notice : {AppNotice::Installed, AppNotice::Uninstalled})
        NSNotificationCenter::defaultCenter().addObserver(
            this, notice, [this](const NSNotification&) { loadLocalService(); });
    // The timer stands while the machine sleeps.
    NSNotificationCenter::defaultCenter().addObserver(this, UIApplicationWillEnterForegroundNotification,
                                                      [this](const NSNotification&) { setDateNow(); });
    NSTimer::scheduledTimerWithTimeInterval(
        DateCheck, this, [this](NSTimer&) { setDateNow(); }, true);
}

void PadEnterClientVC::addHeading() {
    const bool isDemoCenter = Global::getGlobal()->getNetWorkSetingType() == NetWorkSettingDemoCentre;
    const auto heading = std::make_shared<UIView>(CGRect(0, 0, Size.width, HeadingHeight));
    heading->setBackgroundColor(Look::color(Palette::Accent));
    view()->addSubview(heading);
    const auto title = Look::label(Look::Text::Display,
                                   NSLocalizedString(isDemoCenter ? "common.democenter" : "pad.myapps"));
    dateLabel_ = Look::label(Look::Text::Body);
    dateLabel_->setTextAlignment(UITextAlignmentRight);
    for (const auto& label : {title, dateLabel_}) {
        label->setTextColor(Look::color(Palette::OnAccent));
        label->setFrame(heading->bounds().inset(24, 0));
        heading->addSubview(label);
    }
}

/// The scripts of an app install and remove others without a notice.
void PadEnterClientVC::viewWillAppear(bool) {
    setDateNow();
    loadLocalService();
}

void PadEnterClientVC::setDateNow() {
    dateLabel_->setText(NSDateFormatter(NSLocalizedString("pad.dateformat")).stringFromDate(NSDate::date()));
}

void PadEnterClientVC::isHideZheZhaoView(bool hidden) {
    zheZhaoView_->setUserInteractionEnabled(!hidden);
    UIView::animateWithDuration(FadeTime, [&] { zheZhaoView_->setAlpha(hidden ? 0 : 1); });
}

void PadEnterClientVC::loadLocalService() {
    localServiceInfo_ = AppList::installed();
    list_->table().reloadData();
    if (!localServiceInfo_.empty()) return list_->state().hide();
    list_->state().showEmpty(Icon::Apps, NSLocalizedString("common.noinstalledapp"),
                             NSLocalizedString("common.noappandinstall"));
    list_->state().addAction(NSLocalizedString("manage.getapps"), this, [] {
        PadManagerVC::getInstance()->selectIndex(1);
        NSNotificationCenter::defaultCenter().postNotificationName(AppManagerNotice::ShowOffered);
    });
}

int PadEnterClientVC::numberOfRowsInSection(UITableView&, int) {
    return static_cast<int>((localServiceInfo_.size() + PadApplicationCell::AppsInRow - 1) /
                            PadApplicationCell::AppsInRow);
}

std::shared_ptr<UITableViewCell> PadEnterClientVC::cellForRowAtIndexPath(UITableView& table,
                                                                         const NSIndexPath& path) {
    const auto cell = ListCell::of<PadApplicationCell>(table);
    cell->show(
        std::span(localServiceInfo_).subspan(static_cast<size_t>(path.row) * PadApplicationCell::AppsInRow));
    return cell;
}
