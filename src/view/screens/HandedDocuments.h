// Copies of documents that other programs have opened. What somebody changes in one is his: it comes to the
// download folder, and he is told; if he saves it again, there is still one file. The others go after a day,
// and later if a program still has them open for writing.
#pragma once

#include <string>

namespace HandedDocuments {

/// A copy to hand over, under that name; empty when there is no room for it.
std::string copyOf(const std::string& file, const std::string& name);

/// Looks through the copies: before a document is opened, when the client starts, and whenever somebody looks
/// for files or sends them. Not each time that the user comes back to the client: he may be in the middle of
/// a letter.
void keepChanged(bool tellsUser = true);

}  // namespace HandedDocuments
