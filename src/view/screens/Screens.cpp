#include "view/screens/Screens.h"

#include "os/global/Global.h"
#include "platform/screens/UIViewController.h"

namespace {

std::vector<Screens::Row> rows;

const Screens::Row* rowOf(ScreenId id) {
    const auto found = std::ranges::find(rows, id, &Screens::Row::id);
    return found == rows.end() ? nullptr : &*found;
}

}  // namespace

void Screens::install(std::initializer_list<Table> tables) {
    rows.clear();
    for (const Table table : tables) rows.insert(rows.end(), table.begin(), table.end());
}

bool Screens::has(ScreenId id) {
    return rowOf(id) != nullptr;
}

std::shared_ptr<UIViewController> Screens::make(ScreenId id) {
    const Row* row = rowOf(id);
    return row ? row->make() : nullptr;
}

bool Screens::isScreen(const UIViewController* screen, ScreenId id) {
    const Row* row = rowOf(id);
    return screen && row && row->isOne(*screen);
}

static std::shared_ptr<PatternLockScreen> patternLock() {
    return std::dynamic_pointer_cast<PatternLockScreen>(Screens::make(ScreenId::PatternLock));
}

void Screens::showPatternLock(bool isSet, const ScriptObject* callback) {
    if (const auto lock = patternLock()) lock->show(isSet, callback);
}

void Screens::closePatternLock() {
    if (!Global::getGlobal()->isPatternLockShowing) return;
    if (const auto lock = patternLock()) lock->closeself();
}

void Screens::closePatternSetting() {
    if (!Global::getGlobal()->isPatternLockShowing) return;
    if (const auto lock = patternLock(); lock && !lock->isGuarding()) lock->closeself();
}

void Screens::showUnlocked(std::function<void()> show) {
    const auto lock = Global::getGlobal()->isPatternLockShowing ? patternLock() : nullptr;
    lock && lock->isGuarding() ? lock->hold(std::move(show)) : show();
}
