// The screen for writing by hand, as pages ask for it.

#include "Classes/Screens.h"
#include "Classes/handwriting/HandWritingViewController.h"

Screens::Table handWritingScreens() {
    static constexpr Screens::Row rows[] = {Screens::row<HandWritingViewController>(ScreenId::HandWriting)};
    return rows;
}
