#include "Classes/manage/messages/PushViewControllerForIphone.h"

#include <algorithm>
#include <utility>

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
    const auto before = std::exchange(messages_, messages);
    // Who has scrolled down keeps what he sees.
    int added = 0;
    if (table.contentOffset().y > 0 && !seen.empty()) {
        const int top = seen.front().row;
        const auto now =
            std::ranges::find(messages_, before[static_cast<size_t>(top)].docId, &PushInfo::docId);
        if (now != messages_.end()) added = static_cast<int>(now - messages_.begin()) - top;
    }
    table.reloadData(added * PushTabelCellForIphone::Height);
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
