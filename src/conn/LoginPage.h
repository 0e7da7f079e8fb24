// Who stands in the place of the server's program: a site answers so once a session has ended, and a hotel's
// network whatever was asked.
#pragma once

#include <string_view>

/// Whether an answer is a page that asks for a password.
bool asksForPassword(std::string_view answer);

/// Whether it is a whole page that does so, and no part for the page that has asked.
bool isWholeLoginPage(std::string_view answer);
