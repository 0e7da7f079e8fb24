// What kind of control an element is when its tag leaves that open: "input", "object", "listitem". Whoever
// makes, styles or scripts a control asks here.
#pragma once

#include "markup/AttributeSet.h"

/// The "type" in small letters, or the one that such a tag has without it.
JRef<String*> controlTypeOf(int tag, const AttributeSet& attributes);
