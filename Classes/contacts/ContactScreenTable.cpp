// The people picker: the list of contacts with the screens that it leads to. Nothing goes back to the page
// that opened it.

#include "Classes/Screens.h"
#include "Classes/contacts/ContactsCtrl.h"
#include "platform/screens/UINavigationController.h"

namespace {

class AddressBookUI : public UINavigationController {
  public:
    AddressBookUI() : UINavigationController(std::make_shared<ContactsCtrl>()) {
        setNavigationBarHidden(true);
    }
    /// All its screens stand as the list does.
    unsigned supportedInterfaceOrientations() override {
        return viewControllers().front()->supportedInterfaceOrientations();
    }
};

}  // namespace

Screens::Table contactScreens() {
    static constexpr Screens::Row rows[] = {Screens::row<AddressBookUI>(ScreenId::PeoplePicker)};
    return rows;
}
