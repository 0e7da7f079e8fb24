#include "html/css/SkinManager.h"

#include <map>
#include <string_view>

#include "html/css/StyleData.h"
#include "html/view/core/View.h"
#include "html/view/text/TextStyle.h"
#include "markup/ControlType.h"
#include "markup/Element.h"
#include "markup/HtmlConst.h"
#include "os/base/Logger.h"
#include "os/utils/Paths.h"
#include "os/xml/DomParser.h"
#include "view/window/WinManagerModule.h"
#include "view/window/Window.h"

namespace {
JRef<SkinManager*> manager;

/// Kinds of control whose name in a theme file is not the name of a tag, or means another one there.
constexpr std::pair<std::string_view, int> controlNames[] = {
    {"a", SkinLink},
    {"label", SkinLink},
    {"button", SkinButton},
    {"text", SkinText},
    {"password", SkinText},
    {"autocompletetext", SkinAutoCompleteText},
    {"decode", SkinDecode},
    {"textarea", SkinTextArea},
    {"checkbox", SkinCheckBox},
    {"radio", SkinRadio},
    {"file", SkinFile},
    {"camera", SkinCamera},
    {"record", SkinRecord},
    {"date", SkinDate},
    {"time", SkinTime},
    {"popmenu", SkinPopMenu},
    {"listitem-one", SkinListItemOne},
    {"listitem-two", SkinListItemTwo},
    {"listitem-checkbox", SkinListItemCheckBox},
    {"alert", SkinAlert},
};

/// Controls of one tag that look unlike each other.
constexpr struct TypedControl {
    int tag;
    const char* type;
    int skin;
} typedControls[] = {
    {TagInput, "text", SkinText},
    {TagInput, "password", SkinText},
    {TagInput, "autocompletetext", SkinAutoCompleteText},
    {TagInput, "button", SkinButton},
    {TagInput, "submit", SkinButton},
    {TagInput, "reset", SkinButton},
    {TagInput, "checkbox", SkinCheckBox},
    {TagInput, "radio", SkinRadio},
    {TagInput, "file", SkinFile},
    {TagInput, "camera", SkinCamera},
    {TagInput, "record", SkinRecord},
    {TagInput, "decode", SkinDecode},
    {TagObject, "date", SkinDate},
    {TagObject, "time", SkinTime},
    {TagListitem, "oneline", SkinListItemOne},
    {TagListitem, "twoline", SkinListItemTwo},
};

int skinNamed(std::string_view name) {
    for (const auto& [known, type] : controlNames) {
        if (name == known) return type;
    }
    return HtmlConst::tagId(name);
}

/// What a control looks like when neither theme nor page say anything, beyond what the control itself knows.
struct BuiltInProperty {
    std::initializer_list<int> controlTypes;
    const char* name;
    const char* value;
};
const BuiltInProperty builtInProperties[] = {
    // Without a colour these would paint black.
    {{TagBody, TagHeader, TagFooter, TagLeftcontainer, TagRightcontainer}, "background-color", "#f7f7f7"},
    {{SkinButton}, "padding", "12dp 16dp 12dp 16dp"},
    {{TagSelect, TagEselect, TagHandsign, TagHandwriting, SkinText, SkinAutoCompleteText, SkinDecode,
      SkinTextArea, SkinFile, SkinCamera, SkinRecord, SkinDate, SkinTime},
     "padding",
     "12dp 8dp 12dp 8dp"},
    {{TagTree}, "color", "#333333"},
    {{TagTree}, "color-focus", "#2f7de1"},
    {{SkinListItemOne, SkinListItemTwo}, "padding", "8dp 16dp 8dp 16dp"},
    {{SkinListItemOne, SkinListItemTwo, TagFilebrowser}, "background-click-color", "#e8f0fc"},
    {{SkinListItemOne, SkinListItemTwo, TagFilebrowser}, "border-color", "#e3e8ee"},
    {{SkinListItemOne, SkinListItemTwo, TagFilebrowser}, "color", "#26323f"},
    {{SkinListItemOne, SkinListItemTwo, TagFilebrowser}, "sndcolor", "#6b7785"},
    {{SkinListItemOne, SkinListItemTwo}, "rcolor", "#6b7785"},
    {{TagFilebrowser}, "background-color", "#ffffff"},
    {{TagFilebrowser}, "select-background-color", "#f3f5f8"},
    {{TagFilebrowser}, "select-border-radius", "8dp"},
    {{TagFilebrowser}, "back-border-radius", "8dp"},
    {{TagFilebrowser}, "back-button-background-color", "#ffffff"},
    {{TagFilebrowser}, "back-border-color", "#cbd3dd"},
    {{TagTitlebar, TagTitle}, "background-color", "#333333"},
    {{SkinPopMenu}, "background-color", "rgb(255,255,255)"},
    {{SkinPopMenu}, "background-click-color", "#e8f0fc"},
    {{SkinPopMenu}, "background-selected-color", "#e8f0fc"},
    {{SkinPopMenu, TagToast}, "font-size", "18dp"},
    {{TagToast}, "padding", "10dp 16dp 10dp 16dp"},
    {{TagToast}, "border-radius", "8dp"},
    {{TagToast}, "border-size", "0"},
};

JRef<ThemeInfo*> builtInTheme() {
    JRef<ThemeInfo*> theme = new ThemeInfo;
    // Every control has a skin, so that no view has to look for one that isn't there.
    for (int type = 0; type < TagCount; ++type) theme->skins[type] = new SkinInfo(type);
    for (const BuiltInProperty& property : builtInProperties) {
        for (const int type : property.controlTypes) {
            theme->skins[type]->style.put(std::string_view(property.name), property.value);
        }
    }
    return theme;
}

JRef<ThemeInfo*> copyOf(const JRef<ThemeInfo*>& theme) {
    JRef<ThemeInfo*> copy = new ThemeInfo;
    if (!theme) return copy;
    for (const auto& [type, skin] : theme->skins) {
        JRef<SkinInfo*> own = new SkinInfo(type);
        own->style = skin->style;
        own->classStyles = skin->classStyles;
        copy->skins[type] = own;
    }
    return copy;
}

void addAttributes(DomElement& from, StyleMap& into) {
    ArrayList names;
    from.attributes.keys(names);
    // Sorted, "margin" comes before the single sides, which it would replace.
    std::map<std::string, JRef<String*>> styles;
    for (int i = 0; i < names.length(); ++i) {
        const JRef<String*> name = names.at<String*>(i);
        styles[name->toLowerCase()->str()] = from.getAttribute(name);
    }
    for (const auto& [name, value] : styles) into.put(newString(name), value);
}

/// One element of a theme file: a control with its properties, and below it those for single classes. False
/// when there is no such control.
bool readControl(DomElement& control, ThemeInfo& theme) {
    const int type = skinNamed(control.getName()->toLowerCase()->str());
    if (type < 0) return false;
    JRef<SkinInfo*>& skin = theme.skins[type];
    if (!skin) skin = new SkinInfo(type);
    if (type == SkinPopMenu && !isEmpty(control.getAttribute("background-color"))) {
        // The built-in shades of a pressed and a chosen row go with the built-in ground only.
        skin->style.remove("background-click-color");
        skin->style.remove("background-selected-color");
    }
    addAttributes(control, skin->style);
    const JRef<ArrayList*> classes = control.selectChildNodes("class");
    for (int i = 0; i < classes->length(); ++i) {
        DomElement* entry = classes->at<DomElement*>(i);
        const JRef<String*> name = entry->getAttribute("name");
        if (isEmpty(name)) continue;
        StyleMap& properties = skin->classStyles[name->str()];
        addAttributes(*entry, properties);
        properties.remove("name");
    }
    return true;
}

}  // namespace

