#include "Classes/manage/about/AboubUsViewController.h"

#include "Classes/bridge/Bridge.h"
#include "Classes/common/Form.h"
#include "Classes/common/Look.h"
#include "Classes/common/Row.h"
#include "conn/DeviceActions.h"
#include "os/global/Global.h"
#include "os/global/ResMng.h"
#include "os/utils/Sizes.h"
#include "platform/controls/UIImageView.h"
#include "platform/device/Language.h"
#include "platform/device/NSBundle.h"
#include "platform/device/UIScreen.h"
#include "platform/graphics/UIImage.h"

void AboubUsViewController::viewDidLoad() {
    setTitle(NSLocalizedString("common.aboutus"));
    const auto form = makeBody<Form>();
    addHeading(*form, ResMng::labelled("common.version", bridge().getCurrentVersion()));
    addActions(*form);
    addDeviceFacts(*form);
    form->column().add(Look::centredLabel(Look::Text::Caption, NSLocalizedString("common.copyrightinfo")));
}

void AboubUsViewController::addHeading(Form& form, const std::string& line) {
    const auto heading = form.column().make<Column>(4, UIEdgeInsets{12, 0, 6, 0});
    const std::string logo = Language::picture("syspage_logo_eng.png", "syspage_logo.png");
    heading->addCentred(std::make_shared<UIImageView>(UIImage::imageNamed(logo)));
    heading->addSpace(2);
    heading->add(Look::centredLabel(Look::Text::Display, NSLocalizedString("core.windowtitle")));
    heading->add(Look::centredLabel(Look::Text::Detail, line));
}

void AboubUsViewController::addActions(Form& form) {
    const auto card = form.addCard();
    card->make<Row>(NSLocalizedString("common.sysupdate"), Icon::Sync)->onTap(this, [this] {
        bridge().processUpgrade(false);
    });
    const auto addWay = [&](const char* titleKey, Icon icon, const char* infoKey) {
        const JRef<String*> target = newString(NSBundle::mainBundle().objectForInfoDictionaryKey(infoKey));
        if (isEmpty(target)) return;
        card->make<Row>(NSLocalizedString(titleKey), icon)->onTap(this, [this, target, icon] {
            icon == Icon::Phone ? Utils::makeCall(target, view().get()) : Utils::browser(target);
        });
    };
    addWay("common.website", Icon::Globe, "MakerWebsite");
    addWay("common.communitywebsite", Icon::People, "CommunityWebsite");
    addWay("common.tel", Icon::Phone, "ServiceTelephone");
}

void AboubUsViewController::addDeviceFacts(Form& form) {
    const DeviceInformation device = bridge().processRequestAboutModelData();
    const bool isDense = UIScreen::mainScreen().scale() >= 2;
    const auto card = form.addCard(NSLocalizedString("manage.device"));
    // As the server is told: "phone" for tablets, too.
    card->make<Row>(ResMng::labelled("common.deviceType", "phone"));
    card->make<Row>(ResMng::labelled("common.resolution", device.resolution));
    card->make<Row>("DPI:" + (isDense ? "xhdpi" : Utils::dpiToString(Global::getGlobal()->getDPI())->str()));
    card->make<Row>("ESN:" + device.esn);
    card->make<Row>("IMSI:" + device.imsi);
}
