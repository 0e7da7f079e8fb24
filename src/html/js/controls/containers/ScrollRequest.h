// What scripts ask for with scrollTo, scrollBy and scrollToCtrl, be it of the whole page or of one container.
#pragma once

#include "event/ScrollPageEvent.h"

/// The text is a position ("top", "middle", "bottom" or an offset), a distance or the id of a control, by the
/// type. Null for an empty text: nothing scrolls.
ScrollPageEvent* newScrollRequest(ScrollPageType type, const JRef<String*>& text);
