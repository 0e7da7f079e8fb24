#include "platform/scroll/UITableViewController.h"

#include "platform/device/UIScreen.h"

std::shared_ptr<UITableView> UITableViewController::tableView() {
    return std::static_pointer_cast<UITableView>(view());
}

void UITableViewController::loadView() {
    const auto table =
        std::make_shared<UITableView>(CGRect({}, UIScreen::mainScreen().applicationFrame().size));
    table->setDataSource(this);
    table->setDelegate(this);
    setView(table);
}
