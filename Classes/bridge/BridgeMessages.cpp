// The bridge's share in push messages: the stored ones as entries, and the list that shows them.
#include "Classes/bridge/Bridge.h"
#include "Classes/common/Look.h"
#include "event/Alerts.h"
#include "event/PushEvent.h"
#include "logic/LogicManagerModule.h"
#include "os/db/PushMessages.h"
#include "platform/device/UIApplication.h"
#include "platform/loop/NSDate.h"
#include "platform/screens/UINavigationController.h"
#include "view/push/PushManagerModule.h"
#include "view/screens/Screens.h"

namespace {

/// The list that this screen is, or holds in a panel.
PushListScreen* listIn(UIViewController* screen) {
    if (const auto* container = dynamic_cast<PushListHolder*>(screen))
        screen = container->getPushView().get();
    return dynamic_cast<PushListScreen*>(screen);
}

}  // namespace

std::vector<PushInfo> Bridge::getLocalPushList() {
    std::vector<PushInfo> entries;
    const JRef<ArrayList*> messages =
        Utils::getPushInfo(newString("select * from pushmessage order by rid desc"));
    for (int i = 0; i < messages->length(); ++i) {
        const PnsPushMsgInfo& message = *messages->at<PnsPushMsgInfo*>(i);
        entries.push_back({message.docid->str(), message.title->str(), PushManagerModule::requestOf(message),
                           message.updatetime->str(), message.hasattach == 1, message.isread});
    }
    return entries;
}

void Bridge::readPushInfo(const PushInfo& message) {
    auto* event = new PushEvent(PushShowMessage);
    event->request = newString(message.request);
    LogicManagerModule::instance()->aSend(ModulePush, event);
}

void Bridge::clearAllPushInfo() {
    LogicManagerModule::instance()->doClearPushMsg();
}

void Bridge::showClearPushInfoDialog() {
    tryShowPushlistAndRefreshData();
    showProcessDialog(Dialog::Success, NSLocalizedString("common.clearpushmsgsuccess"));
}

void Bridge::requestPushInfo() {
    auto* event = new PushEvent(Look::isTablet() ? PushShowList : PushGetMessages);
    event->alerts = !Look::isTablet();
    LogicManagerModule::instance()->aSend(ModulePush, event);
    // Whoever has the list before them needn't be told any more that there are new ones.
    UIApplication::sharedApplication().setApplicationIconBadgeNumber(0);
}

void Bridge::tryShowPushlistAndRefreshData() {
    if (PushListScreen* list = listIn(getCurrentActiveViewController().get()))
        list->refreshData(getLocalPushList());
}

bool Bridge::isPushListShown() {
    const auto top = getCurrentActiveViewController();
    const auto* container = dynamic_cast<PushListHolder*>(top.get());
    return container ? container->isPushViewShown() : listIn(top.get()) != nullptr;
}

void Bridge::pushInfoResponse() {
    const auto top = getCurrentActiveViewController();
    if (listIn(top.get())) {
        if (auto* container = dynamic_cast<PushListHolder*>(top.get())) container->showPushView();
        return tryShowPushlistAndRefreshData();
    }
    UINavigationController* navigation = top ? top->navigationController() : nullptr;
    if (!navigation || Screens::isScreen(top.get(), ScreenId::PatternLock)) return;
    const bool isForPad = Look::isTablet() && Screens::has(ScreenId::PadPushList);
    const auto list = Screens::make(isForPad ? ScreenId::PadPushList : ScreenId::PushList);
    if (!list) return;
    // It may have lain below, at an old message. Who is told of a new one looks for that.
    if (PushListScreen* messages = listIn(list.get())) messages->scrollToNewest();
    navigation->pushViewController(list, true);  // over the pages: they go on with what was entered
}

std::string Bridge::getDateValue(const std::string& stamp) {
    const auto date = NSDateFormatter("yyyy-MM-dd HH:mm:ss").dateFromString(stamp);
    if (!date) return stamp;
    const NSDateComponents then = NSCalendar().components(*date),
                           now = NSCalendar().components(NSDate::date());
    const int daysAgo = then.year == now.year && then.month == now.month ? now.day - then.day : -1;
    const std::string day = daysAgo == 0   ? NSLocalizedString("common.today")
                            : daysAgo == 1 ? NSLocalizedString("manage.yesterday")
                                           : NSDateFormatter("yyyy.MM.dd").stringFromDate(*date);
    return NSDateFormatter("HH:mm").stringFromDate(*date) + "  " + day;
}
