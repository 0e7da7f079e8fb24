// Joins the tables of the native screens. Each feature folder has one, in its XxxScreenTable.cpp.
#pragma once

#include "view/screens/Screens.h"

Screens::Table desktopScreens();
Screens::Table handWritingScreens();
Screens::Table lockScreens();
Screens::Table manageScreens();
Screens::Table padScreens();
Screens::Table phoneScreens();
Screens::Table voiceScreens();
Screens::Table photoScreens();
Screens::Table scannerScreens();
Screens::Table contactScreens();
Screens::Table storeScreens();
Screens::Table wifiScreens();

/// What a tablet starts with: a home screen that leads to a side menu, or a desktop with a control panel.
enum class TabletShell { Menu, Desktop };
void chooseTabletShell(TabletShell shell);

/// Called once, before the engine starts.
void installScreens();
