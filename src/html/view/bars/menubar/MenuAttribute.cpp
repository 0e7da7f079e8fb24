#include "html/view/bars/menubar/MenuAttribute.h"

std::string SubMenuAttribute::getSubMenuAttr(const JRef<String*>& style) const {
    return optionalText("id", id) + optionalText("name", name) + optionalText("style", style) +
           optionalText("href", href) + optionalText("text", text) + tipPageAndIconsText() +
           flagText("selected", selected) + attributeText("target", target);
}

std::string MenuAttribute::toMarkup() const {
    std::string markup = "<menu " + getSubMenuAttr(style);
    if (subMenus.empty()) return markup + "/>\r\n";
    markup += ">\r\n";
    for (const JRef<SubMenuAttribute*>& subMenu : subMenus) {
        markup += "\t<submenu " + subMenu->getSubMenuAttr() + "/>\r\n";
    }
    return markup + "</menu>\r\n";
}
