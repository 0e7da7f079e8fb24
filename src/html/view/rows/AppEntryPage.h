// The page that a row with an "appId" leads to: what the server's list says of the app, and the buttons that
// install, update or remove it.
#pragma once

#include "os/base/String.h"

class AppDataInfo;

namespace AppEntryPage {

/// Stands in for an app's icon that isn't there.
JRef<String*> defaultIcon();
/// An app whose id or version could change what a button's command says gets no buttons.
JRef<String*> markupOf(const AppDataInfo& app);

}  // namespace AppEntryPage
