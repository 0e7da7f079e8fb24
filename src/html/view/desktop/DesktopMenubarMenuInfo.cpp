#include "html/view/desktop/DesktopMenubarMenuInfo.h"

#include "html/PageLinks.h"
#include "markup/Element.h"

DesktopMenu DesktopMenubarMenuInfo::parseXmlData(const Element& parent) {
    DesktopMenu entries;
    for (int i = 0; i < parent.getElementCount(); ++i) {
        const Element& child = *parent.getElement(i);
        const auto text = [&child](int attribute) {
            return child.getAttributes()->getAttribute_Str(attribute, "");
        };
        const auto picture = [&text](int attribute) -> JRef<ImageExt*> {
            if (isEmpty(text(attribute))) return nullptr;
            return ImageExt::LoadImageFromFile(Utils::getAbsolutionPath(text(attribute), nullptr));
        };
        entries.push_back({text(AttrHref), picture(AttrImg), picture(AttrFocussrc), text(AttrCaption)->str(),
                           parseXmlData(child)});
    }
    return entries;
}
