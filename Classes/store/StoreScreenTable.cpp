// The screens of the native app store that pages open.

#include "Classes/Screens.h"
#include "Classes/store/NativeAppListVC.h"
#include "Classes/store/NativeAppVC.h"

Screens::Table storeScreens() {
    static constexpr Screens::Row rows[] = {
        Screens::row<NativeAppListVC>(ScreenId::NativeAppList),
        Screens::row<NativeAppVC>(ScreenId::NativeStore),
    };
    return rows;
}
