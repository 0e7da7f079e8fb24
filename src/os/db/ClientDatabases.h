// The databases in which the client keeps its own records. Pages can write them too.
#pragma once

#include <string>

class DataBase;

namespace ClientDatabases {

/// Whether the file that was opened, or couldn't be, has nothing in it that can still be read.
bool isDamaged(DataBase& database, const std::string& path);

/// Called once when the client starts, before anybody reads them: one that is damaged is set aside, and what
/// pages have put there that could hang the client goes.
void check();

}  // namespace ClientDatabases
