// The user's album: a folder, by default the machine's one for pictures. Headless it is "Album" in the
// documents folder.
#pragma once

#include <string>
#include <vector>

class UIImage;

namespace PhotoAlbum {

std::string folder();
/// Empty: the default again.
void setFolder(const std::string& folder);
/// The picture files in the folder and two levels below it, the newest first.
std::vector<std::string> photos();
/// Adds a picture under a name of its own: its file just as it is, if it has one. False when it can't be
/// written.
bool add(const UIImage& picture, const std::string& file = "");

}  // namespace PhotoAlbum
