#include "Classes/Screens.h"

void installScreens() {
    Screens::install({
        phoneScreens(),
    });
}
