// The desktop's screen saver, which stands in for the timer that darkens an idle device.
#pragma once

/// Holds the screen saver back, or lets it come again. Does nothing without a desktop.
void keepScreenAwake(bool awake);
