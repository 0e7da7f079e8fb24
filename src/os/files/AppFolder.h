// Puts an app's new files into the place of its old ones, wherever they come from: a server's package, one of
// the program around the client, or a new release of the client. What people have entered stays: a database
// that has changed since it was installed is theirs, also where the new files bring one of that name. All
// others carry a date of their own, by which they are known.
#pragma once

#include <string>

#include "platform/device/NSFileManager.h"

namespace AppFolder {

/// The list of an app's files, by which the server makes the next package of changes.
inline constexpr char Manifest[] = "/MANIFEST.data";

/// Adds the old files that the new folder doesn't hold, without copying them: replacing one there leaves the
/// app's own alone.
bool addOldFiles(const std::string& folder, const std::string& next);

/// The new folder takes the app's place at once, or the app stays as it was. Any thread. What pages have
/// written into the app's folder, or removed, since the new one was given its "old" files is so there, too.
bool replace(const std::string& next, const std::string& folder, const NSFileManager::Files* old = nullptr);

}  // namespace AppFolder
