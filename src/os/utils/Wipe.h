// Destroying the client's data when the platform server orders it.
#pragma once

namespace Utils {

/// Removes everything below the storage root and leaves an empty one. Only a folder that the client itself
/// marked as its root is touched, and links in it are removed, never followed. False when something stayed.
bool doSomethingWhileReciveBomb();
/// Whether a wipe began and did not finish.
bool checkIsVantroBeenDestroyed();

}  // namespace Utils
