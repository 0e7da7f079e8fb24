// The files that a page may reach by naming them.
#pragma once

#include <string>

#include "os/base/String.h"

class HtmlPage;

namespace Utils {

/// The file or the server address that the page came from; for a panel, that of the page it belongs to. Empty
/// when the page was made from a text.
JRef<String*> addressOf(const HtmlPage& page);
/// What authors call the page: the file, without a query. `pageUrl` of a server's page is only its folder.
JRef<String*> fileForAuthors(const HtmlPage& page);
/// The whole path of the file that a link of the page names, once it has passed the gate; else empty.
std::string fileOfPage(HtmlPage& page, const JRef<String*>& link, bool forWriting = false);
/// A link such as "" or "/" stands for the folder of the page, and "res:" for that of its app. A script that
/// lacks a name doesn't mean to remove those. The path is where the link leads.
bool isNameless(const HtmlPage* page, const JRef<String*>& link, const std::string& path);

}  // namespace Utils
