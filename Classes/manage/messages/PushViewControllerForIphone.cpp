#include "Classes/manage/messages/PushViewControllerForIphone.h"

#include <algorithm>

#include "Classes/bridge/Bridge.h"
#include "Classes/common/Look.h"
#include "Classes/manage/messages/PushTabelCellForIphone.h"
#include "os/db/PushMessages.h"
#include "os/global/Global.h"
#include "os/utils/Paths.h"
#include "platform/dialogs/Toast.h"

std::shared_ptr<PushViewControllerForIphone> PushViewControllerForIphone::getInstance() {
    return sharedInstance<PushViewControllerForIphone>();
}

void PushViewControllerForIphone::viewDidLoad() {
    setTitle(NSLocalizedString("common.pushmessage"));
    setRightBarItem(NSLocalizedString("common.clearAll"));
    list_ = makeBody<RowListView>(this, this);
    list_->table().setRowHeight(PushTabelCellForIphone::Height);
    const auto refresh = [this](const NSNotification&) { refreshData(Bridge::getLocalPushList()); };
    observe(PushMessagesDeleted, refresh);
    observe(UIApplicationWillEnterForegroundNotification, refresh);  // "Today" may have become "Yesterday"
}

void PushViewControllerForIphone::viewWillAppear(bool) {
    refreshData(Bridge::getLocalPushList());
    bridge().requestPushInfo();
}

unsigned PushViewControllerForIphone::supportedInterfaceOrientations() {
    const bool isOverApp = !Global::getGlobal()->getCurrentAppId()->equals(HomeAppId);
    return isOverApp || Look::isTablet() ? UIInterfaceOrientationMaskAll : UIInterfaceOrientationMaskPortrait;
}

void PushViewControllerForIphone::refreshData(const std::vector<PushInfo>& messages) {
    view();
    UITableView& table = list_->table();
    const auto seen = table.indexPathsForVisibleRows();
    const auto heightAbove = [&](int row) {
        CGFloat height = 0;
        while (--row >= 0) {
            const CGFloat own = heightForRowAtIndexPath(table, {0, row});
            height += own < 0 ? table.rowHeight() : own;
        }
        return height;
    };
    // Who has scrolled down keeps what he sees.
    const bool isScrolled = table.contentOffset().y > 0 && !seen.empty();
    const int top = isScrolled ? seen.front().row : 0;
    const std::string topId = isScrolled ? messages_[static_cast<size_t>(top)].docId : "";
    const CGFloat before = heightAbove(top);
    messages_ = messages;
    const auto now = isScrolled ? std::ranges::find(messages_, topId, &PushInfo::docId) : messages_.end();
    const auto row = static_cast<int>(now - messages_.begin());
    table.reloadData(now == messages_.end() ? 0 : heightAbove(row) - before);
    if (!messages_.empty()) return list_->state().hide();
    list_->state().showEmpty(Icon::Bell, NSLocalizedString("common.nopushmessage"),
                             NSLocalizedString("manage.messages.hint"));
}

void PushViewControllerForIphone::scrollToNewest() {
    view();
    list_->table().setContentOffset({});
}

void PushViewControllerForIphone::rightBarButtonItemDown() {
    if (messages_.empty())
        Toast::showInView(NSLocalizedString("common.nopushmessage"), view());
    else
        bridge().clearAllPushInfo();
}

std::shared_ptr<UITableViewCell> PushViewControllerForIphone::cellForRowAtIndexPath(UITableView& table,
                                                                                    const NSIndexPath& path) {
    const auto cell = ListCell::of<PushTabelCellForIphone>(table);
    cell->show(messages_[static_cast<size_t>(path.row)]);
    return cell;
}

void PushViewControllerForIphone::didSelectRowAtIndexPath(UITableView& table, const NSIndexPath& path) {
    PushInfo& message = messages_[static_cast<size_t>(path.row)];
    bridge().readPushInfo(message);
    message.isRead = true;  // the store follows when the command has run
    table.reloadData();
}
