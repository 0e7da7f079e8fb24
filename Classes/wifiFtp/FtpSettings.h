// Login and port of the FTP server, as data/sys/ftp.plist keeps them.
#pragma once

#include <string>

#include "platform/device/PropertyList.h"

/// Posted after saving; the user info is the file's dictionary.
inline constexpr const char* FtpSettingsChanged = "ftp_paras_changed_notification";

struct FtpSettings {
    static constexpr int DefaultPort = 2121;

    bool isAnonymous = true;
    std::string userName, userPwd;
    int ftpPort = DefaultPort;

    /// What is missing has its default. A file or a login that can't be read lets nobody in.
    static FtpSettings loadSetting();
    static FtpSettings from(const PropertyList& stored);
    /// Name and password are enciphered with a key of this installation, which lies outside the shared
    /// folder.
    bool saveSetting() const;

    /// Whether there is somebody who can log in.
    bool isOpen() const { return isAnonymous || (!userName.empty() && !userPwd.empty()); }
    /// Whether a server would behave the same with these.
    bool worksLike(const FtpSettings& other) const;
};
