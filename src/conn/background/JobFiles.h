// What background jobs still have to send. Each job has copies of its own, which no page, other app
// or cleaner reaches: what arrives is what it was when the job was made.
#pragma once

#include <set>

#include "conn/background/BackgroundTaskItem.h"
#include "conn/background/BgServiceStatus.h"

namespace JobFiles {

/// Takes a new job's parameters, and the files that its fields name. One that is missing now stays so. False
/// when something can't be kept.
bool take(BackgroundTaskItem& job, const JRef<String*>& parameters);
/// As the job was made. Pages can write into the job store, and would send another app's files elsewhere.
JRef<String*> parametersOf(const BgServiceStatus& job);
/// Lets the fields of a stored job name its own files, and tells whose it is.
void find(BackgroundTaskItem& job);
/// Whether the own files of two jobs with the same fields hold the same.
bool areEqual(const BackgroundTaskItem& job, int otherRequestId);
/// The other job goes on with the headers of this one, which has the same fields and isn't needed any more.
void passOn(const BackgroundTaskItem& job, int otherRequestId);
void remove(int requestId);
/// Those of jobs that the client was killed over.
void removeAllBut(const std::set<int>& requestIds);

}  // namespace JobFiles