SkinManager* SkinManager::getInstance() {
    if (!manager) {
        manager = new SkinManager;
        manager->loadSkin();
    }
    return manager.get();
}

void SkinManager::releaseInstance() {
    manager = nullptr;
}

void SkinManager::loadSkin() {
    // The density may have changed: lengths and fonts are read from the texts again.
    StyleData::forgetLengths();
    TextStyle::stylesHaveChanged();
    theme_ = builtInTheme();
    oldTheme_ = builtInTheme();
}

JRef<ThemeInfo*> SkinManager::getGlobalThemeInfo() const {
    return copyOf(theme_);
}

JRef<ThemeInfo*> SkinManager::getOldGloablThemeInfo() const {
    return copyOf(oldTheme_);
}

void SkinManager::loadAppTheme(const JRef<String*>& appId, const JRef<String*>& themeName,
                               const JRef<ThemeInfo*>& theme, int) {
    if (!theme || !Utils::isSingleName(appId) || !Utils::isSingleName(themeName)) return;
    const std::string file = "apps/" + appId->str() + "/theme/" + themeName->str() + "/cdf.xml";
    const JRef<DomElement*> root = DomParser::parseXmlFile(Utils::getFilePath(file.c_str()));
    if (!root) {
        KEST_LOG(LogWarn, "The theme %s can't be read", file.c_str());
        return;
    }
    for (int i = 0; i < root->children.length(); ++i) {
        DomElement* child = root->children.at<DomElement*>(i);
        if (child->getName()->equals("download")) {
            addAttributes(*child, theme->downloads);
        } else if (!readControl(*child, *theme)) {
            KEST_LOG(LogWarn, "%s: there is no control \"%s\"", file.c_str(), child->getName()->c_str());
        }
    }
}

JRef<SkinInfo*> SkinManager::getControlSkinInfo(int controlType, const JRef<String*>& appId) const {
    const WinManagerModule* windows = isEmpty(appId) ? nullptr : WinManagerModule::instance();
    const JRef<Window*> window = windows ? windows->findWindow(appId) : nullptr;
    const JRef<SkinInfo*> skin = window && window->themeInfo ? window->themeInfo->get(controlType) : nullptr;
    return skin ? skin : theme_->get(controlType);
}

int SkinManager::getTagid(View* view, int type) const {
    if (type != -1 || !view) return type;
    const int tag = view->getTagType();
    const JRef<String*> kind = controlTypeOf(tag, *view->getAttributes());
    for (const TypedControl& control : typedControls)
        if (control.tag == tag && kind->equals(control.type)) return control.skin;
    switch (tag) {
        case TagTextarea:
            return SkinTextArea;
        case TagLabel:
            return SkinLink;
        case TagInline:
            return view->element->fontTagId == TagA ? int(SkinLink) : tag;
        default:
            return tag;
    }
}
