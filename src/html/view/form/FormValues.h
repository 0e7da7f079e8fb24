// Files among the values of a form. A file's value reads "tempfilepath:PATH", but only one that a control has
// added with putFile counts as a file: the same text typed by a user or written by a server stays a text.
#pragma once

#include <optional>
#include <string>

#include "html/view/form/Field.h"
#include "os/base/LinkerHashMap.h"
#include "os/base/String.h"

class View;

namespace FormValues {

/// An empty path stands for a file control in which nothing is chosen.
void putFile(LinkerHashMap& values, const JRef<String*>& name, const std::string& path);
/// What a ticked box sends. A page of the app gets one value for each name: there those of one name are
/// joined by "&".
void putTicked(LinkerHashMap& values, const View& box, const JRef<String*>& name, const JRef<String*>& value);
/// The path of the file at that place of the values; none for a text.
std::optional<std::string> fileAt(const LinkerHashMap& values, int index);
/// Whether a page of the app may name the file for upload: it lies in the storage root, and neither among the
/// client's settings and databases nor in the folder of another app.
bool mayBeNamedByPage(const std::string& path, const JRef<String*>& appId);

// ---- For drafts
/// A value that may name a file for upload, with that file.
KeptValue kept(const JRef<String*>& value, const JRef<String*>& appId);
/// The same value; the file may lie elsewhere now.
JRef<String*> valueOf(const KeptValue& kept);

}  // namespace FormValues
