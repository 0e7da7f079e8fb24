// Tells what is wrong with a page: its author, or whoever waits for it.
#pragma once

#include "os/base/String.h"

class HtmlDocument;

/// For a document that could not be loaded: the reason in the log, and an alert with file and line, when its
/// app is seen. Who has sent a form reads that it has arrived: he would send it again.
void reportBrokenPage(HtmlDocument& document, const JRef<String*>& address, const JRef<String*>& appId,
                      bool answersForm = false);
/// For a page that couldn't be had at all: an alert, when its app is seen.
void reportMissingPage(const JRef<String*>& appId);
