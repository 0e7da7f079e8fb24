// Says in the log why markup, or a file that it names, could not be read, so that its author finds the place.
#pragma once

#include <string>

#include "os/base/String.h"
#include "os/xml/XmlParser.h"

namespace Utils {

/// A file or address as its author knows it: from the app's folder on, and without a query.
std::string nameForAuthors(const JRef<String*>& address);
/// Line and reason of the first fault of markup that could not be read.
std::string markupFault(const JRef<String*>& markup,
                        XmlParser::Scripts scripts = XmlParser::Scripts::AreMarkup);
/// Logs them, and the file.
void logMarkupFault(const JRef<String*>& address, const JRef<String*>& markup,
                    XmlParser::Scripts scripts = XmlParser::Scripts::AreMarkup);
/// For a file that a page names and that is missing or damaged: told once while the client runs.
void logUnreadableFile(const JRef<String*>& page, const JRef<String*>& file);
/// Where a link in one of the app's configuration files leads. One without "res:" leads nowhere.
JRef<String*> targetIn(const JRef<String*>& file, const JRef<String*>& link, const JRef<String*>& appId);

}  // namespace Utils
