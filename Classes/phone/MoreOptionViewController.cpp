#include "Classes/phone/MoreOptionViewController.h"

#include "Classes/common/Form.h"
#include "Classes/common/Row.h"
#include "platform/device/NSBundle.h"

void MoreOptionViewController::viewDidLoad() {
    setTitle(NSLocalizedString("common.moreoption"));
    const auto form = makeBody<Form>();
    const auto add = [this](Card& card, const char* titleKey, Icon icon, const char* notice) {
        card.make<Row>(NSLocalizedString(titleKey), icon)->onTap(this, [notice] {
            NSNotificationCenter::defaultCenter().postNotificationName(notice);
        });
    };
    const auto received = form->addCard(), client = form->addCard(), leave = form->addCard();
    add(*received, "phone.menu.downloads", Icon::Download, MenuNotice::Downloads);
    add(*received, "phone.menu.messages", Icon::Bell, MenuNotice::Messages);
    add(*client, "phone.menu.settings", Icon::Settings, MenuNotice::Settings);
    add(*client, "phone.menu.register", Icon::User, MenuNotice::Registration);
    add(*client, "phone.menu.about", Icon::Info, MenuNotice::About);
    add(*leave, "phone.menu.start", Icon::Home, MenuNotice::Start);
}
