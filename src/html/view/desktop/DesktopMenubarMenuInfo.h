// An entry of the launcher's bar, or of the panel that such an entry opens.
#pragma once

#include <vector>

#include "os/image/ImageExt.h"

class Element;
class View;
struct DesktopMenubarMenuInfo;

using DesktopMenu = std::vector<DesktopMenubarMenuInfo>;

struct DesktopMenubarMenuInfo {
    JRef<String*> scriptStr;
    JRef<ImageExt*> image;
    JRef<ImageExt*> pressedImage;
    std::string caption;  // under the picture, which is smaller then
    DesktopMenu menuArray;

    /// One for each child of the element, whatever its tag.
    static DesktopMenu parseXmlData(const Element& parent, View& launcher);
};
