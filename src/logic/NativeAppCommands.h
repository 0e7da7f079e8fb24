// Fetches and removes the packages of the native store, after a question.
#pragma once

#include "os/base/String.h"

class ExecuteScriptEvent;

namespace NativeAppCommands {

/// About the app that the command names, which goes to the function when the user agrees; the event's value
/// "appName" is how the user knows it.
void ask(const ExecuteScriptEvent& event, const JRef<String*>& command, const char* messageKey,
         void (*agreed)(const JRef<String*>& appId));
void download(const JRef<String*>& appId);
/// The native app itself stays on the device.
void remove(const JRef<String*>& appId);

}  // namespace NativeAppCommands
