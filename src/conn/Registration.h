// What the user may register with, and the registration itself.
#pragma once

#include "os/base/String.h"
#include "platform/base/WeakRef.h"

namespace Registration {

// The key of the text that tells what is wrong with a value; null for a good one. Empty values are good.
const char* phoneFault(const JRef<String*>& phone);
const char* nameFault(const JRef<String*>& name);
const char* enterpriseCodeFault(const JRef<String*>& code);

/// Keeps the values in the settings and sends them to the server. The caller may be a RegistrationCaller.
void submit(const JRef<String*>& name, const JRef<String*>& phone, const JRef<String*>& enterpriseCode,
            const WeakRef<Object>& caller = nullptr);

}  // namespace Registration
