#include "Classes/manage/settings/RegisterViewController.h"

#include "Classes/bridge/Bridge.h"
#include "Classes/common/Form.h"
#include "conn/Registration.h"
#include "platform/device/NSBundle.h"

void RegisterViewController::viewDidLoad() {
    const auto form = makeForm(NSLocalizedString("common.userRegister"));
    const auto card = form->addCard();
    phoneField_ = addField(*card, NSLocalizedString("common.phonenumber"), "",
                           NSLocalizedString("manage.register.phone"));
    phoneField_->setKeyboardType(UIKeyboardType::NumberPad);
    userField_ =
        addField(*card, NSLocalizedString("common.userName"), "", NSLocalizedString("manage.register.name"));
    ecField_ = addField(*card, NSLocalizedString("common.ec"), "", NSLocalizedString("manage.register.code"));
    form->addNote(NSLocalizedString("manage.register.note"));
    bridge().registerManagementBridgeDelegate = this;
}

void RegisterViewController::viewWillAppear(bool) {
    bridge().processRegisterInfoRequest();
}

UserDetails RegisterViewController::typed() const {
    return {phoneField_->text(), userField_->text(), ecField_->text()};
}

void RegisterViewController::processRegisterInfoDictionary(const UserDetails& registration) {
    if (!std::exchange(isAbandoned_, false) && typed() != stored_) return;  // what isn't saved yet stays
    stored_ = registration;
    phoneField_->setText(registration.phone);
    userField_->setText(registration.name);
    ecField_->setText(registration.enterpriseCode);
}

void RegisterViewController::rightBarButtonItemDown() {
    view()->endEditing(true);
    if (bridge().processSaveRegisterInfo(typed())) stored_ = typed();
}

/// Registers also with the details of before: the server may have forgotten them.
void RegisterViewControllerForIphone::rightBarButtonItemDown() {
    view()->endEditing(true);
    const UserDetails user = typed();
    const char* fault = Registration::save(newString(user.name)->trim(), newString(user.phone)->trim(),
                                           newString(user.enterpriseCode)->trim());
    if (fault) return Bridge::showProcessDialog(Bridge::Dialog::Text, NSLocalizedString(fault));
    stored_ = user;
    close();
    Bridge::showProcessDialog(Bridge::Dialog::Success, NSLocalizedString("manage.saved"));
}
