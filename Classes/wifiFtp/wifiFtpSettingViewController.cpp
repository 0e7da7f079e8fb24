#include "Classes/wifiFtp/wifiFtpSettingViewController.h"

#include "Classes/common/Form.h"
#include "Classes/common/Row.h"
#include "Classes/wifiFtp/FtpSettings.h"
#include "html/view/notices/kestToastView.h"
#include "platform/controls/UISwitch.h"
#include "platform/device/NSString.h"

void wifiFtpSettingViewController::viewDidLoad() {
    const FtpSettings settings = FtpSettings::loadSetting();
    setTitle(NSLocalizedString("common.setting"));
    setLeftBarItem(NSLocalizedString("common.cancel"));
    setRightBarItem(NSLocalizedString("common.save"));
    const auto form = makeBody<Form>();
    const auto card = form->addCard();
    anonymousCheckBox_ = card->make<SwitchRow>(NSLocalizedString("ftp.anonymous"), settings.isAnonymous);
    ftpUserNameTextField_ =
        card->make<FieldRow>(NSLocalizedString("common.userName"), settings.userName)->field();
    ftpPWDTextField_ = card->make<FieldRow>(NSLocalizedString("ftp.password"), settings.userPwd)->field();
    ftpPWDTextField_->setSecureTextEntry(true);
    ftpPortTextField_ =
        card->make<FieldRow>(NSLocalizedString("ftp.port"), std::to_string(settings.ftpPort))->field();
    ftpPortTextField_->setKeyboardType(UIKeyboardType::NumberPad);
    form->addNote(NSLocalizedString("ftp.settings.note"));
    for (const auto& field : {ftpUserNameTextField_, ftpPWDTextField_, ftpPortTextField_})
        field->setDelegate(this);
    anonymousCheckBox_->control().addTarget(
        this, [this](UIControl&) { showWhatCounts(); }, UIControlEventValueChanged);
    showWhatCounts();
}

void wifiFtpSettingViewController::showWhatCounts() {
    const bool isAnonymous = anonymousCheckBox_->control().isOn();
    for (const auto& field : {ftpUserNameTextField_, ftpPWDTextField_}) {
        field->setEnabled(!isAnonymous);
        field->superview()->setAlpha(isAnonymous ? 0.4 : 1);
    }
}

bool wifiFtpSettingViewController::textFieldShouldReturn(UITextField&) {
    rightBarButtonItemDown();
    return true;
}

void wifiFtpSettingViewController::rightBarButtonItemDown() {
    view()->endEditing(true);
    const long long port = NSString::longLongValue(ftpPortTextField_->text());
    const FtpSettings typed{anonymousCheckBox_->control().isOn(), ftpUserNameTextField_->text(),
                            ftpPWDTextField_->text(),
                            port == 0 ? FtpSettings::DefaultPort : static_cast<int>(port)};
    const auto lacks = [&](const std::string& text) {
        return !typed.isAnonymous && NSString::trim(text).empty();
    };
    const char* fault = lacks(typed.userName)               ? "common.usercannotnull"
                        : lacks(typed.userPwd)              ? "common.passcannotnull"
                        : ftpPortTextField_->text().empty() ? "common.portcannotnull"
                        : port < 0 || port > 65535          ? "ftp.badport"
                                                            : nullptr;
    if (!fault && !typed.saveSetting()) fault = "ftp.notsaved";
    if (fault) return kestToastView::getInstance()->showToastViewWithContent(NSLocalizedString(fault));
    close();
}
