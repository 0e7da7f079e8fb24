// What an index bar shows and how: filled by the page view, read by its table.
#pragma once

#include <memory>
#include <string>
#include <vector>

struct IndexBarItemAttribute {
    std::string href, target, urlType, fileName;
    std::string icon;  // a file's path, or an address
    std::string caption, sndCaption;
};

struct SectionAttribute {
    std::string text;       // of the header
    std::string indexText;  // in the index strip
    std::vector<IndexBarItemAttribute> items;
};

struct IndexbarVariables {
    int width = 0;
    bool isShowSectionHeader = true;
    bool isShowIcon = false;
    bool isHideTip = false;
    bool cached = false;  // remote icons may come from the disk
    bool hasSndCaption = false;
    std::string defaultIcon;  // path
    std::string footerText;
    // Colours are ARGB.
    unsigned backgroundColor = 0xFFFFFFFF, backgroundClickColor = 0xFFDEDEDE;
    unsigned textColor = 0xFF333333, sndColor = 0xFF999999;
    int fontSize = 20, sndFontSize = 14;
    int iconWidth = 44, iconHeight = 44;
    unsigned borderColor = 0xFFAAAAAA;
    int borderWidth = 1;
    unsigned sectionBackgroundColor = 0xFFDEDEDE, sectionColor = 0xFF666666;
    int sectionFontSize = 16;
    unsigned indexColor = 0xFF999999, footerColor = 0xFF999999;
    int footerFontSize = 20;
    unsigned tipColor = 0xFFFFFFFF, tipBackgroundColor = 0xFF000000;
    int tipFontSize = 60;
    int tipWidth = 80, tipHeight = 80;
};

using IndexbarSections = std::shared_ptr<const std::vector<SectionAttribute>>;
using IndexbarSettings = std::shared_ptr<const IndexbarVariables>;
