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

    /// The address as servers get it, and as everything that is fetched from there is known by. Pages write
    /// "&amp;" between its pairs, blanks around it and its scheme in capitals.
    static std::string plainAddress(const std::string& address);

    /// A picture there has to be fetched before it can be shown.
    static bool isOnNetwork(std::string_view link);

    /// Some part of the client handles the link by its scheme, so it is never resolved to a file.
    static bool staysEverywhere(std::string_view link);
    /// The same for links in a page's markup, which know more schemes.
    static bool staysOnPages(std::string_view link);

    /// "#" and "javascript:;" stand in an "href" only so that the text looks like a link: its "onclick"
    /// counts.
    static bool leadsNowhere(const JRef<String*>& link);

    /// What a reference means beside the address of the page that it stands on: "b", "/b", "?page=2",
    /// "//h/b".
    static std::string merged(const std::string& base, const std::string& reference);
    /// The address that references are merged with: the page's own, as long as it lies in the folder that
    /// they are to go by.
    static std::string baseIn(std::string folder, const std::string& address);
};
