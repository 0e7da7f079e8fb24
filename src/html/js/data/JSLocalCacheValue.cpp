#include "html/js/data/JSLocalCacheValue.h"

#include "html/HtmlPage.h"
#include "markup/HtmlIds.h"
#include "os/json/JsonNode.h"

std::string JSLocalCacheValue::encode(ArrayList& texts) {
    std::string encoded = "[";
    for (int i = 0; i < texts.length(); i++) {
        if (i) encoded += ',';
        encoded.append(Marker).append(texts.at<ByteStream*>(i)->c_str()).append(Marker);
    }
    return encoded + "]";
}

std::optional<std::vector<std::string>> JSLocalCacheValue::decode(std::string_view text) {
    std::vector<std::string> elements;
    const auto take = [&](std::string_view expected) {
        if (!text.starts_with(expected)) return false;
        text.remove_prefix(expected.size());
        return true;
    };
    if (!take("[")) return {};
    while (!take("]")) {
        if ((!elements.empty() && !take(",")) || !take(Marker)) return {};
        const size_t end = text.find(Marker);
        if (end == std::string_view::npos) return {};
        elements.emplace_back(text.substr(0, end));
        text.remove_prefix(end + Marker.size());
    }
    return text.empty() ? std::optional(elements) : std::nullopt;
}

namespace {

std::string quoted(const std::string& text) {
    return "\"" + escapeJson(text) + "\"";
}

/// Calls a function of the cache in every embedded web page that has a copy.
void tellWebPages(HtmlPage& page, const char* function, const std::vector<std::string>& arguments) {
    std::string call = std::string("localCache.") + function + "(";
    for (size_t i = 0; i < arguments.size(); i++) call += (i ? "," : "") + quoted(arguments[i]);
    ArrayList browsers;
    page.getViews(browsers, TagBrowser);
    for (int i = 0; i < browsers.length(); i++) {
        if (auto* mirror = dynamic_cast<LocalCacheMirror*>(browsers.at<Object*>(i)))
            mirror->runInWebPage(call + ")");
    }
}

// The longer forms of these calls come from the web pages themselves, which know the change already.

bool set(HtmlPage& page, ScriptCall& call) {
    if (call.count() != 2 && call.count() != 3) return false;
    const JRef<String*> key = call[0].text(), value = call[1].text();
    page.state<LocalCache>().texts.put(key, value);
    if (call.count() == 2) tellWebPages(page, "synStrFromPage", {key->str(), value->str()});
    return true;
}

bool setArray(HtmlPage& page, ScriptCall& call) {
    if (call.count() != 2 && call.count() != 3) return false;
    const JRef<String*> key = call[0].text();
    if (call.count() == 3) {
        page.state<LocalCache>().arrays.put(key, call[1].text());
        return true;
    }
    const JRef<ArrayList*> texts = call[1].texts();
    page.state<LocalCache>().arrays.put(key, newString(JSLocalCacheValue::encode(*texts)));
    std::string json;
    for (int i = 0; i < texts->length(); i++)
        json += (i ? "," : "") + quoted(texts->at<ByteStream*>(i)->c_str());
    tellWebPages(page, "synArrayFromPage", {key->str(), "[" + json + "]"});
    return true;
}

ScriptValue get(HtmlPage& page, ScriptCall& call) {
    if (call.count() != 1) return nullptr;
    const JRef<String*> value = jrefCast<String*>(page.state<LocalCache>().texts.get(call[0].text()));
    return value ? ScriptValue(value) : nullptr;
}

ScriptValue getArray(HtmlPage& page, ScriptCall& call) {
    if (call.count() != 1) return nullptr;
    const auto elements = JSLocalCacheValue::decode(
        cText(jrefCast<String*>(page.state<LocalCache>().arrays.get(call[0].text()))));
    if (!elements) return nullptr;
    return ScriptValue::List(elements->begin(), elements->end());
}

template <HashMap LocalCache::*map>
bool remove(HtmlPage& page, ScriptCall& call) {
    if (call.count() != 1 && call.count() != 2) return false;
    const JRef<String*> key = call[0].text();
    const bool wasThere = bool((page.state<LocalCache>().*map).remove(key));
    const bool isText = map == &LocalCache::texts;
    if (call.count() == 1) {
        tellWebPages(page, isText ? "synRemoveStrFromPage" : "synRemoveArrayFromPage", {key->str()});
    }
    return wasThere;
}

}  // namespace

const ScriptClass JSLocalCacheValue::localCacheClass_{
    .name = "localcache",
    .methods =
        {{"set(key, text, ignored?) -> boolean // for this page and the web pages in it", set},
         {"setArray(key, texts[], ignored?) -> boolean // localCache.setArray('shelves', ['A-17', 'B-2'])",
          setArray},
         {"get(key) -> text or null", get},
         {"getArray(key) -> text[] or null", getArray},
         {"remove(key, ignored?) -> boolean", remove<&LocalCache::texts>},
         {"removeArray(key, ignored?) -> boolean", remove<&LocalCache::arrays>}},
};
