#include "platform/device/Language.h"

#include <unicode/locid.h>

#include "platform/device/DeviceRecord.h"
#include "platform/device/NSBundle.h"
#include "platform/device/NSString.h"

std::string Language::spoken() {
    static std::string preferred, deployment, known;  // asked for each text
    const NSBundle& bundle = NSBundle::mainBundle();
    const std::string now = DeviceRecord::current().preferredLanguages().front();
    if (now != preferred || bundle.extraFolder() != deployment || known.empty()) {
        preferred = now;
        deployment = bundle.extraFolder();
        known = preferred.substr(0, preferred.find_first_of("-_"));
        if (bundle.contentsOfFolder("texts/" + known).empty()) known = "en";
    }
    return known;
}

std::string Language::tag() {
    icu::Locale where(spoken().c_str());
    UErrorCode status = U_ZERO_ERROR;
    where.addLikelySubtags(status);  // the country where most speak it
    return spoken() + "-" + NSString::lowercase(where.getCountry());
}

bool Language::isChinese() {
    return DeviceRecord::current().preferredLanguages().front().starts_with("zh");
}

std::string Language::picture(const std::string& english, const std::string& chinese) {
    const std::string language = spoken();
    if (language == "en" || language == "zh") return language == "en" ? english : chinese;
    std::string own = chinese;
    own.insert(own.rfind('.'), "_" + language);
    return NSBundle::mainBundle().pathForResource(own) ? own : english;
}
