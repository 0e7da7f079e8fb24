#pragma once

/// Without a screen nobody sits at the machine: its speakers and its user's folders are left alone.
bool isHeadless();
