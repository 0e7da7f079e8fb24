// The list of all contacts, with a search and an index of letters. From here they are looked at, added and
// deleted.
#pragma once

#include "Classes/common/DeviceViewController.h"
#include "Classes/common/RowListView.h"
#include "Classes/contacts/ContactSections.h"
#include "platform/controls/UISearchBar.h"

class ContactsCtrl : public DeviceViewController,
                     public UITableViewDataSource,
                     public UITableViewDelegate,
                     public UISearchBarDelegate {
  public:
    /// On a tablet, too.
    unsigned supportedInterfaceOrientations() override { return UIInterfaceOrientationMaskBothPortraits; }
    void viewDidLoad() override;
    void viewWillAppear(bool animated) override;
    void rightBarButtonItemDown() override;

  private:
    void reload();
    void showRows();
    void setEditing(bool editing);
    bool isSearching() const { return !searchBar_->text().empty(); }
    const Person& personAt(const NSIndexPath& path) const;

    int numberOfSectionsInTableView(UITableView&) override { return int(sections_.size()); }
    int numberOfRowsInSection(UITableView&, int section) override;
    std::shared_ptr<UITableViewCell> cellForRowAtIndexPath(UITableView& table,
                                                           const NSIndexPath& path) override;
    std::shared_ptr<UIView> viewForHeaderInSection(UITableView&, int section) override;
    CGFloat heightForHeaderInSection(UITableView&, int section) override;
    std::vector<std::string> sectionIndexTitlesForTableView(UITableView&) override;
    int sectionForSectionIndexTitle(UITableView& table, const std::string& title, int index) override;
    bool canEditRowAtIndexPath(UITableView&, const NSIndexPath&) override { return !isSearching(); }
    void commitDeletionOfRowAtIndexPath(UITableView&, const NSIndexPath& path) override;
    void didSelectRowAtIndexPath(UITableView& table, const NSIndexPath& path) override;

    void searchBarTextDidBeginEditing(UISearchBar& bar) override;
    void searchBarTextDidChange(UISearchBar&, const std::string&) override { showRows(); }
    void searchBarSearchButtonClicked(UISearchBar& bar) override { bar.resignFirstResponder(); }
    void searchBarCancelButtonClicked(UISearchBar& bar) override;

    std::vector<Person> contacts_;
    std::vector<ContactSection> sections_;
    std::shared_ptr<RowListView> list_;
    std::shared_ptr<UISearchBar> searchBar_;
    std::shared_ptr<Column> footer_;
    std::shared_ptr<ActionButton> editButton_;
};
