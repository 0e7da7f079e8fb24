// The index of a database's log is a file that SQLite has mapped into its memory, even to read. A full disk
// has no room to make it; some disks, such as those with btrfs, even need new room for each page of it that
// changes, and the system would end the client there. The index goes on in memory then. Nobody misses the
// file: only one client works with the databases, and the next one makes it anew.
#pragma once

struct sqlite3_vfs;

namespace LogIndex {

/// For all databases that are opened from now on.
void keepWithoutRoom(sqlite3_vfs& files);

}  // namespace LogIndex
