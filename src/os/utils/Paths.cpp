#include "os/utils/Paths.h"

#include <algorithm>

#include "os/net/UrlUtil.h"

#include "os/base/Texts.h"
#include "platform/base/Ascii.h"
#include "platform/device/NSFileManager.h"

namespace {

using std::string;

string textOf(const JRef<String*>& text) {
    return text ? text->str() : string();
}

bool startsIgnoringCase(std::string_view text, std::string_view prefix) {
    return equalsIgnoringCase(text.substr(0, prefix.size()), prefix);
}

/// The folders above the storage root keep the names that they have.
string withSlashes(const string& text) {
    if (text.find('\\') == string::npos) return text;
    const string own = NSFileManager::documentsFolder();
    return replaced(replaced(text, "\\", "/"), replaced(own, "\\", "/"), own);
}

bool isServerAddress(const string& text) {
    return startsIgnoringCase(text, "http:") || startsIgnoringCase(text, "https:");
}

/// A path only when it may be reached.
JRef<String*> gated(const string& path) {
    return newString(Utils::allowedName(path));
}

bool isAbsolute(const string& link) {
    if (link.empty()) return false;
    if (link[0] == '/') return !Utils::allowedName(link).empty();
    return startsIgnoringCase(link, "http://") || (link[0] == 's' && startsIgnoringCase(link, "script:"));
}

/// A path seen from a folder.
string merged(const string& base, string link) {
    if (base.empty() && link.empty()) return {};
    if (isAbsolute(link)) return link;
    string start = base;
    if (start.empty() || start.back() != '/') start += '/';
    if (start.ends_with("//")) start = replaced(start, "//", "/");
    if (link.starts_with("../")) {
        start.pop_back();
        // More steps up than there are folders end at the first one.
        while (link.starts_with("../")) {
            link.erase(0, 3);
            const size_t slash = start.rfind('/');
            if (slash != string::npos && slash >= 1) start.resize(slash);
        }
        return start + "/" + link;
    }
    if (link.starts_with("./")) return start + link.substr(2);
    if (link.starts_with("/") || link.starts_with(".")) return start + link.substr(1);
    return start + link;
}

/// A call of a page's function, such as "open(1)".
bool isCall(const string& link) {
    const size_t open = link.find('(', 1), close = link.find(')', 1);
    return link.size() > 1 && open != string::npos && close != string::npos;
}
/// Whether a file's ending follows the last bracket, as in "photo (1).jpg": a call ends with the bracket, and
/// "a.value=get('b').value" is no name.
bool hasFileEnding(const string& link) {
    if (link.substr(0, link.find_first_of("?#")).find_first_of("='\"") != string::npos) return false;
    const string rest = link.substr(link.rfind(')') + 1), name = rest.substr(0, rest.find_first_of("?#"));
    const size_t dot = name.rfind('.');
    return dot != string::npos && dot + 1 < name.size() && std::ranges::all_of(name, [](char c) {
               return isLetter(c) || isDigit(c) || string(" ._-").find(c) != string::npos;
           });
}
bool hasScriptScheme(const string& link) {
    return startsIgnoringCase(link, "javascript:");
}
/// Whose backslashes belong to the script.
bool isScript(const string& link) {
    if (hasScriptScheme(link)) return true;
    const size_t afterWord = link.find_first_not_of("abcdefghijklmnopqrstuvwxyzABCDEFGHIJKLMNOPQRSTUVWXYZ");
    if (!isCall(link) || link[0] == '/' || link[0] == '\\') return false;
    return link[afterWord] != ':' && link[afterWord] != '@';  // these follow a scheme
}

/// Whether a query follows a plain path, as in "find.do?title=Plan (draft)": its brackets are people's.
bool hasNamedQuery(const string& link, size_t question) {
    const size_t equals = link.find_first_of("=(:'\" ", question);
    return link.find_first_of("=(:'\" ") > question && equals != string::npos && equals > question + 1 &&
           link[equals] == '=' && link.compare(equals, 2, "==") != 0;
}
/// Where the query of a link begins. In a script "?" is an operator.
size_t queryStart(const string& link, bool onServer) {
    const size_t question = link.find('?');
    if (question == string::npos || !isScript(link)) return question;
    if (onServer && hasNamedQuery(link, question)) return question;
    const string path = link.substr(0, question);
    const bool isPage = path.ends_with("html") && (path.find('(') == string::npos || hasFileEnding(path));
    return isPage ? question : string::npos;
}

/// Only the path of a link is resolved and gated: the query belongs to the page that gets it.
template <class Resolve>
JRef<String*> withQueryAside(const string& link, Resolve resolve, bool onServer = false) {
    const size_t query = queryStart(link, onServer);
    if (query == string::npos) return resolve(link);
    const JRef<String*> path = resolve(link.substr(0, query));
    return isEmpty(path) ? path : newString(path->str() + link.substr(query));
}

/// Named by the app's id, however that is written.
string appFolder(string appId) {
    std::ranges::transform(appId, appId.begin(), toLower);
    return Utils::rootPath() + "/apps/" + appId + "/";
}

/// "res:a.png" in the app's folder, "res:{other}a.png" in another app's.
JRef<String*> appFile(const string& link, const string& appId) {
    string path = replaced(link, "res:", "");
    string app = appId;
    const size_t open = path.find('{'), close = path.find('}');
    if (open != string::npos && close != string::npos && close >= 1) {
        app = open < close ? path.substr(open + 1, close - open - 1) : "";
        if (app.empty()) return String::nullString();
        path = replaced(replaced(path.substr(close), "}", "/"), "//", "/");
    }
    if (!app.empty() && !Utils::isSingleName(app)) return String::nullString();
    return gated(merged(appFolder(app), path));
}

/// "file:/a.png", or as the value of a form's field says it: "tempfilepath:/a.png".
bool namesFile(const string& link) {
    return link.starts_with("file:") || link.starts_with("tempfilepath:");
}
JRef<String*> namedFile(const string& link) {
    return gated(replaced(replaced(link, "tempfilepath:", ""), "file:", ""));
}
JRef<String*> sysFile(const string& link) {
    return gated(merged(Utils::rootPath() + "/", replaced(link, "sys:", "")));
}

}  // namespace

