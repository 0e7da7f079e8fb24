// What the usage agent keeps and sends.
#pragma once

#include <cstdint>
#include <map>
#include <string>
#include <vector>

/// Texts by the names of their columns. Times are milliseconds since 1970.
using UsageRow = std::map<std::string, std::string>;

/// One of the three logs: its table, and what a row of it holds.
struct UsageLog {
    const char* name;
    const char* versionKey;  // in the user defaults
    std::vector<std::string> columns;

    static const UsageLog customlog, errorlog, normallog;
    static constexpr const UsageLog* all[] = {&customlog, &errorlog, &normallog};

    /// When the row's event happened or its interval began.
    const std::string& timeColumn() const { return columns[1]; }
};

/// A row as the store holds it.
struct UsageEntry {
    const UsageLog* log;
    int64_t id;
    UsageRow row;
};

/// The device and the app, as every upload describes them.
struct UsageTerminalInfo {
    std::string appecid, appkey, sdkversion, appversion, deviceid, mnc, mcc, network, clientversion,
        lastEnterTime;
};

/// How an upload ended.
struct UsageDataStatus {
    std::string codestatus, message;
    bool isSuccess() const { return codestatus == "1"; }
};
