// The user's album: the machine's folder for pictures. Headless it is "Album" in the documents folder.
#pragma once

#include <string>

class UIImage;

namespace PhotoAlbum {

std::string folder();
/// Adds a picture under a name of its own. False when it can't be written.
bool add(const UIImage& picture);

}  // namespace PhotoAlbum
