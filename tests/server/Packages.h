// App packages, made from the folders of an app's versions when they are asked for: the whole app, or what
// has changed since the version that the client's manifest describes.
#pragma once

#include <map>
#include <string>
#include <vector>

namespace standin {

/// Path below the folder -> content.
using Files = std::map<std::string, std::string>;
Files readFolder(const std::string& folder);

/// A zip archive of the files, stored without compression.
std::string zip(const Files& files);

/// "MANIFEST.data": a line "digest path" for each file of the app.
std::string manifest(const Files& files);
std::string fullPackage(Files files);
/// Holds "diff.xml", the new manifest and every file that is new or different.
std::string difference(const std::string& oldManifest, const Files& files);

/// The names of an app's version folders, the oldest first.
std::vector<std::string> versions(const std::string& appFolder);

}  // namespace standin
