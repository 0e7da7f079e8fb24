#include "conn/background/BgServiceStatus.h"

JsonObject BgServiceStatus::getStatusJsonObjectWithBgServiceStatus() const {
    JsonObject json;
    const auto put = [&json](const char* name, const JRef<String*>& text) {
        json.put(newString(name), newString(escapeJson(cText(text))));
    };
    put("name", jobName);
    json.put(newString("id"), requestId);
    json.put(newString("type"), type);
    json.put(newString("status"), status);
    json.put(newString("result"), result);
    put("startTime", startTime);
    put("endTime", endTime);
    put("resultText", resultText);
    return json;
}
