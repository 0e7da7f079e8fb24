#include "Classes/manage/apps/ApplicationDetailViewControllerForIphone.h"

#include "Classes/bridge/Bridge.h"
#include "Classes/common/Form.h"
#include "Classes/common/Look.h"
#include "Classes/common/Row.h"
#include "Classes/manage/apps/AppDetails.h"

void ApplicationDetailViewControllerForIphone::viewDidLoad() {
    setTitle(NSLocalizedString("common.appdetail"));
    loadApp();
    AppDetails::addButtons(*addFooter(), *appInfo_, this,
                           [](const std::string& command) { Bridge::sendCommand(command); });
    for (const char* notice : {AppNotice::Installed, AppNotice::Uninstalled})
        observe(notice, [this](const NSNotification&) { close(); });
}

void ApplicationDetailViewControllerForIphone::loadApp() {
    const auto form = makeBody<Form>();
    form->addCard({}, Card::Kind::Text)->make<AppHeading>(*appInfo_);

    const auto facts = form->addCard();
    for (const auto& [caption, value] : AppDetails::facts(*appInfo_))
        facts->make<Row>(caption)->setValue(value);
    Column::show(*facts, facts->subviewCount() > 0);

    AppDetails::addDescription(*form, *appInfo_);
}
