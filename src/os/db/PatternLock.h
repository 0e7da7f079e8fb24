// When the pattern lock has to be asked again.
#pragma once

#include "os/JRef.h"
#include "os/String.h"

namespace Utils {

/// Whether the client was in the background for longer than the lock's setting allows. Takes the stamp
/// (gettimestring) of when it went there. A clock that was set back counts as too long.
bool ispatterntimeout(const JRef<String*>& leftAt);

}  // namespace Utils