string Utils::rootPath() {
    return NSFileManager::documentsFolder() + "/Vantro";
}
JRef<String*> Utils::GetRootPath() {
    return newString(rootPath());
}
JRef<String*> Utils::GetNativeAppPath() {
    return newString(rootPath() + "/nativeapps/");
}
JRef<String*> Utils::GetNativeAppIdPath(const JRef<String*>& appId) {
    if (!isSingleName(appId)) return String::nullString();
    return newString(rootPath() + "/nativeapps/" + appId->str() + "/");
}

JRef<String*> Utils::getFilePath(const JRef<String*>& path) {
    string text = replaced(withSlashes(textOf(path)), "//", "/");
    if (text.starts_with("./")) text.erase(0, 2);
    // Already whole: below the root or in the bundle.
    if (text.starts_with("/")) {
        const string whole = allowedName(text);
        if (!whole.empty()) return newString(whole);
        text.erase(0, 1);
    }
    return gated(rootPath() + "/" + text);
}
JRef<String*> Utils::getFilePath(const char* path) {
    return getFilePath(newString(path));
}

JRef<String*> Utils::getSysFilePath(const JRef<String*>& path) {
    if (!path) return GetRootPath();
    const string text = replaced(UrlUtil::withPlainScheme(path->str()), "sys:", "");
    if (text.starts_with("/") && !allowedName(text).empty()) return gated(text);
    return gated(merged(rootPath(), text));
}
JRef<String*> Utils::getSysFilePath(const char* path) {
    return getSysFilePath(path ? newString(path) : JRef<String*>());
}

bool Utils::isAbsoluteUrl(const JRef<String*>& link) {
    return isAbsolute(textOf(link));
}

JRef<String*> Utils::mergeUrl(const JRef<String*>& base, const JRef<String*>& link) {
    const string start = textOf(base);
    return newString(isServerAddress(start) ? UrlUtil::merged(UrlUtil::baseIn(start, ""), textOf(link))
                                            : merged(start, textOf(link)));
}

static JRef<String*> resolvePath(string link, const LinkBase* base) {
    if (!isScript(link)) link = withSlashes(link);
    if (UrlUtil::staysEverywhere(link) || link.starts_with("directurl:") || link.starts_with("bundle:"))
        return newString(link);
    if (namesFile(link)) return namedFile(link);

    const string location = base ? textOf(base->location) : string();
    const bool onServer = isServerAddress(location);
    if (base && link.starts_with("res:")) return appFile(link, textOf(base->appId));
    if (base && link.starts_with("/"))
        return onServer && !isAbsolute(link) ? newString(UrlUtil::merged(location, link))
                                             : gated(merged(location + "/", link));
    if (link.starts_with("sys:")) return sysFile(link);
    if (isCall(link)) {
        // The client itself names files "(1)a.png": what exists is a file, not a call.
        const string file = onServer || !base ? string() : Utils::allowedPath(merged(location, link));
        const bool isFile = onServer ? hasFileEnding(link) : NSFileManager::fileExistsAtPath(file);
        if (!isFile) return newString(link);
    }
    if (link.starts_with("theme:")) {
        return base ? Utils::getThemeImageAbsolutePathByAppid(base->appId, base->theme, newString(link))
                    : newString(link);
    }
    return onServer ? newString(UrlUtil::merged(location, link)) : gated(merged(location, link));
}

