// When the pattern lock has to be asked again.
#pragma once

#include "os/base/JRef.h"
#include "os/base/String.h"

namespace Utils {

/// Whether the client was in the background for as long as the lock's setting allows. Takes the stamp
/// (gettimestring) of when it went there.
bool ispatterntimeout(const JRef<String*>& leftAt);

}  // namespace Utils
