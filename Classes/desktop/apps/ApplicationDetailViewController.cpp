#include "Classes/desktop/apps/ApplicationDetailViewController.h"

#include "Classes/common/ActionButton.h"
#include "Classes/common/Form.h"
#include "Classes/common/Look.h"
#include "Classes/common/Row.h"
#include "Classes/manage/apps/AppDetails.h"
#include "Classes/manage/apps/AppList.h"

void ApplicationDetailViewController::viewDidLoad() {
    setTitle(NSLocalizedString("common.appdetail"));
    const auto form = makeBody<Form>();
    const auto top = form->addCard({}, Card::Kind::Text);
    top->make<AppHeading>(*app_);
    top->addSpace(0);
    addButtons(*top);
    addFacts(*form);
    AppDetails::addDescription(*form, *app_);
}

void ApplicationDetailViewController::addButtons(Column& card) {
    const auto buttons = card.make<ButtonRow>(12);
    if (const AppList::Action action = AppList::mainAction(*app_); !action.command.empty())
        buttons->add(ActionButton::Kind::Primary, action.title)->onTap(this, [this] {
            if (delegate_) delegate_->processInstallApp(app_);
        });
    if (app_->status != AppNotInstalled)
        buttons->add(ActionButton::Kind::Danger, AppList::removal(*app_).title)->onTap(this, [this] {
            if (delegate_) delegate_->processUninstallApp(app_);
        });
}

void ApplicationDetailViewController::addFacts(Form& form) {
    const auto card = form.addCard();
    const auto add = [&](const char* key, const JRef<String*>& value) {
        if (!isEmpty(value)) card->make<Row>(NSLocalizedString(key))->setValue(value->str());
    };
    add("pad.app.id", app_->appId);
    if (app_->status != AppNotInstalled) add("common.localAppversion", app_->version);
    if (app_->status != AppOnlyLocal) {
        add("common.serverAppversion", app_->serverVersion);
        add("common.appSize", app_->sizeText);
    }
    add("common.status",
        app_->status == AppNewerThanServer ? newString(NSLocalizedString("common.asy")) : app_->statusText);
}
