#include "platform/device/DeviceRecord.h"

#include <cstdlib>
#include <cstring>
#include <string_view>

namespace {

/// The machine's setting, such as "zh_CN" out of "zh_CN.UTF-8".
std::string machineLocale() {
    for (const char* name : {"LC_ALL", "LC_MESSAGES", "LANG"}) {
        const char* value = std::getenv(name);
        if (!value || !*value) continue;
        const std::string_view text(value);
        const std::string locale(text.substr(0, text.find_first_of(".@")));
        return locale == "C" || locale == "POSIX" ? "en_US" : locale;
    }
    return "en_US";
}

/// That of its texts. Some desktops keep it apart, as a list, the first one liked best.
std::string machineLanguage() {
    const char* languages = std::getenv("LANGUAGE");
    const std::string first = languages ? std::string(languages, std::strcspn(languages, ":.@")) : "";
    return first.empty() ? machineLocale() : first;
}

}  // namespace

DeviceRecord DeviceRecord::phone() {
    return {};
}

DeviceRecord DeviceRecord::tabletDevice() {
    DeviceRecord record;
    record.tablet = true;
    record.screen = {768, 1024};
    record.model = "Tablet";
    return record;
}

DeviceRecord& DeviceRecord::current() {
    static DeviceRecord record;
    return record;
}

std::vector<std::string> DeviceRecord::preferredLanguages() const {
    if (!languages.empty()) return languages;
    const std::string locale = machineLanguage();
    if (locale == "zh_TW" || locale == "zh_HK" || locale == "zh_MO") return {"zh-Hant"};
    const std::string language = locale.substr(0, locale.find('_'));
    return {language == "zh" ? "zh-Hans" : language};
}

std::string DeviceRecord::locale() const {
    if (languages.empty() && region.empty()) return machineLocale();
    const std::string preferred = preferredLanguages().front();
    const std::string language = preferred.substr(0, preferred.find_first_of("-_"));
    if (!region.empty()) return language + "_" + region;
    if (preferred == "zh-Hant") return "zh_TW";
    return language == "zh" ? "zh_CN" : language == "en" ? "en_US" : language;
}
