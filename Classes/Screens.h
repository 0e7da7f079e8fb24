// The table of the native screens that the engine opens without knowing them.
#pragma once

/// Called once, before the engine starts.
void installScreens();
