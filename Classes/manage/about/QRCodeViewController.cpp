#include "Classes/manage/about/QRCodeViewController.h"

#include "Classes/common/ActionButton.h"
#include "Classes/common/Form.h"
#include "Classes/common/Look.h"
#include "conn/DeviceActions.h"
#include "os/base/Texts.h"
#include "os/global/Global.h"
#include "os/image/QrCode.h"
#include "platform/controls/UIImageView.h"
#include "platform/device/NSString.h"

namespace {

constexpr int CodePixels = 300;
constexpr CGFloat CodeSize = 240;

std::string address() {
    return cText(Global::getGlobal()->getClientDownLoadUrl());
}

}  // namespace

void QRCodeViewController::viewDidLoad() {
    setTitle(NSLocalizedString("share.code"));
    const auto card = makeBody<Form>()->addCard({}, Card::Kind::Text);
    const auto code = std::make_shared<UIImageView>(makeQrImage(address(), CodePixels));
    code->setContentMode(UIViewContentMode::ScaleAspectFit);
    code->setFrame({0, 0, CodeSize, CodeSize});
    card->add(code);
    card->add(Look::centredLabel(Look::Text::Detail, NSLocalizedString("share.code.hint")));
    addFooter()
        ->make<ActionButton>(ActionButton::Kind::Primary, NSLocalizedString("share.message"), Icon::Share)
        ->onTap(this, sendMessage);
}

void QRCodeViewController::sendMessage() {
    Utils::sendMessage(newString(""),
                       newString(NSString::format(NSLocalizedString("share.invitation"), {address()})), false,
                       ",");
}
