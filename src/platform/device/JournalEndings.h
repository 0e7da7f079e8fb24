// The files that SQLite keeps beside a database, for changes that don't stand in it yet, are named after it.
#pragma once

#include <string_view>

inline constexpr const char* JournalEndings[] = {"-journal", "-wal", "-shm"};

/// How a journal begins by which SQLite will take back half a change.
inline constexpr std::string_view JournalStart = "\xd9\xd5\x05\xf9\x20\xa1\x63\xd7";
