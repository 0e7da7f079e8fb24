// What the client's own code calls properties of a style by.
#pragma once

#include <string_view>

/// "display" in a script's style object, as View::setCssStyleFromJS gets it.
constexpr int StyleCodeDisplay = 49;

/// In the style of what lies in a closed fold: it isn't shown, whatever its "display" says or scripts make of
/// that meanwhile. No page can write this name.
constexpr std::string_view ClosedFold = ":fold";
