// Sends usage logs to the analytics server, as one JSON document.
#pragma once

#include <functional>

#include "platform/loop/RunLoop.h"
#include "view/usage/UsageRecords.h"

struct UsagePostData {
    std::string serverURL;
    UsageTerminalInfo terminal;
    std::vector<UsageEntry> entries;
    bool timesAsNumbers = false;  // as stored logs have them; a row that is sent at once has texts only

    /// Servers expect one form of the document over HTTP and another over HTTPS.
    std::string document() const;
    /// Returns at once. Success is the server's own word for it, in an answer of status 2xx.
    void postDataLogs(RunLoop::Target target, std::function<void(const UsageDataStatus&)> done) const;
};
