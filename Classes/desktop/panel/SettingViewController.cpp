#include "Classes/desktop/panel/SettingViewController.h"

#include "Classes/bridge/Bridge.h"
#include "Classes/common/Form.h"
#include "Classes/common/Look.h"
#include "Classes/common/Row.h"
#include "Classes/manage/settings/AnimationChooser.h"
#include "platform/controls/UISwitch.h"

namespace {

constexpr const char* UsualSslPort = "8443";
constexpr const char* UsualCacheDays = "3";

std::string typedIn(const UITextField& field, const char* whenEmpty = "") {
    const std::string text = newString(field.text())->trim()->str();
    return text.empty() ? whenEmpty : text;
}

}  // namespace

void SettingViewController::viewDidLoad() {
    const auto form = makeForm(NSLocalizedString("common.paramsetting"));
    const auto addNumber = [this](Card& card, const char* captionKey, const char* placeholder) {
        const auto field = addField(card, NSLocalizedString(captionKey), "", placeholder);
        field->setKeyboardType(UIKeyboardType::NumberPad);
        return field;
    };
    const auto server = form->addCard(NSLocalizedString("manage.server"));
    hostNameField_ = addField(*server, NSLocalizedString("manage.server.address"), "", "apps.example.com");
    portField_ = addNumber(*server, "manage.server.port", "8001");
    encryptedPortField_ = addNumber(*server, "manage.server.sslport", UsualSslPort);
    useEncryptedPort_ = server->make<SwitchRow>(NSLocalizedString("manage.server.usessl"), false);

    const auto cache = form->addCard(NSLocalizedString("pad.cache"));
    cacheField_ = addNumber(*cache, "pad.cache.days", UsualCacheDays);
    const auto clear = cache->make<Row>(NSLocalizedString("manage.cache.clear"));
    clear->setArrow(Icon::Trash);
    clear->onTap(this, [this] { bridge().processClearCacheData(); });

    const auto animations = form->addCard(NSLocalizedString("pad.animations"));
    opening_ = animations->make<AnimationChooser>(AnimationChooser::Moment::Opening);
    closing_ = animations->make<AnimationChooser>(AnimationChooser::Moment::Closing);
    bridge().settingManagementBridgeDelegate = this;
}

void SettingViewController::viewWillAppear(bool) {
    bridge().processSettingInfoRequest();
    opening_->refresh();
    closing_->refresh();
}

void SettingViewController::processSettingInfoDictionary(const ServerSettings& settings) {
    hostNameField_->setText(settings.address);
    portField_->setText(settings.port);
    encryptedPortField_->setText(settings.sslPort);
    cacheField_->setText(settings.cacheDays);
    useEncryptedPort_->control().setOn(settings.usesSsl);
}

void SettingViewController::saveSetting() {
    view()->endEditing(true);
    const ServerSettings typed{.address = typedIn(*hostNameField_),
                               .port = typedIn(*portField_),
                               .sslPort = typedIn(*encryptedPortField_, UsualSslPort),
                               .cacheDays = typedIn(*cacheField_, UsualCacheDays),
                               .usesSsl = useEncryptedPort_->control().isOn()};
    if (std::string error; !bridge().processSaveSettingInfo(typed, error))
        return Bridge::showProcessDialog(Bridge::Dialog::Text, error);
    close();
    if (!isAbsolute_) Bridge::showProcessDialog(Bridge::Dialog::Success, NSLocalizedString("manage.saved"));
}
