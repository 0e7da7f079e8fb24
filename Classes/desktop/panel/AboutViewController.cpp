#include "Classes/desktop/panel/AboutViewController.h"

#include "Classes/bridge/Bridge.h"
#include "Classes/common/Form.h"
#include "Classes/common/Row.h"
#include "Classes/manage/about/AboubUsViewController.h"
#include "platform/device/NSBundle.h"

void AboutViewController::viewDidLoad() {
    setTitle(NSLocalizedString("common.aboutus"));
    const auto form = makeBody<Form>();
    AboubUsViewController::addHeading(*form, NSLocalizedString("common.copyrightinfo"));
    const auto card = form->addCard();
    resolution_ = card->make<Row>(NSLocalizedString("common.resolution"));
    const std::string telephone = NSBundle::mainBundle().objectForInfoDictionaryKey("ServiceTelephone");
    if (!telephone.empty()) card->make<Row>(NSLocalizedString("pad.telephone"))->setValue(telephone);
    version_ = card->make<Row>(NSLocalizedString("common.version"));
    esn_ = card->make<Row>("ESN");
    imsi_ = card->make<Row>("IMSI");
}

void AboutViewController::loadInfo() {
    const DeviceInformation device = bridge().processRequestAboutModelData();
    resolution_->setValue(device.resolution);
    version_->setValue(device.version);
    esn_->setValue(device.esn);
    imsi_->setValue(device.imsi);
}
