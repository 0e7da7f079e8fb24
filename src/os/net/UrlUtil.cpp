#include "os/net/UrlUtil.h"

#include <algorithm>
#include <array>
#include <cctype>

#include "os/utils/Paths.h"
#include "platform/base/Ascii.h"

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

bool stays(std::string_view link, Stays where) {
    return std::ranges::any_of(schemes, [&](const Scheme& scheme) {
        // A bare word also begins names of files, such as "signature.png".
        const bool isBareWord = std::isalpha(static_cast<unsigned char>(scheme.prefix.back()));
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
