// Numbers of properties in a script's style object, as View::setCssStyleFromJS gets them.
#pragma once

constexpr int StyleCodeDisplay = 49;
