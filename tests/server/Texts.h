// What the server does to the texts of the folder before a client sees them: they get its language, and pages
// learn where the server is.
#pragma once

#include "Exchange.h"

namespace standin {

/// Whether the client reads Chinese: by the address (/zh/page.xhtml, /en/page.xhtml), else by its headers.
bool wantsChinese(const Request& request);
/// The path without the language in front.
std::string withoutLanguage(const std::string& path);

/// "${server}" becomes this server's address for the client's language. For Chinese clients every text that
/// has a line "English = Chinese" in the table is replaced, where it stands between tags or quotation marks.
std::string prepared(const std::string& content, const std::string& table, const Request& request);

/// What stands for a file that a form has sent.
std::string sizeOf(const std::string& content, const Request& request);

/// Names and values that a form has sent straight to this server; of files their size.
Headers sentFields(const Request& request);

/// Fit to stand in markup.
std::string escaped(const std::string& text);

}  // namespace standin
