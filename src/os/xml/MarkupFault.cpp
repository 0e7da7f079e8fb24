#include "os/xml/MarkupFault.h"

#include <set>

#include "os/base/Logger.h"
#include "os/utils/Paths.h"

std::string Utils::nameForAuthors(const JRef<String*>& address) {
    if (isEmpty(address)) return "a page without an address";
    const std::string name = address->str().substr(0, address->str().find('?'));
    for (const std::string& folder : {rootPath() + "/apps/", rootPath() + "/"})
        if (name.starts_with(folder)) return name.substr(folder.size());
    return name;
}

std::string Utils::markupFault(const JRef<String*>& markup, XmlParser::Scripts scripts) {
    XmlParser tokenizer(markup, scripts);
    ParseEventType event;
    do {
        event = tokenizer.read();
    } while (event != EventFault && event != EventBrokenText && event != EventEndOfDocument);
    const std::string reason =
        event == EventBrokenText
            ? "an \"&\" begins no known reference; write \"&amp;\", or \"&#169;\" for \"&copy;\""
        : tokenizer.faultReason().empty() ? "there is no element"
                                          : tokenizer.faultReason();
    return "line " + std::to_string(tokenizer.lineNumber()) + ": " + reason;
}

void Utils::logMarkupFault(const JRef<String*>& address, const JRef<String*>& markup,
                           XmlParser::Scripts scripts) {
    KEST_LOG(LogError, "%s, %s", nameForAuthors(address).c_str(), markupFault(markup, scripts).c_str());
}

void Utils::logUnreadableFile(const JRef<String*>& page, const JRef<String*>& file) {
    constexpr size_t Most = 1000;
    static std::set<std::string> told;
    const std::string line = nameForAuthors(page) + ": the file " + nameForAuthors(file) + " can't be read";
    if (told.size() < Most && told.insert(line).second) KEST_LOG(LogWarn, "%s", line.c_str());
}

JRef<String*> Utils::targetIn(const JRef<String*>& file, const JRef<String*>& link,
                              const JRef<String*>& appId) {
    const JRef<String*> target = getAbsolutionPathByappid(link, appId);
    if (isEmpty(target) && !isEmpty(link))
        KEST_LOG(LogWarn, "%s: \"%s\" leads nowhere: write \"res:%s\"", nameForAuthors(file).c_str(),
                 link->c_str(), link->c_str());
    return target;
}
