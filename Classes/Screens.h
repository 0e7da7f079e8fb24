// Joins the tables of the native screens. Each feature folder has one, in its XxxScreenTable.cpp.
#pragma once

#include "view/screens/Screens.h"

Screens::Table manageScreens();
Screens::Table phoneScreens();
Screens::Table photoScreens();
Screens::Table scannerScreens();

/// Called once, before the engine starts.
void installScreens();
