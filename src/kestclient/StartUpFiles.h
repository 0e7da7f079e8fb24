// The files that the client needs before it can start: the folders of its storage, what a new version of the
// client ships, and the stored settings.
#pragma once

namespace StartUpFiles {

/// Makes the folders and copies each shipped file that is newer than the stored one, as setup.xml lists them.
/// False when a folder can't be made.
bool prepareStorage();

/// A newer client brings its own settings; the user's phone, name and enterprise code stay.
void mergeSettings();

}  // namespace StartUpFiles
