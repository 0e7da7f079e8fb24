// Whether a file that has come is what was asked for: a program that has failed writes its own words in place
// of it, and its server calls that a success.
#pragma once

#include <string>

namespace ReceivedFile {

/// Posted after a script has fetched files, or removed the downloads.
inline constexpr const char* ByScript = "FilesReceivedByScript";

/// Surely no document: one without its end, or words that a program has written in place of a kind that is
/// never text. Whatever else it holds may be one, with a password or from an older program.
bool isFailure(const std::string& kind, const std::string& path);
/// Whether the page of a login has come in place of the file of that name, or where its kind is never text
/// any page or refusal.
bool isMessage(const std::string& name, const std::string& path);
/// Whether such a one would take the place of a file that is there.
bool wouldSpoil(const std::string& place, const std::string& path);

}  // namespace ReceivedFile
