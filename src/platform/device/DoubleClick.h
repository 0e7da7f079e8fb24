// How many seconds the desktop gives a double click, from press to press. Who clicks slowly may have set
// more.
#pragma once

double doubleClickTime();
