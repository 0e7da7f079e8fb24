#include "Classes/manage/settings/RegisterViewController.h"

#include "Classes/bridge/Bridge.h"
#include "Classes/common/Form.h"
#include "Classes/common/Look.h"
#include "os/global/Global.h"

void RegisterViewController::makeFields() {
    const auto form = makeForm(NSLocalizedString("common.userRegister"));
    const auto card = form->addCard();
    phoneField_ = addField(*card, NSLocalizedString("common.phonenumber"), "",
                           NSLocalizedString("manage.register.phone"));
    phoneField_->setKeyboardType(UIKeyboardType::NumberPad);
    userField_ =
        addField(*card, NSLocalizedString("common.userName"), "", NSLocalizedString("manage.register.name"));
    ecField_ = addField(*card, NSLocalizedString("common.ec"), "", NSLocalizedString("manage.register.code"));
    form->addNote(NSLocalizedString("manage.register.note"));
}

void RegisterViewController::processRegisterInfoDictionary(const UserDetails& registration) {
    phoneField_->setText(registration.phone);
    userField_->setText(registration.name);
    ecField_->setText(registration.enterpriseCode);
}

UserDetails RegisterViewController::typed() const {
    return {phoneField_->text(), userField_->text(), ecField_->text()};
}

void RegisterViewController::viewDidLoad() {
    makeFields();
    bridge().registerManagementBridgeDelegate = this;
    bridge().processRegisterInfoRequest();
}

void RegisterViewController::rightBarButtonItemDown() {
    view()->endEditing(true);
    bridge().processSaveRegisterInfo(typed());
}

void RegisterViewControllerForIphone::viewDidLoad() {
    makeFields();
    const OaSetInfo& now = *Global::getGlobal()->getOaSetInfo();
    processRegisterInfoDictionary({now.phone_->str(), now.name_->str(), now.ec_->str()});
}

void RegisterViewControllerForIphone::rightBarButtonItemDown() {
    const UserDetails values = typed();
    Bridge::sendCommand("script:saveuserinfo",
                        {{"phone", values.phone}, {"username", values.name}, {"ec", values.enterpriseCode}});
    close();
}
