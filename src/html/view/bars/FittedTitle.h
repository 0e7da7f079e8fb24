// The texts of a page's bar, as far as they fit.
#pragma once

#include "os/base/String.h"

class Font;

/// The title itself, or its beginning and an ellipsis where it is wider than that.
JRef<String*> fittedTitle(const JRef<String*>& title, Font& font, int width);
