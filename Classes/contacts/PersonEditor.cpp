#include "Classes/contacts/PersonEditor.h"

#include <algorithm>

#include "Classes/common/Form.h"
#include "Classes/common/Look.h"
#include "Classes/contacts/ContactData.h"
#include "Classes/contacts/ContactSections.h"
#include "html/PageAlerts.h"
#include "os/base/Texts.h"
#include "platform/base/Unicode.h"
#include "platform/dialogs/Toast.h"

void PersonEditor::viewDidLoad() {
    using namespace ContactLabel;
    const auto form = makeForm(NSLocalizedString(person_.id ? "contacts.change" : "contacts.new"));
    setLeftBarItem(NSLocalizedString("common.cancel"));
    const auto names = form->addCard();
    edit(*names, NSLocalizedString("contacts.lastname"), person_.lastName);
    edit(*names, NSLocalizedString("contacts.firstname"), person_.firstName);
    edit(*names, NSLocalizedString("contacts.company"), person_.company);
    editEntries(*form->addCard(NSLocalizedString("contacts.phones")), person_.phones, {Mobile, Work, Home});
    editEntries(*form->addCard(NSLocalizedString("contacts.emails")), person_.emails, {Work, Home});
    const auto more = form->addCard(NSLocalizedString("contacts.label.other"));
    edit(*more, NSLocalizedString("contacts.address"), person_.address);
    edit(*more, NSLocalizedString("contacts.birthday"), person_.birthday, "1985-03-07");
}

void PersonEditor::edit(Column& card, const std::string& caption, std::string& text,
                        const std::string& placeholder) {
    fields_.push_back({addField(card, caption, text, placeholder), &text, text});
}

void PersonEditor::editEntries(Column& card, std::vector<LabelledValue>& entries,
                               const std::vector<const char*>& labels) {
    for (const char* label : labels)
        if (!std::ranges::count(entries, std::string(label), &LabelledValue::label))
            entries.push_back({label, ""});
    for (LabelledValue& entry : entries)
        edit(card, ContactData::getPhoneLabelFromDic(entry.label), entry.value);
}

void PersonEditor::rightBarButtonItemDown() {
    const auto refuse = [this](const char* key) { Toast::showInView(NSLocalizedString(key), view()); };
    for (const Field& each : fields_) *each.text = trimmed(each.field->text());
    Person person = person_;
    std::erase_if(person.phones, [](const LabelledValue& phone) { return phone.value.empty(); });
    if (listedName(person).empty()) return refuse("contacts.noname");
    if (!person.birthday.empty() && !person.setBirthday(person_.birthday)) return refuse("contacts.nodate");
    if (!AddressBook().save(person)) return refuse("contacts.failed");
    close();
}

void PersonEditor::leftBarButtonItemDown() {
    const auto isChanged = [](const Field& each) { return each.field->text() != each.before; };
    if (std::ranges::none_of(fields_, isChanged)) return close();
    Utils::askOverPage(newString(NSLocalizedString("contacts.lost")), [self = WeakRef<PersonEditor>(this)] {
        if (self) self->close();
    });
}
