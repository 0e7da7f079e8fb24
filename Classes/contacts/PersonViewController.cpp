#include "Classes/contacts/PersonViewController.h"

#include "Classes/common/Form.h"
#include "Classes/common/Row.h"
#include "Classes/contacts/ContactData.h"
#include "Classes/contacts/ContactSections.h"
#include "Classes/contacts/PersonEditor.h"
#include "conn/DeviceActions.h"
#include "os/base/Texts.h"
#include "view/device/sharing/MailManager.h"

namespace {

constexpr CGFloat PortraitSize = 72;

std::shared_ptr<Row> addRow(Card& card, Icon icon, const std::string& value, const std::string& caption) {
    const auto row = card.make<Row>(value, icon);
    row->setDetail(caption);
    return row;
}

void writeTo(const std::string& address) {
    MailManager mail;
    mail.to = address;
    mail.displayComposerSheet();
}

}  // namespace

void PersonViewController::viewDidLoad() {
    setTitle(NSLocalizedString("contacts.person"));
    setRightBarItem(NSLocalizedString("contacts.edit"));
}

void PersonViewController::viewWillAppear(bool) {
    if (form_) form_->removeFromSuperview();
    form_ = makeBody<Form>();
    const Person person = AddressBook().person(personId_).value_or(Person());

    const auto portrait = std::make_shared<IconView>(Icon::User, Look::color(Palette::Accent), PortraitSize);
    portrait->setTile(Look::color(Palette::AccentTint), PortraitSize / 2);
    form_->column().addSpace(Palette::Gap);
    form_->column().addCentred(portrait);
    form_->column().add(Look::centredLabel(Look::Text::Display, listedName(person)));
    if (!person.company.empty() && person.company != person.name())
        form_->column().add(Look::centredLabel(Look::Text::Detail, person.company));

    if (!person.phones.empty() || !person.emails.empty()) {
        const auto card = form_->addCard();
        for (const auto& [label, value] : person.phones)
            addRow(*card, Icon::Phone, value, ContactData::getPhoneLabelFromDic(label))
                ->onTap(this, [number = value] { Utils::makeCall(newString(number)); });
        for (const auto& [label, value] : person.emails)
            addRow(*card, Icon::Mail, value, ContactData::getPhoneLabelFromDic(label))
                ->onTap(this, [address = value] { writeTo(address); });
    }
    if (person.address.empty() && person.birthday.empty()) return;
    const auto card = form_->addCard();
    if (!person.address.empty())
        addRow(*card, Icon::Home, person.address, NSLocalizedString("contacts.address"));
    if (!person.birthday.empty())
        addRow(*card, Icon::Calendar, person.birthday, NSLocalizedString("contacts.birthday"));
}

void PersonViewController::rightBarButtonItemDown() {
    if (const auto person = AddressBook().person(personId_)) push(std::make_shared<PersonEditor>(*person));
}
