// The screens that read codes, as others ask for them.

#include "Classes/Screens.h"
#include "Classes/scanner/ScannerViewController.h"

Screens::Table scannerScreens() {
    static constexpr Screens::Row rows[] = {
        Screens::row<CustomDecordVC>(ScreenId::LibraryScanner),
        Screens::row<DecordVC4IOS7>(ScreenId::SystemScanner),
    };
    return rows;
}
