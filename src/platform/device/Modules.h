// Libraries that would slow the client's start lie in modules beside its program, loaded when first used.
#pragma once

#include <string>

/// A function that the module ("kestcodes") offers. Null, after a line on the error output, when the module
/// isn't installed. A newer client may have been installed since this one started: its modules don't fit, and
/// the user is asked to start anew. Any thread.
void* functionOfModule(const std::string& module, const char* function);
