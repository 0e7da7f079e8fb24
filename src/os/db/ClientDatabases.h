// The databases in which the client keeps its own records. Pages can write them too.
#pragma once

namespace ClientDatabases {

/// Called once when the client starts, before anybody reads them: one that is damaged is set aside, and what
/// pages have put there that could hang the client goes.
void check();

}  // namespace ClientDatabases
