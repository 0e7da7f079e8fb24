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

    /// What is missing or can't be deciphered has its default.
    static FtpSettings loadSetting();
    static FtpSettings from(const PropertyList& stored);
    /// Name and password are enciphered with a key of this installation, which lies outside the shared
    /// folder.
    bool saveSetting() const;

    /// Whether a server would behave the same with these.
    bool worksLike(const FtpSettings& other) const;
};
