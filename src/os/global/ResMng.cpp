#include "os/global/ResMng.h"

#include <memory>

#include "os/base/Logger.h"
#include "os/global/AppUnits.h"
#include "os/utils/Sizes.h"
#include "platform/device/NSBundle.h"
#include "platform/device/NSFileManager.h"
#include "platform/device/NSString.h"

namespace {
ResMng* current = nullptr;
constexpr int LargestDp = 160;
}  // namespace

ResMng::ResMng() {
    current = this;
    initFontSizeList();
}

ResMng::~ResMng() {
    if (current == this) current = nullptr;
}

ResMng* ResMng::getInstance() {
    static std::unique_ptr<ResMng> own;  // where no main object made one
    if (!current) own = std::make_unique<ResMng>();
    return current;
}

JRef<String*> ResMng::getResVal(const JRef<String*>& key) {
    return newString(getResVal(key ? key->str() : ""));
}
JRef<String*> ResMng::getResVal(const char* key) {
    return newString(getResVal(std::string(key ? key : "")));
}
std::string ResMng::getResVal(const std::string& key) {
    return NSBundle::mainBundle().localizedStringForKey(key, key);
}

std::string ResMng::labelled(const char* key, const std::string& value) {
    return getResVal(std::string(key)) + ":" + value;
}

JRef<String*> ResMng::textAbout(const char* key, const JRef<String*>& value) {
    std::string text = getResVal(std::string(key));
    const size_t mark = text.find("%s");
    if (mark != std::string::npos) text.replace(mark, 2, cText(value));
    return newString(text);
}

JRef<String*> ResMng::inUserLanguage(const JRef<String*>& text) {
    constexpr const char *KeyStart = "@{%", *KeyEnd = "%}@";
    if (!text || text->length() < 6 || !text->startsWith(KeyStart) || !text->endsWith(KeyEnd)) return text;
    // Some text tables hold the key with its marks, most without.
    const JRef<String*> found = getResVal(text);
    return found->equals(text) ? getResVal(text->substring(3, text->length() - 3)) : found;
}

JRef<String*> ResMng::getXmlVal(const std::string& name, const std::string& type) {
    const auto path = NSBundle::mainBundle().pathForResource(name, type);
    return path ? new String(NSFileManager::readFile(*path)) : new String();
}

void ResMng::initFontSizeList() {
    pointSizes_.assign(LargestDp + 1, -1);
    int size = 0;
    for (int dp = 1; dp <= LargestDp; ++dp) {
        const int room = Utils::getPixelByDp(dp);
        while (size < LargestDp - 1 && UIFont::lineHeightOfSize(size + 1) <= room) ++size;
        if (size > 0 && UIFont::lineHeightOfSize(size + 1) > room)
            pointSizes_[static_cast<size_t>(dp)] = size;
    }
}

int ResMng::getFontSize(int dp) {
    if (AppUnits::inForce().useIos6Font) return getIOS6FontSize(dp);
    return dp >= 1 && dp <= LargestDp ? pointSizes_[static_cast<size_t>(dp)] : -1;
}

int ResMng::getIOS6FontSize(int dp) {
    if (ios6Sizes_.empty()) {
        const auto path = NSBundle::mainBundle().pathForResource("font4IOS6", "plist");
        const PropertyList table = path ? PropertyList::readDictionary(*path) : PropertyList();
        for (const auto& [key, size] : table.entries())
            ios6Sizes_[atoi(key.c_str())] = static_cast<int>(size.integer());
    }
    const auto found = ios6Sizes_.find(dp);
    if (found != ios6Sizes_.end()) return found->second;
    KEST_LOG(LogWarn, "No font size for %d dp", dp);
    return 17;
}
