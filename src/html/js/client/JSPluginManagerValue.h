// "PluginManager" of every page, and the "PluginInfo" objects that it hands out: the descriptions of the
// native plug-ins. Each plug-in has a folder with a config.xml below "natives" in the bundle.
#pragma once

#include "html/js/engine/ScriptClass.h"

class PluginInfo : public Object {
  public:
    std::string version, type, factoryname, description, date;
    std::string vendor, url, email;

    static const ScriptClass pluginInfoClass_;
};

class JSPluginManagerValue : public Object {
  public:
    /// Read anew at each call. A description that can't be read is left out.
    static std::vector<JRef<PluginInfo*>> getAllPluginInfos();

    static const ScriptClass pluginManagerClass_;
};
