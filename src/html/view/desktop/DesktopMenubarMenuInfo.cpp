#include "html/view/desktop/DesktopMenubarMenuInfo.h"

#include "html/view/core/View.h"
#include "markup/Element.h"

DesktopMenu DesktopMenubarMenuInfo::parseXmlData(const Element& parent, View& launcher) {
    DesktopMenu entries;
    for (int i = 0; i < parent.getElementCount(); ++i) {
        const Element& child = *parent.getElement(i);
        const auto picture = [&](int attribute) {
            return launcher.getJImage(child.getAttribute(attribute)->c_str(), false);
        };
        entries.push_back({child.getAttribute(AttrHref), picture(AttrImg), picture(AttrFocussrc),
                           child.getAttribute(AttrCaption)->str(), parseXmlData(child, launcher)});
    }
    return entries;
}
