// One picture of the album for a script, as a JPEG file in data/tmp.
#pragma once

#include "html/js/engine/ScriptValue.h"

class HtmlPage;

namespace photo {

/// Lets the user pick. The function, which may be missing, gets the file's whole path; it hears nothing when
/// the user gives up. A width above 0 is that of the file's picture.
void show(HtmlPage& asker, const ScriptObject& callback, int width);

}  // namespace photo
