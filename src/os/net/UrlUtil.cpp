#include "os/net/UrlUtil.h"

#include <algorithm>
#include <array>
#include <cctype>

#include "os/base/Texts.h"
#include "os/utils/Paths.h"
#include "platform/base/Ascii.h"
#include "platform/base/Unicode.h"

namespace {

constexpr int NoKind = 0;  // of a scheme that no tap follows

/// Where a link is left as it is, instead of being taken for the name of a file.
enum Stays { Nowhere, OnPages, Everywhere };
/// What the handler of the kind gets.
enum Handed { Rest, Whole };

struct Scheme {
    std::string_view prefix;
    int kind;
    Handed handed;
    Stays stays;
};

// The first one that fits decides the kind.
constexpr Scheme schemes[] = {
    {"http://", LinkNetwork, Whole, Everywhere},
    {"https://", LinkNetwork, Whole, Everywhere},
    {"http:", NoKind, Whole, Everywhere},
    {"https:", NoKind, Whole, Everywhere},
    {"disk:", LinkNetwork, Whole, Everywhere},
    {"ftp://", LinkNetwork, Whole, Everywhere},
    {"sftp://", LinkNetwork, Whole, Everywhere},
    {"scp://", LinkNetwork, Whole, Nowhere},
    {"action=", LinkNetwork, Whole, Nowhere},
    {"datasource://", LinkNetwork, Whole, Everywhere},
    {"cache@", LinkNetwork, Whole, Everywhere},
    {"imgdata:", NoKind, Whole, Everywhere},
    {"preview:", LinkPreview, Rest, OnPages},
    {"preview@", NoKind, Whole, OnPages},
    {"signpreview:", LinkSignPreview, Rest, OnPages},
    {"signpreview@", NoKind, Whole, OnPages},
    {"signature:", LinkSignature, Rest, OnPages},
    {"signature@", NoKind, Whole, OnPages},
    {"signature", LinkSignature, Rest, OnPages},
    {"showrecommedapp", LinkRecommendedApps, Whole, OnPages},
    {"res:", LinkResource, Rest, Nowhere},
    {"sys:", LinkResource, Rest, Nowhere},
    {"tel:", LinkCommand, Rest, Everywhere},
    {"sendsms:", LinkCommand, Rest, Everywhere},
    {"open:", LinkCommand, Rest, Everywhere},
    {"open@", NoKind, Whole, OnPages},
    {"browser:", LinkCommand, Rest, Everywhere},
    {"script:", LinkCommand, Rest, Everywhere},
    {"enterservice:", LinkCommand, Rest, Nowhere},
    {"server:", LinkServer, Rest, Nowhere},
    {"download@", LinkDownload, Rest, Everywhere},
    {"download:", LinkDownload, Rest, OnPages},
    {"openfile:", LinkOpenFile, Rest, OnPages},
    {"openfile@", NoKind, Whole, OnPages},
    {"javascript:", LinkScript, Rest, Nowhere},
    {"theme:", NoKind, Whole, Nowhere},
    {"file:", NoKind, Whole, Nowhere},
    {"bundle:", NoKind, Whole, Nowhere},
    {"directurl:", NoKind, Whole, Nowhere},
};

bool startsWith(std::string_view link, std::string_view scheme) {
    return equalsIgnoringCase(link.substr(0, scheme.size()), scheme);
}

/// A server's path without "." and "..": more steps up than there are folders end at the root.
std::string withoutDots(std::string_view path) {
    std::string result;
    for (size_t start = 0, end; start < path.size(); start = end) {
        end = std::min(path.find('/', start + 1), path.size());
        const std::string_view part = path.substr(start, end - start);
        if (part != "/." && part != "/..") {
            result += part;
            continue;
        }
        if (part == "/.." && !result.empty()) result.resize(result.rfind('/'));
        if (end == path.size()) result += '/';
    }
    return result;
}

bool stays(std::string_view link, Stays where) {
    return std::ranges::any_of(schemes, [&](const Scheme& scheme) {
        // A bare word also begins names of files, such as "signature.png".
        const bool isBareWord = isLetter(scheme.prefix.back());
        return scheme.stays >= where &&
               (isBareWord ? link == scheme.prefix : link.starts_with(scheme.prefix));
    });
}

}  // namespace

