#include "html/js/client/JSPluginManagerValue.h"

#include "html/js/FieldRows.h"
#include "os/utils/Files.h"
#include "os/xml/DomElement.h"
#include "os/xml/DomParser.h"
#include "platform/device/NSBundle.h"
#include "platform/device/NSString.h"

using enum ScriptProperty::Access;
using FieldRows::shown;

namespace {

JRef<PluginInfo*> describedBy(const DomElement& root) {
    const auto text = [&root](const char* name) {
        const JRef<DomElement*> element = root.selectChildNode(name);
        return element ? NSString::trim(element->getText()->str()) : std::string();
    };
    const JRef<PluginInfo*> plugin = new PluginInfo;
    plugin->version = text("version");
    plugin->type = text("type");
    plugin->factoryname = text("factoryname");
    plugin->description = text("description");
    plugin->date = text("date");
    plugin->vendor = text("vendor");
    if (const JRef<DomElement*> vendor = root.selectChildNode("vendor")) {
        plugin->url = vendor->getAttribute("url")->str();
        plugin->email = vendor->getAttribute("email")->str();
    }
    return plugin;
}

ScriptValue allPlugins(ScriptCall&) {
    ScriptValue::List infos;
    for (const JRef<PluginInfo*>& plugin : JSPluginManagerValue::getAllPluginInfos())
        infos.push_back(PluginInfo::pluginInfoClass_.of(plugin));
    return infos;
}

ScriptValue pluginOfType(ScriptCall& call) {
    const JRef<String*> type = call.text(0, 1);
    for (const JRef<PluginInfo*>& plugin : JSPluginManagerValue::getAllPluginInfos())
        if (type->equalsIgnoreCase(plugin->type.c_str())) return PluginInfo::pluginInfoClass_.of(plugin);
    return nullptr;
}

}  // namespace

std::vector<JRef<PluginInfo*>> JSPluginManagerValue::getAllPluginInfos() {
    const NSBundle& bundle = NSBundle::mainBundle();
    std::vector<JRef<PluginInfo*>> plugins;
    for (const std::string& folder : bundle.contentsOfFolder("natives")) {
        const auto file = bundle.pathForResource("natives/" + folder + "/config.xml");
        const JRef<DomElement*> root =
            file ? DomParser::parseXmlText(Utils::readTxtFile(newString(*file))) : nullptr;
        if (root) plugins.push_back(describedBy(*root));
    }
    return plugins;
}

const ScriptClass JSPluginManagerValue::pluginManagerClass_{
    .name = "PluginManager",
    .methods = {{"getPluginInfos() -> PluginInfo[]", allPlugins},
                {"PluginInfogetPluginInfo(type) -> PluginInfo or null", pluginOfType}},
};

const ScriptClass PluginInfo::pluginInfoClass_{
    .name = "PluginInfo",
    .construct = [](ScriptCall&) { return new PluginInfo; },
    .properties =
        {
            shown<&PluginInfo::version>("version", 0),
            shown<&PluginInfo::type>("type", 1),
            shown<&PluginInfo::factoryname>("factoryname // as a native component names it", 2),
            shown<&PluginInfo::description>("description", 3),
            shown<&PluginInfo::date>("date", 4),
            shown<&PluginInfo::vendor>("vendor", 5),
            shown<&PluginInfo::url>("url", 6),
            shown<&PluginInfo::email>("email", 7),
            {"objName", 8, ReadOnly, "plugininfo"},
        },
};
