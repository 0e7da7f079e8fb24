// A list of choices as a pop-up page in the middle of the screen: a title and one "menuitem" row for each
// Option. The view that opens it gets a PopupFinishEvent with the index of the row that was chosen. It
// refuses the choice, and with it the row's link, by taking the event's value away.
#pragma once

#include <string>

#include "os/base/String.h"
#include "os/graphics/Geometry.h"

class ArrayList;
class Font;
class PopupPageEvent;
class View;

struct PopupMenu {
    JRef<String*> title;  // empty: the usual "Please choose"
    std::string headerStyle = "margin:0;background-color:transparent;border-size:0";
    std::string bodyStyle = "background-color:transparent;margin:0;padding:0;border-size:0";
    JRef<String*> titleBorderColor;
    bool multiple = false;      // all captions may take several lines
    bool hidesRows = true;      // options whose display flag is off take no room
    bool isLowerLevel = false;  // none of the rows is an option of the opener: their index is -1

    /// The page for a list of Option, those below them included.
    JRef<String*> markup(const ArrayList& options) const;

    /// The request for such a page, to be sent to the window module. Of Utils::getPopPageRect the size
    /// counts.
    static PopupPageEvent* request(View& opener, const JRef<String*>& markup, RectExt rect);
    /// A length as a style has to say it: other units would be scaled again.
    static std::string inDp(int pixels);
    /// How many options of the list have their display flag on.
    static int shownCount(const ArrayList& options);
    /// What a caption of several lines adds to the height of its row in a pop-up of that width.
    static int extraRowHeight(Font& font, const JRef<String*>& caption, int popupWidth);
};
