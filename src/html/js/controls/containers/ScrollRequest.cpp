#include "html/js/controls/containers/ScrollRequest.h"

#include "os/utils/Text.h"

ScrollPageEvent* newScrollRequest(ScrollPageType type, const JRef<String*>& text) {
    if (isEmpty(text)) return nullptr;
    auto* event = new ScrollPageEvent;
    event->scrollType = type;
    if (type == ScrollToControl) {
        event->ctrlId = text;
    } else if (type == ScrollByAmount) {
        event->scrollValue = Utils::parseToInt(text, 0);
    } else if (text->equalsIgnoreCase("top")) {
        event->scrollPosition = ScrollPageTop;
    } else if (text->equalsIgnoreCase("middle")) {
        event->scrollPosition = ScrollPageMiddle;
    } else if (text->equalsIgnoreCase("bottom")) {
        event->scrollPosition = ScrollPageBottom;
    } else {
        event->scrollValue = std::max(0, Utils::parseToInt(text, 0));
    }
    return event;
}
