// The apps of the bridge's lists as the records that the screens show, and their removal.
#pragma once

#include <functional>

#include "Classes/manage/apps/AppList.h"
#include "platform/device/PropertyList.h"

namespace AppEntries {

JRef<AppDataInfo*> record(const PropertyList& entry);
AppRecords records(const PropertyList& entries);
/// With the words for it.
void setStatus(AppDataInfo& app, AppListStatus status);

/// Tells the user that the app goes, removes it a moment later, and says whether it is gone. Nothing
/// happens once the target has gone.
void uninstall(const std::string& appId, const Weakable* target, std::function<void(bool)> done);

}  // namespace AppEntries
