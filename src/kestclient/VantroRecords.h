// The records through which a program that embeds the client reads and writes its settings, apps and
// downloads.
#pragma once

#include <cstdint>
#include <string>

struct VantroSettingInfo {
    std::string ip;  // server
    int port = 0;
    int sslport = 0;
    bool isssl = false;
    int cachetime = 0;  // days
    std::string qvltoken = {};
    std::string qvlesn = {};
    std::string qvlimsi = {};
    std::string qvlclientid = {};
};

struct VantroRegisterInfo {
    std::string phone;
    std::string name;
    std::string ec;  // enterprise code
};

struct VantroAppInfo {
    std::string appId;
    std::string appName;
    std::string description;
    std::string localVersion;
    std::string serverVersion;
    std::string date;
    std::string homepageSrc;
    std::string vendorUrl;
    std::string vendorEmail;
    std::string orientation;
    std::string iconMain;
    std::string iconLogo;
    std::string iconSelectedLogo;
    std::string size;
    bool isLand = false;
};

struct VantroDownloadInfo {
    int type = 0;
    std::string fileName;
    std::string filePath;
    std::string url;
    int64_t totalSize = 0;  // bytes
    int64_t downloadedSize = 0;
    std::string updateTime;
};