JRef<String*> Utils::resolveLink(const JRef<String*>& address, const LinkBase* base) {
    if (!address || hasScriptScheme(address->str())) return address ? address : String::nullString();
    const string link = UrlUtil::withPlainScheme(address->str());
    const bool onServer = base && isServerAddress(textOf(base->location));
    return withQueryAside(
        link, [base](const string& path) { return resolvePath(path, base); }, onServer);
}

JRef<String*> Utils::getAbsolutionPathByappid(const JRef<String*>& address, const JRef<String*>& appId) {
    if (!address || hasScriptScheme(address->str())) return address ? address : String::nullString();
    return withQueryAside(UrlUtil::withPlainScheme(address->str()), [&appId](const string& path) {
        const string link = withSlashes(path);
        if (link.starts_with(rootPath() + "/apps")) return gated(link);
        if (UrlUtil::staysEverywhere(link) || link.starts_with("bundle:")) return newString(link);
        if (namesFile(link)) return namedFile(link);
        if (link.starts_with("res:")) return appFile(link, textOf(appId));
        if (link.starts_with("sys:")) return sysFile(link);
        return isCall(link) ? newString(link) : String::nullString();
    });
}

JRef<String*> Utils::getThemeImageAbsolutePathByAppid(const JRef<String*>& appId, const JRef<String*>& theme,
                                                      const JRef<String*>& link) {
    if (!isSingleName(appId) || (!isEmpty(theme) && !isSingleName(theme))) return String::nullString();
    return gated(withSlashes(appFolder(textOf(appId)) + "theme/" + textOf(theme) + "/" +
                             replaced(textOf(link), "theme:", "")));
}

JRef<String*> Utils::getAppStoreFilePath(const JRef<String*>& appId, const JRef<String*>& address) {
    return withQueryAside(UrlUtil::withPlainScheme(textOf(address)), [&appId](string link) {
        if (isAbsolute(link)) return link[0] == '/' ? gated(link) : newString(link);
        if (link.starts_with("res:{")) return appFile(link, textOf(appId));
        if (link.starts_with("res:")) link.erase(0, 4);
        if (!isSingleName(appId)) return String::nullString();
        return gated(appFolder(appId->str()) + withSlashes(link));
    });
}

JRef<String*> Utils::getRelativePath(const JRef<String*>& path) {
    const string text = textOf(path), documents = NSFileManager::documentsFolder();
    return newString(text.starts_with(documents + "/") ? text.substr(documents.size()) : text);
}

JRef<String*> Utils::getPageLocation(const JRef<String*>& address) {
    string text = textOf(address);
    if (isServerAddress(text)) text = text.substr(0, text.find('?'));
    if (text.starts_with("datasource://")) return String::nullString();
    const string path = withSlashes(text);
    const size_t slash = path.rfind('/');
    if (slash == string::npos) return String::nullString();
    if (isServerAddress(text) && slash <= 8) return newString(text);
    return newString(path.substr(0, slash + 1));
}

int Utils::parseUrl(const ByteStream& url, JRef<String*>& host, int& port, bool& isHttps,
                    JRef<String*>& path) {
    const string text(url.c_str(), static_cast<size_t>(url.getLength()));
    const size_t scheme = text.find("://");
    if (scheme != 4 && scheme != 5) return -1;
    isHttps = equalsIgnoringCase(std::string_view(text).substr(0, scheme), "https");
    const size_t slash = text.find('/', scheme + 3);
    path = newString(slash == string::npos ? "/" : text.substr(slash));
    const string server = text.substr(scheme + 3, slash == string::npos ? slash : slash - scheme - 3);
    const size_t colon = server.find(':', 2);
    host = newString(server.substr(0, colon));
    port = colon == string::npos ? (isHttps ? 8443 : 8001)
                                 : newString(server.substr(colon + 1))->parseToInt(8001);
    return 0;
}

int Utils::getTarget(const JRef<String*>& name) {
    for (char target = LinkTargetSelf; target <= LinkTargetTop; ++target) {
        if (name && name->equalsIgnoreCase(getTargetType(target))) return target;
    }
    return LinkTargetBlank;
}
int Utils::getTargetTypebyString(const JRef<String*>& name) {
    return getTarget(name);
}

JRef<String*> Utils::getTargetType(char target) {
    static const char* const names[] = {"_self", "_blank", "_parent", "_top"};
    return newString(target >= LinkTargetSelf && target <= LinkTargetTop ? names[static_cast<int>(target)]
                                                                         : "");
}

JRef<AttributeLink*> Utils::getAttributeLink(const JRef<String*>& link, const JRef<String*>& targetName,
                                             const JRef<String*>& param) {
    return new AttributeLink(link, static_cast<char>(getTarget(targetName)), param);
}

JRef<String*> Utils::getAppIdFromScriptParam(const JRef<String*>& param) {
    const string text = textOf(param);
    const size_t start = text.find("?id=");
    return newString(start == string::npos ? "" : text.substr(start + 4));
}
