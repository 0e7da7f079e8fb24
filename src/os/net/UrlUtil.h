// Tells what a link names: a network address, a local page, a command, a script call, a download ...
#pragma once

#include "os/base/String.h"

enum LinkKind {
    LinkNetwork = 1,  // "http://" and others that are handed on whole
    LinkLocal = 2,
    LinkCommand = 3,  // "tel:", "sendsms:", "open:", "browser:", "script:", "enterservice:"
    LinkScript = 4,   // "javascript:" or a call such as "show(1)"
    LinkServer = 5,
    LinkDownload = 6,
    LinkResource = 7,  // "res:" and "sys:"
    LinkPreview = 10,
    LinkOpenFile = 11,
    LinkSignature = 12,
    LinkSignPreview = 13,
    LinkRecommendedApps = 14
};

class UrlUtil {
  public:
    /// Answers the LinkKind and sets target to what the handler of that kind needs, mostly the text behind
    /// the scheme. A local link that isn't absolute leaves target as it is.
    static int parseUrl(const JRef<String*>& link, JRef<String*>& target);

    /// The link with its scheme in small letters, as everything compares it: "HTTP://Host" is "http://Host".
    static std::string withPlainScheme(std::string link);
    static JRef<String*> withPlainScheme(const JRef<String*>& link);

    /// A picture there has to be fetched before it can be shown.
    static bool isOnNetwork(std::string_view link);

    /// Some part of the client handles the link by its scheme, so it is never resolved to a file.
    static bool staysEverywhere(std::string_view link);
    /// The same for links in a page's markup, which know more schemes.
    static bool staysOnPages(std::string_view link);
};
