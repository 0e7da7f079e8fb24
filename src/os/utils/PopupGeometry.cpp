#include "os/utils/PopupGeometry.h"

#include <algorithm>
#include <functional>

#include "os/base/ArrayList.h"
#include "os/global/Global.h"
#include "os/utils/Colours.h"
#include "os/utils/Sizes.h"
#include "os/utils/Text.h"

namespace {

/// By the size: pages are laid out for a turn before the status bar has followed.
bool isLandscape() {
    const CGSize screen = Global::getGlobal()->getCurrentScreenSize();
    return screen.width > screen.height;
}

/// Goes through the pairs "key:value;key:value" until the call answers false.
void forEachPair(const JRef<String*>& style,
                 const std::function<bool(const String&, const JRef<String*>&)>& read) {
    if (isEmpty(style)) return;
    const JRef<ArrayList*> items = Utils::splitStr(style, ";");
    for (int i = 0; i < items->length(); ++i) {
        const JRef<ArrayList*> pair = Utils::splitStr(items->at<String*>(i), ":");
        if (pair->length() == 2 && !read(*pair->at<String*>(0)->trim(), pair->at<String*>(1)->trim())) return;
    }
}

bool has(const JRef<String*>& value, const char* word) {
    return value->indexOf(word) >= 0;
}

/// The two numbers of "(10,20)"; -1 for what is none.
void readPair(const JRef<String*>& value, int& x, int& y) {
    const int open = value->indexOf('('), close = value->indexOf(')');
    if (open < 0 || close < open) return;
    const JRef<String*> pair = value->substring(open + 1, close);
    const int comma = pair->indexOf(',');
    if (comma < 0) return;
    x = pair->substring(0, comma)->trim()->parseToInt(-1);
    y = pair->substring(comma + 1)->trim()->parseToInt(-1);
}

/// Pixels of so many dp, at least one.
int pixels(int dp) {
    return std::max(1, Utils::getPixelByDp(dp));
}

const char* const edges[] = {"left", "right", "top", "bottom"};

}  // namespace

void Utils::getPopPageAttributeByStyle(const JRef<String*>& style, JRef<String*>& location, int& x, int& y,
                                       bool& isRelative) {
    location = newString("normal");
    x = y = -1;
    isRelative = false;
    forEachPair(style, [&](const String& key, const JRef<String*>& value) {
        if (!key.equalsIgnoreCase("location")) return true;
        if (has(value, "relative")) {
            isRelative = true;
            return false;
        }
        for (const char* edge : edges) {
            if (!has(value, edge)) continue;
            location = newString(edge);
            return false;
        }
        if (!has(value, "owndefine")) return true;
        readPair(value, x, y);
        location = newString("owndefine");
        return false;
    });
}

void Utils::getPopPageAttributeByStyle(const JRef<String*>& style, bool isNewApp, bool isDp,
                                       PopPageStyle& into) {
    PopPageStyle result;
    result.opacity = into.opacity;
    result.backgroundColor = into.backgroundColor;
    result.openAnimation = into.openAnimation;
    result.closeAnimation = into.closeAnimation;
    const CGSize screen = Global::getGlobal()->getCurrentScreenSize();
    const auto size = [&](const JRef<String*>& value, double base) {
        return getSize(value, isNewApp, isDp, static_cast<int>(base));
    };
    // Of two opposite edges the start wins over an earlier end; a later end stands beside it.
    const auto place = [&](int PopPageStyle::*edge, int PopPageStyle::*cleared, const JRef<String*>& value) {
        result.x = result.y = -1;
        result.isRelative = false;
        result.location = newString("position");
        if (cleared) result.*cleared = -1;
        result.*edge = size(value, -1);
    };
    forEachPair(style, [&](const String& key, const JRef<String*>& value) {
        const auto is = [&key](const char* name) { return key.equalsIgnoreCase(name); };
        if (is("location")) {
            if (has(value, "relative")) result.isRelative = true, result.location = newString("relative");
            for (const char* edge : edges) {
                if (has(value, edge)) result.location = newString(edge);
            }
            if (has(value, "owndefine")) {
                readPair(value, result.x, result.y);
                result.location = newString("owndefine");
                return false;
            }
        } else if (is("lscreensize") || is("vscreensize")) {
            if (is("lscreensize") == isLandscape()) readPair(value, result.width, result.height);
        } else if (is("windowtype")) {
            result.isDialog = value->equalsIgnoreCase("dialog");
        } else if (is("left")) {
            place(&PopPageStyle::left, &PopPageStyle::right, value);
        } else if (is("right")) {
            place(&PopPageStyle::right, nullptr, value);
        } else if (is("top")) {
            place(&PopPageStyle::top, &PopPageStyle::bottom, value);
        } else if (is("bottom")) {
            place(&PopPageStyle::bottom, nullptr, value);
        } else if (is("width")) {
            result.width = size(value, screen.width);
        } else if (is("height")) {
            result.height = size(value, screen.height);
        } else if (is("opacity")) {
            result.opacity = value->parseToFloat(static_cast<float>(result.opacity));
        } else if (is("background-color")) {
            result.backgroundColor = parseColorStr(value, 0xFFF7F7F7);
        } else if (is("openanimation")) {
            result.openAnimation = parserAnimation(value, result.openAnimation);
        } else if (is("closeanimation")) {
            result.closeAnimation = parserAnimation(value, result.closeAnimation);
        }
        return true;
    });
    into = result;
}

int Utils::getPopPageDefaultWidth() {
    const double screen = Global::getGlobal()->getCurrentScreenSize().width;
    const bool lying = isLandscape();
    const int room = static_cast<int>(screen * (lying ? 0.75 : 1) - pixels(32));
    return std::min(room, pixels(lying ? 500 : 380));
}

RectExt Utils::getPopPageRect(int rows, bool unlimited) {
    const CGSize screen = Global::getGlobal()->getCurrentScreenSize();
    if (!unlimited) rows = std::min(rows, 4);
    const int width = getPopPageDefaultWidth(), height = pixels(48) * rows + pixels(40);
    return {static_cast<int>((screen.width - width) * 0.5), static_cast<int>((screen.height - height) * 0.5),
            width, height};
}

RectExt Utils::getCenterImageRect(const RectExt& box, int w, int h) {
    int width = w, height = h;
    if (w < h && box.height <= h) height = box.height, width = w * box.height / h;
    if (w >= h && w > 0 && box.width <= w) width = box.width, height = h * box.width / w;
    if (width > box.width && w > 0) width = box.width, height = box.width * h / w;
    if (height > box.height && h > 0) height = box.height, width = box.height * w / h;
    return {box.x + (box.width - width) / 2, box.y + (box.height - height) / 2, width, height};
}
