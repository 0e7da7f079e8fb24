#include "html/view/menus/MenuPlacement.h"

#include <algorithm>

#include "os/utils/Sizes.h"

using Utils::getPixelByDp;

static int leftEdge(const MenuSurroundings& around) {
    const RectExt& page = around.page;
    const int width = around.menuWidth, margin = getPixelByDp(2);
    const int anchorMiddle = around.anchor.x + around.anchor.width / 2;
    int x = (width > page.width / 2 ? page.x + page.width / 2 : anchorMiddle) - width / 2;
    // The pointer has to meet the menu.
    if (x > anchorMiddle) x = around.anchor.x;
    if (x + width < anchorMiddle) x = anchorMiddle - width / 2 + 2 * margin;
    if (x + width > page.x + page.width) x = page.x + page.width - width - margin;
    return std::max(x, page.x + margin);
}

MenuPlacement placeMenu(const MenuSurroundings& around) {
    const RectExt& anchor = around.anchor;
    const int pointerLength = getPixelByDp(5), below = anchor.y + anchor.height;
    const int roomAbove = anchor.y - pointerLength - around.topInset;
    const int roomBelow = around.topInset + around.screenHeight - below - pointerLength;
    const int room = std::max(roomAbove, roomBelow);
    if (anchor.height > 0 && room < around.menuHeight && room < around.screenHeight / 3) {
        // One that fills the screen leaves no room beside it: the menu comes from its middle.
        const int top = std::max(anchor.y, around.topInset), bottom = std::min(below, around.screenHeight);
        MenuSurroundings middle = around;
        middle.anchor.y = (top + bottom) / 2;
        middle.anchor.height = 0;
        return placeMenu(middle);
    }

    MenuPlacement place;
    place.isAbove = 2 * below >= around.screenHeight && around.menuHeight <= roomAbove;
    // With more options than either side can show it takes the larger one, and scrolls.
    if (around.menuHeight > roomBelow && roomAbove > roomBelow) place.isAbove = true;
    const int height = std::min(around.menuHeight, std::max(0, place.isAbove ? roomAbove : roomBelow));
    place.pointer.set(anchor.x, place.isAbove ? anchor.y - pointerLength : below, anchor.width,
                      getPixelByDp(8));
    place.menu.set(leftEdge(around),
                   place.isAbove ? anchor.y - pointerLength - height : below + pointerLength,
                   around.menuWidth, height);
    return place;
}
