#include "Classes/contacts/ContactsCtrl.h"

#include "Classes/common/ActionButton.h"
#include "Classes/contacts/ContactData.h"
#include "Classes/contacts/PersonEditor.h"
#include "Classes/contacts/PersonViewController.h"
#include "platform/device/NSString.h"
#include "platform/dialogs/Toast.h"
#include "platform/dialogs/UIAlertView.h"
#include "platform/scroll/TableIndex.h"
#include "view/device/contacts/AddressBook.h"

namespace {

constexpr CGFloat RowHeight = 58;
constexpr CGFloat HeaderHeight = 26;

/// Holds the search bar clear of the letters at the table's right edge.
class SearchHeader : public UIView {
  public:
    explicit SearchHeader(const std::shared_ptr<UIView>& bar) : UIView(bar->frame()) {
        setBackgroundColor(bar->backgroundColor());
        addSubview(bar);
    }
    void layoutSubviews() override {
        subviews().front()->setFrame({0, 0, bounds().size.width - Palette::Margin, bounds().size.height});
    }
};

class ContactCell : public ListCell {
  public:
    static constexpr char Identifier[] = "ContactCell";

    ContactCell() : ListCell(Identifier) {
        addSubview(name_);
        addSubview(number_);
        setLine(Look::color(Palette::Separator), Palette::Margin);
    }
    void show(const Person& person) {
        name_->setText(listedName(person));
        number_->setText(person.phones.empty() ? ""
                                               : ContactData::getPhoneNumberFromDic(person.phones[0].value));
        number_->setHidden(person.phones.empty());
        setNeedsLayout();
    }
    void layoutSubviews() override {
        ListCell::layoutSubviews();
        placeTexts(*name_, *number_, Palette::Margin, contentView()->frame().right() - 3 * Palette::Margin);
    }

  private:
    std::shared_ptr<UILabel> name_ = Look::label(Look::Text::Strong);
    std::shared_ptr<UILabel> number_ = Look::label(Look::Text::Detail);
};

}  // namespace

void ContactsCtrl::viewDidLoad() {
    setTitle(NSLocalizedString("contacts.all"));
    setLeftBarItem(NSLocalizedString("contacts.done"));
    setRightBarItem(NSLocalizedString("contacts.add"));
    searchBar_ = std::make_shared<UISearchBar>(CGRect(0, 0, 320, Palette::TouchHeight));
    searchBar_->setDelegate(this);
    searchBar_->setPlaceholder(NSLocalizedString("contacts.search"));
    list_ = makeBody<RowListView>(this, this);
    list_->table().setRowHeight(RowHeight);
    list_->table().setTableHeaderView(std::make_shared<SearchHeader>(searchBar_));
    list_->table().setSectionIndexColor(Look::color(Palette::Accent));
    footer_ = addFooter();
    editButton_ = footer_->make<ActionButton>(ActionButton::Kind::Plain, NSLocalizedString("contacts.edit"));
    editButton_->setCompact();
    editButton_->onTap(this, [this] { setEditing(!list_->table().isEditing()); });
    observe(AddressBookChanged, [this](const NSNotification&) { reload(); });
}

void ContactsCtrl::viewWillAppear(bool) {
    reload();
}

void ContactsCtrl::rightBarButtonItemDown() {
    push(std::make_shared<PersonEditor>(Person()));
}

void ContactsCtrl::reload() {
    contacts_ = AddressBook().people();
    showRows();
}

void ContactsCtrl::showRows() {
    sections_ = isSearching() ? std::vector{peopleMatching(contacts_, searchBar_->text())}
                              : sectionsByLetter(contacts_);
    list_->table().reloadData();
    Column::show(*footer_, !isSearching() && !sections_.empty());
    const bool foundNobody = isSearching() && sections_.front().people.empty();
    const auto nobody =
        foundNobody ? Look::centredLabel(Look::Text::Detail, NSLocalizedString("contacts.nomatch")) : nullptr;
    if (nobody) nobody->setFrame({0, 0, 0, 2 * RowHeight});
    list_->table().setTableFooterView(nobody);
    if (!sections_.empty()) return list_->state().hide();
    list_->state().showEmpty(Icon::People, NSLocalizedString("contacts.none"),
                             NSLocalizedString("contacts.none.hint"));
}

