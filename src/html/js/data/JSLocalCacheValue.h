// The local cache of a page: named texts and lists that its scripts share with the web pages embedded in it.
// It lives with the page.
#pragma once

#include "html/js/dom/JSCtrlValue.h"
#include "html/js/engine/ScriptClass.h"
#include "os/base/HashMap.h"

/// What a page keeps: page.state<LocalCache>().
struct LocalCache {
    HashMap texts;
    HashMap arrays;  // encoded
};

/// An embedded web page that keeps a copy of the cache. Browser views that do implement it.
class LocalCacheMirror {
  public:
    virtual ~LocalCacheMirror() = default;
    /// Runs a script in the web page, where an object "localCache" takes the changes.
    virtual void runInWebPage(const std::string& script) = 0;
};

class JSLocalCacheValue : public JSCtrlValue {
  public:
    using JSCtrlValue::JSCtrlValue;

    /// Lists are kept as one text: each element between two markers, separated by commas, in brackets.
    static constexpr std::string_view Marker = "_OBJECTC_CONNECTOR_";
    static std::string encode(ArrayList& texts);
    /// None for a text that isn't of this form.
    static std::optional<std::vector<std::string>> decode(std::string_view text);

    static const ScriptClass localCacheClass_;
};
