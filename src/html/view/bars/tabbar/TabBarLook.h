// How a tab bar looks as a whole; what differs between a tab's states stands in its record.
#pragma once

#include "os/image/ImageExt.h"

enum TABLETYPE {
    TabTrapezium = 0,  // like index cards, the current one open to what lies below
    TabRect = 1,       // in one rounded frame
    TabSlide = 2       // flat, with a line that slides under the current one
};

enum TABSHOWTYPE { TabText = 0, TabIconLeft = 1, TabIconAbove = 2 };

struct TabBarLook {
    TABLETYPE tabType = TabTrapezium;
    TABSHOWTYPE showType = TabText;
    int columns = 3;            // so many tabs share the bar's width; more are scrolled to
    bool showsPrompts = false;  // arrows at the edges beyond which more tabs lie
    unsigned backgroundColor = 0;
    unsigned tabBackgroundColor = 0;
    unsigned borderColor = 0;
    unsigned borderCurrentColor = 0;
    unsigned markerColor = 0;  // of the sliding line
    JRef<ImageExt*> backgroundImage;
    JRef<ImageExt*> leftPromptIcon;
    JRef<ImageExt*> rightPromptIcon;
};