void ContactsCtrl::setEditing(bool editing) {
    list_->table().setEditing(editing, true);
    list_->table().reloadData();
    editButton_->setTitle(NSLocalizedString(editing ? "contacts.done" : "contacts.edit"));
}

// ---- The table

const Person& ContactsCtrl::personAt(const NSIndexPath& path) const {
    return *sections_[size_t(path.section)].people[size_t(path.row)];
}

int ContactsCtrl::numberOfRowsInSection(UITableView&, int section) {
    return int(sections_[size_t(section)].people.size());
}

std::shared_ptr<UITableViewCell> ContactsCtrl::cellForRowAtIndexPath(UITableView& table,
                                                                     const NSIndexPath& path) {
    const auto cell = ListCell::of<ContactCell>(table);
    cell->show(personAt(path));
    return cell;
}

CGFloat ContactsCtrl::heightForHeaderInSection(UITableView&, int section) {
    return sections_[size_t(section)].letter.empty() ? 0 : HeaderHeight;
}

std::shared_ptr<UIView> ContactsCtrl::viewForHeaderInSection(UITableView&, int section) {
    const auto header = std::make_shared<Column>(0, UIEdgeInsets{0, Palette::Margin, 0, Palette::Margin});
    header->setBackgroundColor(Look::color(Palette::Background));
    header->setFilling(header->add(Look::label(Look::Text::Heading, sections_[size_t(section)].letter)));
    return header;
}

std::vector<std::string> ContactsCtrl::sectionIndexTitlesForTableView(UITableView& table) {
    if (isSearching() || table.isEditing()) return {};
    std::vector<std::string> titles{UITableViewIndexSearch};
    for (const ContactSection& section : sections_) titles.push_back(section.letter);
    return titles;
}

int ContactsCtrl::sectionForSectionIndexTitle(UITableView& table, const std::string&, int index) {
    if (index == 0) table.setContentOffset({0, 0}, false);
    return index - 1;
}

void ContactsCtrl::didSelectRowAtIndexPath(UITableView& table, const NSIndexPath& path) {
    table.deselectRowAtIndexPath(path, true);
    searchBar_->resignFirstResponder();
    push(std::make_shared<PersonViewController>(personAt(path).id));
}

void ContactsCtrl::commitDeletionOfRowAtIndexPath(UITableView&, const NSIndexPath& path) {
    const Person& person = personAt(path);
    const auto answered = [id = person.id, self = WeakRef<ContactsCtrl>(this)](int button) {
        if (!self) return;
        if (button == 1 && !AddressBook().removePerson(id))
            Toast::showInView(NSLocalizedString("contacts.failed"), self->view());
        self->setEditing(false);
        self->reload();
    };
    std::make_shared<UIAlertView>(
        "", NSString::format(NSLocalizedString("contacts.delete"), {listedName(person)}), answered,
        NSLocalizedString("contacts.no"), std::vector{NSLocalizedString("contacts.yes")})
        ->show();
}

// ---- The search

void ContactsCtrl::searchBarTextDidBeginEditing(UISearchBar& bar) {
    if (list_->table().isEditing()) setEditing(false);
    bar.setPlaceholder(NSLocalizedString("contacts.search.prompt"));
    bar.setShowsCancelButton(true);
}

void ContactsCtrl::searchBarCancelButtonClicked(UISearchBar& bar) {
    bar.setText("");
    bar.setPlaceholder(NSLocalizedString("contacts.search"));
    bar.setShowsCancelButton(false);
    bar.resignFirstResponder();
    showRows();
}
