// Leaves a report in sys_crash_log.txt, at the storage root, when the client dies of an uncaught exception or
// a fatal signal. The process then ends as it would have without it.
#pragma once

namespace UncaughtkestExceptionHandler {

/// First thing at the launch.
void registerHandler();
/// Completes the report of a crash that was too bad for more than its bare facts. Needs the running engine.
void finishLastReport();

}  // namespace UncaughtkestExceptionHandler
