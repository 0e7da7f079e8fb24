// The native apps whose packages the client has downloaded, each in its folder below nativeapps/. Such an app
// is installed when some program of the device opens its URL scheme. Until then a marker file keeps its
// folder; one that has neither belongs to an app that was removed from the device, and is deleted.
#pragma once

#include <vector>

#include "conn/store/NApplicationInfo.h"

/// The values of NApplicationInfo::appState.
enum NativeAppState {
    NativeNotDownloaded = 1,
    NativeDownloaded = 2,
    NativeInstalled = 3,
    NativeInstalledLocally = 4
};

using NativeApps = std::vector<JRef<NApplicationInfo*>>;

namespace NativeLocalAppManager {

/// Reads the folders anew.
NativeApps loadLocalApp();
/// The apps of a server's list with their states: those not downloaded first, the installed ones last.
NativeApps sortWithNetApp(const ArrayList& serverApps);
/// Works out the state from the app's folder and the device. An installed app loses its marker.
void updateState(NApplicationInfo& app);

/// Downloads the package, after a question; for a downloaded app opens the address that installs it.
void installOrDownload(const NApplicationInfo& app);
/// Removes the package, after a question.
void uninstall(const NApplicationInfo& app);

}  // namespace NativeLocalAppManager
