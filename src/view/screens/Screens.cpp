#include "view/screens/Screens.h"

#include "os/global/Global.h"
#include "platform/screens/UIViewController.h"

namespace {
const Screens::Row* screens = nullptr;
}

void Screens::install(const Row* table) {
    screens = table;
}

std::shared_ptr<UIViewController> Screens::make(const std::string& name, const std::string& nibName) {
    for (const Row* row = screens; row && row->name; row++)
        if (name == row->name) return row->make(nibName);
    return nullptr;
}

bool Screens::isScreen(const UIViewController* screen, const std::string& name) {
    for (const Row* row = screens; row && row->name; row++)
        if (name == row->name) return screen && row->isOne(*screen);
    return false;
}

PatternLockScreen* Screens::patternLock() {
    return dynamic_cast<PatternLockScreen*>(make("PqViewController").get());
}

void Screens::closePatternLock() {
    if (!Global::getGlobal()->isPatternLockShowing) return;
    if (PatternLockScreen* lock = patternLock()) lock->closeself();
}
