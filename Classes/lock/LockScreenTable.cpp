// The pattern lock, as others ask for it.

#include "Classes/Screens.h"
#include "Classes/lock/PqViewController.h"

Screens::Table lockScreens() {
    static constexpr Screens::Row rows[] = {Screens::row<PqViewController>(ScreenId::PatternLock)};
    return rows;
}
