// Who stands in the place of the server's program: a site answers so once a session has ended, and a hotel's
// network whatever was asked.
#pragma once

#include <string_view>

/// Whether an answer is a page that asks for a password.
bool asksForPassword(std::string_view answer);
