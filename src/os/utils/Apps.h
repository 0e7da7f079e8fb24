// The installed apps: each has a folder below apps/ in the storage root, named by its id in lower case, with
// its description in config.xml.
#pragma once

#include <optional>
#include <string>

#include "os/base/ArrayList.h"
#include "os/base/ByteStream.h"
#include "os/global/AppDataInfo.h"

class DomElement;

namespace Utils {

/// An id as a server, a page or a person writes it, in the one form that it has inside the client. What is
/// sent to the server keeps its spelling: AccountGlobal::getOriginAppid.
JRef<String*> appIdFrom(const JRef<String*>& written);

/// The record of a description file, or none when it can't be read.
JRef<AppDataInfo*> getAppDataInfo(const JRef<String*>& configPath);
JRef<AppDataInfo*> getAppDataInfo(const JRef<DomElement*>& root);
/// A list of AppDataInfo: the demo apps while the demo centre is in force, else all others.
JRef<ArrayList*> getAllAppDataInfo();
JRef<AppDataInfo*> getAppDataInfoByAppid(const JRef<String*>& appId);
bool isAppExist(const JRef<String*>& appId);
/// Whether it was installed from the demo centre; none for an app that isn't installed.
std::optional<bool> isDemoApp(const JRef<String*>& appId);

/// The folder of an app as its pages see it; the storage root for the home app.
JRef<String*> getAppPath(const JRef<String*>& appId);
/// The same for every app, however its id is written. Empty when the id can't be one.
std::string getCurrentAppPath(const JRef<String*>& appId);
/// The list of files that marks a pending difference update, or an empty text.
JRef<String*> getDifferencePath(const JRef<String*>& appId);
/// The path inside url(...); "none" stays, anything else is no text.
JRef<String*> getRelativeImagePathName(const JRef<String*>& value);

/// Appends a ServiceInfo for each app below the folder ("/apps/").
void getLocalServiceList(const ByteStream& folder, ArrayList& into);
/// Fills the description (made when missing) from the root of a config.xml or an "app" element.
void getServiceInfoFromXml(const JRef<DomElement*>& root, JRef<ServiceInfo*>& into);

/// The file that marks an app as removed by the user, so that a shipped one doesn't come back at the next
/// start.
std::string removalMark(const std::string& appId);

}  // namespace Utils
