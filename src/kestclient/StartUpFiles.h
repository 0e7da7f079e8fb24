// The files that the client needs before it can start: the folders of its storage, what a new version of the
// client ships, and the stored settings.
#pragma once

namespace StartUpFiles {

/// Makes the folders and copies each shipped file that is newer than the stored one, as setup.xml lists them.
/// False when not all of it could be stored.
bool prepareStorage();

/// A newer client brings its own settings. The user's phone and name stay, and what the new ones leave open:
/// so does the server that he has typed in, as long as they name none. False when they couldn't be stored.
bool mergeSettings();

}  // namespace StartUpFiles
