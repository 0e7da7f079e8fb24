#include "Classes/Screens.h"

#include "view/screens/Screens.h"

namespace {

// A row for each native screen that the engine opens by its class name: {"NameOfClass", make, isOne}.
const Screens::Row Table[] = {
    {nullptr, nullptr, nullptr},
};

}  // namespace

void installScreens() {
    Screens::install(Table);
}
