// Destroying the client's data when the platform server orders it.
#pragma once

namespace Utils {

/// Makes the storage root when there is none, and marks a new or empty one as the client's own: only such a
/// folder is ever wiped. The client calls it at start.
void claimStorageRoot();
/// From here on the wipe is owed: whatever ends the client, the next start goes on with it. Like the wipe
/// itself it touches only a folder that was marked.
void beginWipe();
/// Removes the kept passwords and everything below the storage root, databases first; links are removed,
/// never followed. False when something of the user's stayed, or when the folder was never marked: then
/// nothing is touched.
bool doSomethingWhileReciveBomb();
/// Whether a wipe began and did not finish.
bool checkIsVantroBeenDestroyed();

}  // namespace Utils
