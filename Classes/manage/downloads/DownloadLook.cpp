#include "Classes/manage/downloads/DownloadLook.h"

#include "Classes/common/Look.h"
#include "Classes/manage/apps/AppList.h"
#include "os/global/Global.h"
#include "os/utils/Colours.h"
#include "os/utils/Images.h"
#include "platform/graphics/UIImage.h"

std::string DownloadLook::text(const char* key) const {
    return isFromClient ? "" : cText(Global::getGlobal()->getDownloadDicValueWithKey(key));
}

UIColor DownloadLook::color(const char* key, unsigned paletteColor) const {
    const unsigned themed = Utils::parseColorStr(newString(text(key)), 0);
    return Look::color(themed != 0 ? themed : paletteColor);
}

std::shared_ptr<UIImage> DownloadLook::picture(const char* key) const {
    return AppList::picture(newString(text(key)));
}

std::shared_ptr<UIImage> DownloadLook::icon(const DownloadEntry& entry) const {
    if (!isFromClient)
        if (auto themed =
                AppList::picture(Global::getGlobal()->getDownloadDicFilePathWithExt(entry.extension)))
            return themed;
    const std::string name = Utils::getIcoName(entry.extension.c_str())->str();
    return UIImage::imageNamed(name.substr(name.find(':') + 1));  // without "bundle:"
}

std::string DownloadLook::sizeText(long bytes, bool countsBytes) {
    constexpr double Kilo = 1024;
    const auto size = static_cast<double>(std::max(0L, bytes));
    char text[32];
    if (countsBytes && size < Kilo)
        std::snprintf(text, sizeof text, "%.1fB", size);
    else if (size < Kilo * Kilo)
        std::snprintf(text, sizeof text, "%.1fKB", size / Kilo);
    else
        std::snprintf(text, sizeof text, "%.1fMB", size / Kilo / Kilo);
    return text;
}
