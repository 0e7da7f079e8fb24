#include "os/net/UrlUtil.h"

#include "os/utils/Paths.h"

namespace {

struct Scheme {
    const char* prefix;
    int kind;
    bool whole;  // the handler wants the link with its prefix
};

// The first one that fits decides.
constexpr Scheme schemes[] = {
    {"http://", LinkNetwork, true},
    {"https://", LinkNetwork, true},
    {"disk:", LinkNetwork, true},
    {"ftp://", LinkNetwork, true},
    {"scp://", LinkNetwork, true},
    {"sftp://", LinkNetwork, true},
    {"action=", LinkNetwork, true},
    {"preview:", LinkPreview, false},
    {"signpreview:", LinkSignPreview, false},
    {"signature:", LinkSignature, false},
    {"signature", LinkSignature, false},
    {"showrecommedapp", LinkRecommendedApps, true},
    {"datasource://", LinkNetwork, true},
    {"tel:", LinkCommand, false},
    {"res:", LinkResource, false},
    {"sys:", LinkResource, false},
    {"sendsms:", LinkCommand, false},
    {"open:", LinkCommand, false},
    {"browser:", LinkCommand, false},
    {"script:", LinkCommand, false},
    {"enterservice:", LinkCommand, false},
    {"server:", LinkServer, false},
    {"download@", LinkDownload, false},
    {"download:", LinkDownload, false},
    {"openfile:", LinkOpenFile, false},
    {"cache@", LinkNetwork, true},
    {"javascript:", LinkScript, false},
};

}  // namespace

int UrlUtil::parseUrl(const JRef<String*>& link, JRef<String*>& target) {
    if (isEmpty(link)) return LinkLocal;
    const JRef<String*> lower = link->toLowerCase();
    for (const Scheme& scheme : schemes) {
        if (!lower->startsWith(scheme.prefix)) continue;
        target = scheme.whole ? newString(link->str()) : link->substring(int(strlen(scheme.prefix)));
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
