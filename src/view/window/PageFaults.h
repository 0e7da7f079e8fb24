// Tells the author of a page what is wrong with its markup, and where.
#pragma once

#include "os/base/String.h"

class HtmlDocument;

/// For a document that could not be loaded: the reason in the log, and an alert with file and line, when its
/// app is seen.
void reportBrokenPage(HtmlDocument& document, const JRef<String*>& address, const JRef<String*>& appId);
