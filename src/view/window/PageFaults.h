// Tells the author of a page what is wrong with its markup, and where.
#pragma once

#include "os/base/String.h"

class HtmlDocument;

/// For a document that could not be loaded: an alert with file and line, and the reason in the log.
void reportBrokenPage(HtmlDocument& document, const JRef<String*>& address);
