// The files that SQLite keeps beside a database, for changes that don't stand in it yet, are named after it.
#pragma once

inline constexpr const char* JournalEndings[] = {"-journal", "-wal", "-shm"};
