// Links of a page, resolved against the page's app, folder and theme.
#pragma once

#include "os/base/String.h"

class HtmlPage;

namespace Utils {

/// A link as the page means it: a path, or the address as it stands where another part handles its scheme.
/// The page may be missing.
JRef<String*> getAbsolutionPath(const JRef<String*>& link, HtmlPage* page);
JRef<String*> getAbsolutionPath(const char* link, HtmlPage* page);
JRef<String*> getThemeImageAbsolutePath(HtmlPage* page, const JRef<String*>& link);
/// Whether a command has to wait: it would show a screen over another app than the page's. It runs when the
/// user is back there.
bool isPutOff(HtmlPage& page, const JRef<String*>& command);
/// Where a local link of the page leads now: the place of a page that has come since isn't this one's to give
/// away.
char targetInTime(const HtmlPage& page, char target);

}  // namespace Utils
