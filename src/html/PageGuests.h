// What pages have opened beside themselves: boxes, questions, choosers, cameras, panels, recordings. They end
// with their page, for nobody would hear their answer. What must outlive its page isn't put on this list.
#pragma once

#include <functional>

#include "platform/loop/RunLoop.h"

class HtmlPage;

namespace PageGuests {

/// `leave` takes the guest away when the page closes, or at once when it has closed meanwhile. A guest
/// belongs to the page that has asked for it last; without a page it is nobody's.
void add(HtmlPage* page, const RunLoop::Target& guest, std::function<void()> leave);
/// For whatever closes a page, or begins its scripts anew.
void endOf(const HtmlPage& page);
/// Time passes while the user is asked for access to the camera.
bool hasClosed(const HtmlPage* page);

}  // namespace PageGuests
