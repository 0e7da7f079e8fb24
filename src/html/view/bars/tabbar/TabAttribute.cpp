#include "html/view/bars/tabbar/TabAttribute.h"

#include "os/utils/Paths.h"

TabAttribute::TabAttribute(View& bar, const AttributeSet& attributes) : BarEntry(bar, attributes) {
    target = Utils::getTargetType(char(Utils::getTarget(target)));
}

std::string TabAttribute::toMarkup(bool isSelected) const {
    return "<tab " + optionalText("id", id) + optionalText("text", text) + optionalText("href", href) +
           tipPageAndIconsText() + attributeText("target", target) + flagText("selected", isSelected) +
           "/>\r\n";
}
