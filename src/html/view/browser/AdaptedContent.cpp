#include "html/view/browser/AdaptedContent.h"

#include <algorithm>

#include "html/HtmlPage.h"
#include "html/js/data/JSLocalCacheValue.h"
#include "html/view/browser/WebAddresses.h"
#include "os/base/Texts.h"
#include "os/global/Global.h"
#include "os/json/JsonNode.h"
#include "os/net/PlatformPath.h"
#include "os/net/UrlUtil.h"
#include "os/utils/Apps.h"
#include "os/utils/Encodings.h"
#include "os/utils/Paths.h"
#include "platform/base/Ascii.h"
#include "platform/device/NSRegularExpression.h"
#include "platform/device/NSURL.h"

using std::string;

namespace {

constexpr size_t LongestBase = 8000;  // no server takes a longer address

/// The text with each address replaced by what the function makes of it and its quote.
template <class Change>
string withValues(const string& text, const std::vector<WebAddress>& addresses, Change change) {
    string result;
    size_t copied = 0;
    for (const WebAddress& address : addresses) {
        result.append(text, copied, address.position - copied);
        result += change(text.substr(address.position, address.length), address.quote);
        copied = address.position + address.length;
    }
    return result.append(text, copied);
}

int kindOf(const string& link) {
    JRef<String*> unused;
    return UrlUtil::parseUrl(newString(link), unused);
}

/// With the address still in the clear, or a mark in its place.
string proxyAddress(const string& server, const string& urlValue, const JRef<String*>& appId) {
    return server + PlatformPath::WebPages + "?url=" + urlValue +
           "&appid=" + cText(Utils::base64Encode(appId));
}

string serverOf(const JRef<String*>& appId) {
    return Global::getGlobal()->getServerOf(appId)->platformAddress().text();
}

/// Whether a handler is nothing but an address. What may also be a script is left to be one: a tap that opens
/// nothing is noticed, but not that a form goes off without the value that its button should have set.
bool isAddress(const string& handler) {
    const string text = cText(Utils::unescapeXml(newString(handler))->trim());
    if (text.empty() || kindOf(text) == LinkScript) return false;
    const size_t end = std::min(text.find_first_of(":?#;"), text.size());
    const string path = text.substr(0, end), rest = text.substr(end);
    // Without brackets it is by these that a script does something.
    if (path.find_first_of("=`* \t\r\n") != string::npos || path.find("++") != string::npos ||
        path.find("--") != string::npos)
        return false;
    if (rest.starts_with(':')) return true;                                             // "res:page.html"
    if (rest.starts_with(';')) return !path.empty() && rest.find('=') != string::npos;  // "list.do;sid=1"
    // "isUrgent?n=1:0" is a script, "train.do?time=08:30&to=http://x:80/" isn't.
    static const auto ofAddress = NSRegularExpression::create("://[^/?&]*|\\d(:\\d\\d)+");
    return ofAddress->replace(rest, "").find(':') == string::npos;
}

/// Whatever quote the attribute has, and if it is none after all, no new one comes into the text: the server
/// has escaped those that strangers have typed.
string loadCall(const string& handler, char) {
    if (!isAddress(handler) || handler.find_first_of("<>") != string::npos) return handler;
    // Names such as "&uuml;" are left to the browser.
    static const auto named =
        NSRegularExpression::create("&(?!(?:amp|lt|gt|quot|apos|bsol);)([A-Za-z][A-Za-z0-9]*;)");
    const string marked = named->replace(replaced(handler, "\1", ""), "\1$1"),
                 address = cText(Utils::unescapeXml(newString(marked)));
    if (std::ranges::count(address, '\1') != std::ranges::count(marked, '\1')) return handler;  // "&#1;"
    string call = "javascript:browser.load(" + AdaptedContent::scriptString(address, '\'') + ");";
    for (const auto& [sign, escape] : {std::pair{"&", "&amp;"},
                                       {"\"", "&quot;"},
                                       {"'", "&#39;"},
                                       {"<", "&lt;"},
                                       {">", "&gt;"},
                                       {"`", "&#96;"},
                                       {"\1", "&"}})
        call = replaced(std::move(call), sign, escape);
    return call;
}

/// A file's address that needs no quotes.
string plainAddress(string address) {
    for (const auto& [sign, escape] :
         {std::pair{" ", "%20"}, {"\"", "%22"}, {"'", "%27"}, {"(", "%28"}, {")", "%29"}})
        address = replaced(std::move(address), sign, escape);
    return address;
}

/// A list of the local cache as JSON.
string arrayText(const string& encoded) {
    const auto elements = JSLocalCacheValue::decode(encoded);
    if (!elements) return replaced(encoded, JSLocalCacheValue::Marker, "\"");
    string json;
    for (const string& element : *elements)
        json += (json.empty() ? "\"" : ",\"") + escapeJson(element) + "\"";
    return "[" + json + "]";
}

string scriptObject(const HashMap& map, char quote, string (*valueOf)(const string&)) {
    string members;
    map.beginInterate();
    for (int i = 0; i < map.size(); ++i) {
        members += (i ? "," : "") +
                   AdaptedContent::scriptString(cText(jrefCast<String*>(map.keyAt(i))), quote) + ":" +
                   AdaptedContent::scriptString(valueOf(cText(jrefCast<String*>(map.valueAt(i)))), quote);
    }
    map.endInterate();
    return "{" + members + "}";
}

string scriptTag(const string& name) {
    return "<script src=\"" + AdaptedContent::fileAddress("sys:/data/sys/" + name, nullptr) +
           "\"></script>\r\n";
}

}  // namespace

