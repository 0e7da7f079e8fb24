// From the addresses that pages, scripts and settings write ("res:index.xhtml", "sys:data/x.db", "../a.png")
// to files of the storage root, and the one gate that every path from outside passes.
#pragma once

#include <string>

#include "os/base/ByteStream.h"
#include "os/base/String.h"
#include "os/global/AttributeLink.h"

/// The app that the client itself is: its start page and everything without an app of its own.
inline constexpr char HomeAppId[] = "home_kest@lumenwise";

/// What links are resolved against when they name no place themselves.
struct LinkBase {
    JRef<String*> appId;
    JRef<String*> location;  // the folder or server address of the page
    JRef<String*> theme;
};

namespace Utils {

// ---- the gate: a path may lie in the storage root or in the bundle

/// The path without "." and "..", when it may be opened: links on the disk are followed and whole components
/// compared. Empty when it may not. Nothing is written in the bundle, and the storage root itself stays.
std::string allowedPath(const std::string& path, bool forWriting = false);
/// The same by the path's text alone, without a look at the disk; for names that are opened later.
std::string allowedName(const std::string& path);
/// Whether a name from outside (an app id, a document id, a server's file name) is one component of a path.
bool isSingleName(const std::string& name);
inline bool isSingleName(const JRef<String*>& name) {
    return name && isSingleName(name->str());
}
/// Without ".", ".." and doubled slashes; a slash at the end stays.
std::string normalizedPath(const std::string& path);

// ---- folders

/// The storage root, without a slash at its end. Asked for on every use.
JRef<String*> GetRootPath();
std::string rootPath();
/// The folder of native apps, with a slash at its end.
JRef<String*> GetNativeAppPath();
JRef<String*> GetNativeAppIdPath(const JRef<String*>& appId);

// ---- addresses to paths. What would lead outside gives an empty text.

/// A path of the client's own data below the storage root. Whole paths that may be reached stay.
JRef<String*> getFilePath(const JRef<String*>& path);
JRef<String*> getFilePath(const char* path);
/// The file of a "sys:" address.
JRef<String*> getSysFilePath(const JRef<String*>& path);
JRef<String*> getSysFilePath(const char* path);
/// True for "http://" and "script:" addresses and for paths inside the storage root.
bool isAbsoluteUrl(const JRef<String*>& link);
/// The link seen from the base, "./" and "../" resolved.
JRef<String*> mergeUrl(const JRef<String*>& base, const JRef<String*>& link);

/// A link as the page means it: a path, or the address as it stands where another part handles its scheme.
/// A null base stands for no page; html/PageLinks.h asks a page for its base.
JRef<String*> resolveLink(const JRef<String*>& link, const LinkBase* base);
/// The same for an app: relative links have no base and give an empty text.
JRef<String*> getAbsolutionPathByappid(const JRef<String*>& link, const JRef<String*>& appId);
JRef<String*> getThemeImageAbsolutePathByAppid(const JRef<String*>& appId, const JRef<String*>& theme,
                                               const JRef<String*>& link);
/// A file of the named app, or of the one that the link names; absolute addresses stay.
JRef<String*> getAppStoreFilePath(const JRef<String*>& appId, const JRef<String*>& link);

/// A path without the folders above the storage root, for messages to the user.
JRef<String*> getRelativePath(const JRef<String*>& path);
/// The folder of a page's address, with a slash at its end; empty when it has none.
JRef<String*> getPageLocation(const JRef<String*>& address);

// ---- parts of addresses

/// Takes a server address apart. -1, and nothing changed, for a text that is none.
int parseUrl(const ByteStream& url, JRef<String*>& host, int& port, bool& isHttps, JRef<String*>& path);
/// A LinkTarget; unknown and missing names are "_blank".
int getTarget(const JRef<String*>& name);
int getTargetTypebyString(const JRef<String*>& name);
JRef<String*> getTargetType(char target);
JRef<AttributeLink*> getAttributeLink(const JRef<String*>& link, const JRef<String*>& targetName,
                                      const JRef<String*>& param);
/// The text behind "?id=" in a "script:" command.
JRef<String*> getAppIdFromScriptParam(const JRef<String*>& param);

}  // namespace Utils
