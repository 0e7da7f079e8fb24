// What the list of apps and the page about one app both show. The classes are those of client.css.
#pragma once

#include "markup/MarkupWriter.h"
#include "os/global/AppDataInfo.h"

namespace AppPageParts {

/// A block of that class with a text in it.
void writeText(MarkupWriter& page, const char* cssClass, const JRef<String*>& text);
/// A picture of the app that is there, or else the other one.
JRef<String*> pictureOr(const AppDataInfo& app, const JRef<String*>& picture, const char* other);
/// The logo, and beside it a block that begins with the name.
void openHead(MarkupWriter& page, const AppDataInfo& app);
/// A row of buttons for what can be done with the app as it stands.
void writeActions(MarkupWriter& page, const AppDataInfo& app, bool withDetails);

}  // namespace AppPageParts
