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
/// dictionary takes the place of a damaged one at once, and is the answer then.
PropertyList readDictionary(const std::string& path, const std::string& meaning,
                            const PropertyList& fresh = {});

/// "x.plist" goes on as "x.plist.damaged", and the journal of a database with it.
void setAside(const std::string& path, const std::string& meaning);

/// Another sentence for him, for when the client's files can't be kept at all.
void tell(const std::string& meaning);

/// Brings the sentences to the user, each once; also those from before there was a way to tell them. It is
/// called on the main thread.
void setTeller(std::function<void(const std::string& text)> teller);

}  // namespace DamagedFiles
