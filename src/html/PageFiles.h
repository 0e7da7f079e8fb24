// The files that a page may reach by naming them.
#pragma once

#include <string>

#include "os/base/String.h"

class HtmlPage;

namespace Utils {

/// The whole path of the file that a link of the page names, once it has passed the gate; else empty.
std::string fileOfPage(HtmlPage& page, const JRef<String*>& link, bool forWriting = false);

}  // namespace Utils
