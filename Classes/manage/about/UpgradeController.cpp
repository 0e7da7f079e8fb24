#include "Classes/manage/about/UpgradeController.h"

#include "Classes/bridge/Bridge.h"
#include "Classes/common/ActionButton.h"
#include "Classes/common/Form.h"
#include "Classes/common/Row.h"
#include "platform/device/NSBundle.h"

void UpgradeController::viewDidLoad() {
    setTitle(NSLocalizedString("manage.upgrade"));
    const auto form = makeBody<Form>();
    const auto card = form->addCard();
    currentVersion_ = card->make<Row>(NSLocalizedString("manage.upgrade.current"));
    latestVersion_ = card->make<Row>(NSLocalizedString("manage.upgrade.latest"));
    processUpgradeResponse(NSLocalizedString("manage.upgrade.unknown"), bridge().getCurrentVersion());
    form->column()
        .make<ActionButton>(ActionButton::Kind::Primary, NSLocalizedString("common.shengji"))
        ->onTap(this, [this] { bridge().processUpgrade(false); });
}

void UpgradeController::viewWillAppear(bool) {
    bridge().versionManagementBridgetDelegate = this;
    bridge().processUpgrade(true);
}

void UpgradeController::processUpgradeResponse(const std::string& latest, const std::string& current) {
    latestVersion_->setValue(latest);
    currentVersion_->setValue(current);
}
