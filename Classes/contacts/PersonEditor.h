// The form for a new contact, or for changing one. An entry whose field is emptied goes.
#pragma once

#include "Classes/common/FormScreen.h"
#include "view/device/contacts/AddressBook.h"

class PersonEditor : public FormScreen {
  public:
    explicit PersonEditor(Person person) : person_(std::move(person)) {}

    void viewDidLoad() override;
    void rightBarButtonItemDown() override;
    /// "Cancel": asks first when something was typed.
    void leftBarButtonItemDown() override;
    bool shouldAutorotate() override { return true; }
    unsigned supportedInterfaceOrientations() override { return UIInterfaceOrientationMaskAll; }

  private:
    void edit(Column& card, const std::string& caption, std::string& text,
              const std::string& placeholder = {});
    /// A field for each entry, and an empty one for each of these labels that has none.
    void editEntries(Column& card, std::vector<LabelledValue>& entries,
                     const std::vector<const char*>& labels);

    Person person_;
    struct Field {
        std::shared_ptr<UITextField> field;
        std::string* text;  // in person_
        std::string before;
    };
    std::vector<Field> fields_;
};
