// The page that a row with an "appId" leads to: what the server's list says of the app, and the buttons that
// install, update or remove it.
#pragma once

#include "os/base/String.h"

class AppDataInfo;
class HtmlPage;

namespace AppEntryPage {

/// Stands in for an app's icon that isn't there.
JRef<String*> defaultIcon();
/// The id of the app whose page it is; empty for any other page.
JRef<String*> appOf(const HtmlPage& page);
/// An app whose id or version could change what a button's command says gets no buttons.
JRef<String*> markupOf(const AppDataInfo& app);

}  // namespace AppEntryPage
