// What the client keeps for its user and can't read any more. The file is set aside under another name, where
// somebody may still get at what is in it, and the user is told in one sentence what that means for him. The
// client works on with a fresh file. A missing file is no damaged one.
#pragma once

#include <functional>
#include <string>

#include "platform/device/PropertyList.h"

namespace DamagedFiles {

/// The dictionary in a file of the client's own; none when it is missing, or damaged and therefore set aside.
/// `meaning` is the key of the sentence for the user, "" where the loss means nothing to him. A fresh
/// dictionary takes the place of a damaged one at once, and is the answer then, as it is for one that merely
/// can't be read now.
PropertyList readDictionary(const std::string& path, const std::string& meaning,
                            const PropertyList& fresh = {});

/// The same for a list.
PropertyList readArray(const std::string& path, const std::string& meaning);

/// Whether something lies there that nobody can read, such as a folder. A file that merely can't be read now,
/// as the process has run out of open files or memory, is sound.
bool isClosed(const std::string& path);

/// Whether the file could be neither read nor set aside. Nothing is written over it then in this run.
bool isHeld(const std::string& path);

/// "x.plist" goes on as "x.plist.damaged", and the journal of a database with it.
void setAside(const std::string& path, const std::string& meaning);

/// Removes what was set aside of the file, as it may still hold secrets.
void forget(const std::string& path);

/// Another sentence for him: the key of a text, or the text itself.
void tell(const std::string& meaning);

/// Brings the sentences to the user, each once; also those from before there was a way to tell them. It is
/// called on the main thread.
void setTeller(std::function<void(const std::string& text)> teller);

}  // namespace DamagedFiles
