#include "html/view/record/Recording.h"

#include "platform/base/Unicode.h"
#include "platform/device/NSBundle.h"

std::string Recording::lengthText() const {
    std::string text;
    const auto add = [&text](int number, const char* unit) {
        text += (!text.empty() && number < 10 ? "0" : "") + std::to_string(number) + NSLocalizedString(unit);
    };
    const bool hasHours = totalTime > 3600, hasMinutes = totalTime > 60;
    if (hasHours) add(totalTime / 3600, "common.hour");
    if (hasMinutes) add(hasHours ? totalTime / 60 % 60 : totalTime / 60, "common.minutes");
    add(hasMinutes ? totalTime % 60 : totalTime, "common.seconds");
    return std::string(trimmed(text));
}
