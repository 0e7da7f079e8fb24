// Fetches and removes the packages of the native store. Its questions are confirmed by commands of their own,
// so that the answer means a native app whichever screen is showing by then.
#pragma once

#include "os/base/String.h"

class ExecuteScriptEvent;

namespace NativeAppCommands {

/// About the app that the command names; the event's value "appName" is how the user knows it.
void ask(const ExecuteScriptEvent& event, const JRef<String*>& command, const char* messageKey,
         const char* confirmingCommand);
void download(const JRef<String*>& appId);
/// The native app itself stays on the device.
void remove(const JRef<String*>& appId);

}  // namespace NativeAppCommands
