// The files that the client needs before it can start: the folders of its storage, what a new version of the
// client ships, and the stored settings.
#pragma once

namespace StartUpFiles {

/// Makes the folders and copies each shipped file that is newer than the stored one, as setup.xml lists them.
/// False when not all of it could be stored.
bool prepareStorage();

/// A newer client brings its own settings. The user's phone and name stay, and so does what he has set,
/// unless the new ones say something else than the last release's did. False when they couldn't be stored.
bool mergeSettings();

}  // namespace StartUpFiles
