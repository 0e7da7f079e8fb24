#include "html/view/bars/cells/BarEntry.h"

#include "markup/AttributeSet.h"
#include "os/utils/Encodings.h"

BarEntry::BarEntry(View& bar, const AttributeSet& attributes)
    : id(attributes.getAttribute_Str(AttrId, "")),
      name(attributes.getAttribute_Str(AttrName, "")),
      text(attributes.getAttribute_Str(AttrText, "")),
      href(attributes.getAttribute_Str(AttrHref, "")),
      target(attributes.getAttribute_Str(AttrTarget, "")),
      bindPage(attributes.getAttribute_Str(AttrBindpage, "")),
      iconPath(attributes.getAttribute_Str(AttrIcon, "")),
      clickIconPath(attributes.getAttribute_Str(AttrClickicon, "")),
      currentIconPath(attributes.getAttribute_Str(AttrCurrenticon, "")),
      tipText(attributes.getAttribute_Str(AttrTiptext, "")),
      showTip(attributes.getAttribute_Bool(AttrIsshowtip, false)),
      selected(attributes.getAttribute_Bool(AttrSelected, false)) {
    looks.loadIcons(bar, iconPath, clickIconPath, currentIconPath);
}

void BarEntry::setIsShowTip(bool isShown) {
    showTip = isShown;
    if (cell) cell->drawTip(showTip, tipText->str());
}

void BarEntry::setTipText(const JRef<String*>& newText) {
    tipText = newText;
    setIsShowTip(showTip);
}

std::string BarEntry::attributeText(const char* attribute, const JRef<String*>& value) {
    return std::string(attribute) + "=\"" + Utils::escapexml(value)->str() + "\" ";
}

std::string BarEntry::optionalText(const char* attribute, const JRef<String*>& value) {
    return isEmpty(value) ? "" : attributeText(attribute, value);
}

std::string BarEntry::flagText(const char* attribute, bool isSet) {
    return isSet ? attributeText(attribute, newString("true")) : "";
}

std::string BarEntry::tipPageAndIconsText() const {
    return flagText("isshowtip", showTip) + optionalText("tiptext", tipText) +
           optionalText("bindpage", bindPage) + optionalText("icon", iconPath) +
           optionalText("clickicon", clickIconPath) + optionalText("currenticon", currentIconPath);
}
