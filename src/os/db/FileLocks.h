// SQLite holds locks on a database while it is open, by which another program sees that the log beside it is
// still needed. The system takes the usual ones from a process as soon as it closes the file anywhere, and
// the client also reads, copies and sends databases by other means. So its locks belong to the open file
// instead.
#pragma once

struct sqlite3_vfs;

namespace FileLocks {

/// For all databases that are opened from now on.
void keepWhileOpen(sqlite3_vfs& files);

}  // namespace FileLocks
