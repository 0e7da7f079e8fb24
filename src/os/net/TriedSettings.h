// What a script has set in the settings in force without saving them: it holds for this run, and no file gets
// it until somebody saves just that.
#pragma once

#include "os/net/SettingField.h"

namespace TriedSettings {

using Place = decltype(SettingField::place);

void note(const Place& place);
bool has(const Place& place);
void forget(const Place& place);
void forgetAll();

}  // namespace TriedSettings
