// The colours and icons of the list of downloads: the client's own, or over an app what that app's theme
// says.
#pragma once

#include "Classes/bridge/BridgeDelegates.h"
#include "platform/graphics/UIColor.h"

struct DownloadLook {
    bool isFromClient = true;
    bool countsBytes = true;  // of a file below a kilobyte

    /// The theme's value of that key; empty in the client's own look.
    std::string text(const char* key) const;
    UIColor color(const char* key, unsigned paletteColor) const;
    /// None where the theme names no picture.
    std::shared_ptr<UIImage> picture(const char* key) const;
    std::shared_ptr<UIImage> icon(const DownloadEntry& entry) const;

    /// "1023.0B" or, uncounted, "1.0KB"; "2.5MB".
    static std::string sizeText(long bytes, bool countsBytes);
};