std::string UrlUtil::withPlainScheme(std::string link) {
    const size_t colon = link.find(':');
    if (colon == std::string::npos ||
        std::none_of(link.begin(), link.begin() + long(colon), [](char c) { return c != toLower(c); }))
        return link;
    // "Open@2x.png" is a file.
    const bool isKnown = std::ranges::any_of(schemes, [&](const Scheme& scheme) {
        return scheme.prefix.find(':') == colon && startsWith(link, scheme.prefix);
    });
    if (isKnown) std::transform(link.begin(), link.begin() + long(colon), link.begin(), toLower);
    return link;
}

JRef<String*> UrlUtil::withPlainScheme(const JRef<String*>& link) {
    if (isEmpty(link)) return link;
    const std::string plain = withPlainScheme(link->str());
    return plain == link->str() ? link : newString(plain);
}

std::string UrlUtil::plainAddress(const std::string& address) {
    if (address.starts_with("&amp;")) return address;
    const std::string text = replaced(address, "&amp;", "&");
    return withPlainScheme(std::string(trimmed(text)));
}

bool UrlUtil::isOnNetwork(std::string_view link) {
    return std::ranges::any_of(std::array{"http:", "https:", "ftp:", "directurl:"},
                               [link](const char* scheme) { return startsWith(link, scheme); });
}

bool UrlUtil::staysEverywhere(std::string_view link) {
    return stays(link, Everywhere);
}

bool UrlUtil::staysOnPages(std::string_view link) {
    return stays(link, OnPages);
}

bool UrlUtil::leadsNowhere(const JRef<String*>& link) {
    if (isEmpty(link)) return true;  // as most elements have none
    const std::string text = link->trim()->toLowerCase()->str();
    return text.empty() || text == "#" || text == "javascript:" || text == "javascript:;" ||
           text.starts_with("javascript:void(0)");
}

std::string UrlUtil::merged(const std::string& base, const std::string& reference) {
    const size_t scheme = reference.find(':');
    if (scheme != std::string::npos && scheme < reference.find_first_of("/?#") && isLetter(reference[0]))
        return reference;
    const size_t colon = base.find("://");
    if (colon == std::string::npos) return reference;
    if (reference.starts_with("//")) return base.substr(0, colon + 1) + reference;

    const std::string address = base.substr(0, base.find('#'));
    const size_t baseQuery = std::min(address.find('?'), address.size());
    const size_t root = std::min(address.find('/', colon + 3), baseQuery);
    const size_t rest = std::min(reference.find_first_of("?#"), reference.size());
    if (rest == 0)
        return address.substr(0, reference.starts_with('?') ? baseQuery : address.size()) + reference;

    std::string path = address.substr(root, baseQuery - root);
    path.resize(reference.starts_with('/') ? 0 : path.rfind('/') + 1);
    path += reference.substr(0, rest);
    if (!path.starts_with('/')) path.insert(0, 1, '/');
    return address.substr(0, root) + withoutDots(path) + reference.substr(rest);
}

std::string UrlUtil::baseIn(std::string folder, const std::string& address) {
    if (!folder.ends_with('/')) folder += '/';
    return address.starts_with(folder) ? address : folder;
}

int UrlUtil::parseUrl(const JRef<String*>& link, JRef<String*>& target) {
    if (isEmpty(link)) return LinkLocal;
    const JRef<String*> lower = link->toLowerCase();
    for (const Scheme& scheme : schemes) {
        if (scheme.kind == NoKind || !lower->str().starts_with(scheme.prefix)) continue;
        target = scheme.handed == Whole ? newString(link->str()) : link->substring(int(scheme.prefix.size()));
        return scheme.kind;
    }

    const bool absolute = lower->startsWith("/") || lower->startsWith("\\");
    if (!absolute && lower->indexOf('(', 1) > 0 && lower->indexOf(')', 1) > 0) {
        target = newString(link->str());
        return LinkScript;
    }
    if (absolute) target = Utils::getFilePath(lower->replace('/', '\\'));
    return LinkLocal;
}
