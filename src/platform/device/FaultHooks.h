// What happens when the process dies: one function is called with a report of the uncaught exception or the
// fatal signal, then the process ends as it would have without it.
#pragma once

#include <functional>
#include <string>
#include <vector>

struct FaultReport {
    int signal = 0;                      // 0 for an uncaught exception
    std::string name;                    // "SIGSEGV", or the exception's class
    std::string reason;                  // what the exception says
    std::vector<std::string> callStack;  // one line a frame, with names, the faulting frame first
};

/// Watches uncaught exceptions and the given signals. The handler may run on any thread, and on one whose
/// memory may be damaged: it writes its report and returns; the fault then goes on as if unwatched.
/// Before it is called for a signal, name, reason and frames are written line by line to the file, if one is
/// named, without touching the heap.
void InstallkestUncaughtkestExceptionHandler(const std::vector<int>& signals,
                                             std::function<void(const FaultReport&)> handler,
                                             const std::string& factsFile = {});
/// Asked first about a page of memory that can't be read or written: true when the access shall be tried
/// again.
void setMemoryRescue(bool (*rescue)(void* address));
/// Back to the system's own behaviour.
void removeFaultHandler();
/// The present call stack, one line a frame.
std::vector<std::string> callStackSymbols();
