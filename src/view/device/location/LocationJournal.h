// The location task's own log, for those who ask why a position is missing: three files of a megabyte in
// data/location, of which the oldest goes when all are full.
#pragma once

#include <string>
#include <vector>

#include "platform/loop/NSDate.h"

namespace LocationJournal {

void recordJournal(const std::string& message);
/// The files, the oldest first.
std::vector<std::string> getLogPath();

/// The folder of journal and records, with a slash at its end.
std::string folder();
/// As journal, records and reports write a time.
std::string timeText(NSDate date);

}  // namespace LocationJournal