AdaptedContent::AdaptedContent(HtmlPage& page, string& baseUrl, string address)
    : page_(page), baseUrl_(baseUrl), address_(std::move(address)), server_(serverOf(page.appId)) {}

string AdaptedContent::proxiedAddress(const string& target, const JRef<String*>& appId) {
    return proxyAddress(serverOf(appId), Utils::base64Encode(newString(target))->str(), appId);
}

string AdaptedContent::proxied(const string& target) const {
    return proxyAddress(server_, Utils::base64Encode(newString(target))->str(), page_.appId);
}

string AdaptedContent::fileAddress(const string& link, const JRef<String*>& appId) {
    const string path =
        link.starts_with('/') ? link : cText(Utils::getAbsolutionPathByappid(newString(link), appId));
    return NSURL::fileURLWithPath(path).absoluteString();
}

string AdaptedContent::scriptString(const string& text, char quote) {
    string escaped = replaced(text, "\\", "\\\\");
    escaped = replaced(std::move(escaped), {&quote, 1}, string{'\\', quote});
    constexpr std::pair<std::string_view, std::string_view> escapes[] = {
        {"\n", "\\n"}, {"\r", "\\r"}, {"</", "<\\/"}, {"<!--", "<\\!--"}};
    for (const auto& [part, by] : escapes) escaped = replaced(std::move(escaped), part, by);
    return quote + escaped + quote;
}

// ---- Addresses

string AdaptedContent::withAddressesRewritten(string text) {
    takeBaseFrom(text);
    const auto rewritten = [this](const string& address, char quote) {
        const string changed = resourceAddress(address);
        return !quote && changed != address ? plainAddress(changed) : changed;
    };
    text = withValues(text, WebAddresses::resources(text), rewritten);
    text = withValues(text, WebAddresses::backgrounds(text), rewritten);
    return withValues(text, WebAddresses::handlers(text), loadCall);
}

void AdaptedContent::takeBaseFrom(const string& text) {
    const auto addresses = WebAddresses::bases(text);
    if (addresses.empty() || addresses.back().length > LongestBase) return;
    const string base =
        UrlUtil::withPlainScheme(text.substr(addresses.back().position, addresses.back().length));
    if (base.starts_with("res:") || base.starts_with("sys:"))
        baseUrl_ = fileAddress(base, page_.appId);
    else if (base.starts_with('.') || (base.starts_with('/') && baseUrl_.starts_with("http")))
        baseUrl_ = UrlUtil::merged(UrlUtil::baseIn(baseUrl_, address_), base);
    else
        baseUrl_ = base.starts_with("http://") || base.starts_with("https://") ? base : "http://" + base;
    address_.clear();
}

string AdaptedContent::resourceAddress(const string& address) const {
    // Nothing to fetch, or the text of a script, where "<\/script>" has to stay what it is.
    if (address.starts_with("data:") || address.find('<') != string::npos) return address;
    const int kind = kindOf(address);
    if (kind == LinkResource || (kind == LinkLocal && address.starts_with(Utils::rootPath())))
        return "file:" + Utils::getAbsolutionPath(newString(address), &page_)->str();
    const string target = replaced(address, "&amp;", "&");
    if (kind == LinkNetwork) return proxied(target);
    if (kind != LinkLocal || baseUrl_.starts_with("file://")) return address;
    const string base = UrlUtil::baseIn(baseUrl_, address_);
    return proxied(UrlUtil::merged(base, replaced(target, "\\", "/")));
}

// ---- The bridge

string AdaptedContent::withBridge(string text, const string& ownAddress) const {
    string baseTag;
    if (!baseUrl_.empty()) {
        const auto quotable = [](const string& link) {
            return replaced(replaced(link, "\"", "%22"), "'", "%27");
        };
        const string base = quotable(baseUrl_);
        const auto bases = WebAddresses::bases(text);
        if (bases.empty()) baseTag = "<base href=\"" + quotable(address_) + "\"/>";
        text = withValues(text, bases, [&](const string&, char) { return base; });
    }
    string lower = text;
    std::ranges::transform(lower, lower.begin(), toLower);
    lower.resize(
        std::min(lower.find("<script"), lower.size()));  // its texts may hold what strangers have typed
    const size_t head = lower.find("<head"), html = lower.find("<html");
    const bool hasHead = head != string::npos && head != lower.find("<header");
    const size_t tagEnd = text.find('>', hasHead ? head : html == string::npos ? 0 : html);
    const string scripts = scriptBlock(ownAddress);
    const string block = hasHead ? scripts : "<head>" + scripts + "</head>";
    // A piece of markup may begin with any element, even a script: nothing goes into that.
    const bool isPiece = !hasHead && html == string::npos && !text.starts_with("<!");
    return text.insert(isPiece ? 0 : tagEnd == string::npos ? text.size() : tagEnd + 1, block + baseTag);
}

string AdaptedContent::scriptBlock(const string& ownAddress) const {
    const LocalCache& cache = page_.state<LocalCache>();
    string block = "<script>";
    block +=
        "var _private_strList = " + scriptObject(cache.texts, '"', [](const string& text) { return text; }) +
        ";";
    block += "var _private_arrayList = " + scriptObject(cache.arrays, '\'', arrayText) + ";";
    block += "var _private_appPath_ = " + scriptString(cText(Utils::getAppPath(page_.appId)), '\'') + ";";
    block += "var _private_address_ = " + scriptString(ownAddress, '\'') + ";";
    block += "var _private_serverip_ =" +
             scriptString(proxyAddress(server_, "URLPLACEHOLDERFORVANTRO", page_.appId), '\'');
    block += "</script>" + scriptTag("WebViewJavascriptBridge.js");
    if (page_.isBridge) block += scriptTag("bridge.js") + scriptTag("bridgeclient.js");
    return block;
}
