// The picture that stands for a kind of file.
#pragma once

#include <string>

#include "os/base/JRef.h"

class ImageExt;
class View;

namespace FileIcons {

/// What follows the last dot of the file's name, in lower case; empty for a name like ".profile".
std::string typeOf(const std::string& path);
/// For an extension, or "dir": what the view's style names ("pdf_icon", "other_icon" ...), else the client's.
JRef<ImageExt*> iconFor(View& view, const std::string& type);

}  // namespace FileIcons
