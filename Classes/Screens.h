// Joins the tables of the native screens. Each feature folder has one, in its XxxScreenTable.cpp.
#pragma once

#include "view/screens/Screens.h"

Screens::Table manageScreens();
Screens::Table phoneScreens();

/// Called once, before the engine starts.
void installScreens();
