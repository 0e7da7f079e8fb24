#include "Classes/desktop/panel/PushViewController.h"

#include "Classes/bridge/Bridge.h"
#include "Classes/common/Look.h"
#include "Classes/manage/messages/PushTabelCellForIphone.h"
#include "platform/device/UIApplication.h"

namespace {

class PushTableViewCell : public PushTabelCellForIphone {
  public:
    static constexpr const char* Identifier = "showItem";
    PushTableViewCell() : PushTabelCellForIphone(Identifier) {
        title_->setNumberOfLines(0);
        title_->setLineBreakMode(UILineBreakModeWordWrap);
    }
    static CGFloat heightFor(const std::string& title, CGFloat width) {
        constexpr CGFloat ArrowWidth = 32, TallestTitle = 1000;
        const CGFloat text =
            Look::heightOf(*Look::label(Look::Text::Strong, title, 0), width - TextLeft - ArrowWidth);
        return std::clamp(text, 40.0, TallestTitle) + 60;
    }
};

}  // namespace

std::shared_ptr<PushViewController> PushViewController::getInstance() {
    return sharedInstance<PushViewController>();
}

void PushViewController::viewWillAppear(bool) {
    refreshData(Bridge::getLocalPushList());
    UIApplication::sharedApplication().setApplicationIconBadgeNumber(0);
}

CGFloat PushViewController::heightForRowAtIndexPath(UITableView& table, const NSIndexPath& path) {
    return PushTableViewCell::heightFor(messages_[static_cast<size_t>(path.row)].title,
                                        table.bounds().size.width);
}

std::shared_ptr<UITableViewCell> PushViewController::cellForRowAtIndexPath(UITableView& table,
                                                                           const NSIndexPath& path) {
    const auto cell = ListCell::of<PushTableViewCell>(table);
    cell->show(messages_[static_cast<size_t>(path.row)]);
    return cell;
}
