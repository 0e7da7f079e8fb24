// What every user of Qt's media classes does first.
#pragma once

/// Chooses the backend that brings its own decoders; the other one needs plug-ins that may be missing.
void prepareQtMedia();

/// Without a screen nobody sits at the machine: its speakers and its user's folders are left alone.
bool isHeadless();
