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

/// Of one size, whatever picture it holds. On a small phone the hint has to fit below it.
class CodeView : public UIImageView {
  public:
    CodeView() { setContentMode(UIViewContentMode::ScaleAspectFit); }
    CGSize sizeThatFits(CGSize) const override {
        const CGFloat side = Look::isTablet() ? CodePixels : 225;
        return {side, side};
    }
};

std::string address() {
    return cText(Global::getGlobal()->getClientDownLoadUrl());
}

}  // namespace

void QRCodeViewController::viewDidLoad() {
    setTitle(NSLocalizedString("share.code"));
    const auto card = makeBody<Form>()->addCard({}, Card::Kind::Text);
    const auto code = std::make_shared<CodeView>();
    code->setImage(makeQrImage(address(), CodePixels));
    card->addCentred(code);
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
