#include "conn/DirectFormSubmitInfo.h"

#include "os/base/ArrayList.h"
#include "platform/base/Ascii.h"

bool DirectFormSubmitInfo::isFileAmong(const ArrayList& fields) {
    for (int i = 0; i < fields.length(); ++i)
        if (fields.at<DirectFormSubmitInfo*>(i)->type == File) return true;
    return false;
}

void DirectFormSubmitInfo::addDefaultHeaders(LinkerHashMap& headers, const char* accepted) {
    const std::pair<const char*, const char*> defaults[] = {{"Accept", accepted},
                                                            {"Accept-Language", "zh-cn"},
                                                            {"Accept-Encoding", "gzip"},
                                                            {"Accept-Charset", "utf-8"},
                                                            {"Connection", "Keep-Alive"}};
    for (const auto& [name, value] : defaults) {
        bool isGiven = false;
        for (int i = 0; i < headers.size(); ++i)
            isGiven = isGiven || (headers.valueAt(i)->getLength() > 0 &&
                                  equalsIgnoringCase(headers.keyAt(i)->toString()->str(), name));
        if (!isGiven) headers.put(name, value);
    }
}
