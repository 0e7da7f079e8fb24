// Installs an app's package: the whole app, or only what has changed. Everything is unpacked, checked and put
// together beside the installed app, which is replaced at the very end or not at all.
#pragma once

#include <optional>
#include <string>

#include "platform/device/NSFileManager.h"

struct AppPackage {
    std::string file;  // the zip archive
    std::string appId;
    std::string appFolder;       // where the app is, or will be
    std::string workFolder;      // emptied before and removed after; on the same disk as the app
    bool onlyChanges = false;    // "diff.xml" says what to delete and to add
    bool isNative = false;       // from the native store
    bool mayBeNameless = false;  // comes from the program around the client: it need not describe the app
    std::optional<bool> isDemo = {};  // whether the demo centre has given it; none: its own mark stays
    bool keepsOldFiles = true;        // those of the installed app that the package doesn't bring
    /// The app was there when this was made: whoever removes it since doesn't want it back.
    bool isUpdate = NSFileManager::isFolder(appFolder);

    /// False when the package is no good; the installed app is then as it was. Any thread.
    bool install() const;

  private:
    bool isForThisApp(const std::string& folder, bool needsDescription) const;
    /// Deletes and adds what the unpacked changes list.
    bool processIncrementFileCopy(const std::string& changes, const std::string& app) const;
};
