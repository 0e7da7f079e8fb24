#include "html/css/StyleNames.h"

#include <algorithm>
#include <unordered_set>

#include "html/css/StyleData.h"
#include "os/utils/Colours.h"
#include "os/utils/FontSizes.h"
#include "os/utils/Sizes.h"
#include "platform/base/Ascii.h"

namespace {

/// All that some view reads.
// clang-format off
constexpr std::string_view Names =
    " align alpha back-border-color back-border-radius back-button-background-color back-icon"
    " background-click-color background-click-image background-color background-current-color"
    " background-current-image background-fillmode background-image background-opacity background-radius"
    " background-selected-color border-bottom-size border-color border-color-focus border-current-color"
    " border-left-size border-radius border-right-size border-size border-top-size bottom"
    " button-background-click-color button-background-color button-click-color button-color"
    " button-location cell-background-click-color cell-background-click-image cell-background-color"
    " cell-background-current-color cell-background-current-image cell-background-image"
    " cell-background-opacity cell-background-radius cell-height cell-padding cell-width click-color"
    " clickicon clickricon closeanimation col color color-focus colspacing current-color display"
    " distance endangle fill font-size font-style font-weight footer-color footer-font-size height"
    " hideicon hidericon icon icon-bottom-overlay icon-overlay icon-top-click-overlay icon-top-overlay"
    " icon-width iconclose iconheight iconleaf iconopen iconvalign iconwidth index-color"
    " initialshowscroll invertimage label-color label-size layout left left-prompt-icon line-color"
    " line-height line-size location margin margin-bottom margin-left margin-right margin-top mark-color"
    " mark-current-color mark-current-opacity mark-opacity max-background-color max-width"
    " menu-background-click-color menu-background-click-image menu-background-current-color"
    " menu-background-current-image menu-background-image menu-click-color menu-color menu-current-color"
    " min-background-color min-width off-background-color on-background-color openanimation"
    " option-background-click-color option-background-color option-background-current-color overlay"
    " overlay-click overlay-width padding padding-bottom padding-left padding-right padding-top"
    " pen-color pen-color-fix pen-size point9area polygon-background-color polygon-background-opacity"
    " polygon-line-color polygon-line-opacity polygon-line-size prompt-color range rcaptionvalign rcolor"
    " rfont-size ricon riconfont-size riconheight ricontextcolor riconvalign riconwidth right"
    " right-prompt-icon rowspacing section-background-color section-color section-font-size"
    " select-background-color select-border-color select-border-radius select-button-background-color"
    " select-icon shade showtype sndcolor sndfont-size startangle submenu-background-click-color"
    " submenu-background-color submenu-background-current-color tab-background-click-color"
    " tab-background-color tab-background-current-color tab-background-current-image"
    " tab-background-image text-align text-decoration text-valign tip-background-color"
    " tip-background-image tip-border-color tip-border-radius tip-border-size tip-color tip-font-size"
    " tip-font-weight tip-height tip-overlay tip-padding tip-right tip-top tip-width"
    " title-background-color title-caption title-clickicon title-collapseicon title-color"
    " title-expandicon title-font-size title-icon title-overlay title-overlay-click title-title top"
    " vertical-align visibility width windowtype ";
// clang-format on

/// Whether it is one of the words, which blanks surround.
bool isAmong(std::string_view words, std::string_view word) {
    return words.find(" " + std::string(word) + " ") != words.npos;
}

bool isColor(std::string_view value) {
    const JRef<String*> text = newString(std::string(value));
    const unsigned color = Utils::parseColorStr(text, 1);
    return color != 1 && (color != 0 || !value.starts_with("rgb"));
}

/// Of one to four lengths the first that is none.
std::string_view wrongLength(std::string_view text, bool mayFillRest) {
    while (!(text = trimmedStyleText(text)).empty()) {
        const std::string_view one = text.substr(0, text.find_first_of(" \t\r\n"));
        const StyleLength length = readStyleLength(one);
        if (length.kind == StyleLength::Unset || (length.value == SizeFillRest && !mayFillRest)) return one;
        text.remove_prefix(one.size());
    }
    return {};
}

/// False where a single size has a unit that its readers don't know: fonts have no pixels, borders no "em".
bool isSizeOf(std::string_view name, std::string_view value) {
    const JRef<String*> text = newString(std::string(value));
    if (name.ends_with("font-size")) return Utils::getFontSizeByValue(text, SizeNotSet, true) != SizeNotSet;
    if (name.ends_with("border-size") || name.ends_with("radius") || name == "pen-size" ||
        name == "line-height" || (name.starts_with("border-") && name.ends_with("-size")))
        return Utils::getPixelByData(text, false, SizeNotSet, true) != SizeNotSet;
    const bool isLength = name.ends_with("width") || name.ends_with("height") || name.ends_with("spacing");
    return !isLength || readStyleLength(value).kind != StyleLength::Unset;
}

/// False for a word that a property with a few words doesn't know.
bool isWordOf(std::string_view name, std::string_view value) {
    constexpr std::pair<std::string_view, std::string_view> words[] = {
        {"display", " none block "},           {"visibility", " hidden visible inherit "},
        {"font-weight", " bold normal "},      {"font-style", " italic oblique normal "},
        {"text-align", " left center right "}, {"vertical-align", " top middle bottom "}};
    for (const auto& [property, known] : words)
        if (name == property) return isAmong(known, newString(std::string(value))->toLowerCase()->str());
    return true;
}

/// The part of a value that its style doesn't know; empty when it may have an effect.
std::string_view wrongPart(std::string_view name, std::string_view value) {
    if (name.ends_with("color")) return isColor(value) ? std::string_view() : value;
    if (name == "width" || name == "height" || name.starts_with("margin") || name.starts_with("padding"))
        return wrongLength(value, name == "width");
    return isWordOf(name, value) && isSizeOf(name, value) ? std::string_view() : value;
}

/// "rgba(0, 0, 0, 0)" counts as transparent, as all that begins with "rgb" and can't be read.
bool isClear(std::string_view color) {
    return color.starts_with("rgba") && color.find_first_not_of("0.% )", color.rfind(',') + 1) == color.npos;
}

}  // namespace

bool isStyle(std::string_view name) {
    static const std::unordered_set<std::string_view> known = [] {
        std::unordered_set<std::string_view> names;
        for (std::string_view rest = trimmedStyleText(Names); !rest.empty();) {
            const std::string_view next = rest.substr(0, rest.find(' '));
            names.insert(next);
            rest = trimmedStyleText(rest.substr(next.size()));
        }
        return names;
    }();
    // These begin the names of another part's styles.
    for (const std::string_view part : {"preview", "checkbox-"})
        if (name.starts_with(part)) name.remove_prefix(part.size());
    return known.contains(name);
}

std::string styleFault(std::string_view name, std::string_view value) {
    if (!isStyle(name)) return "there is no style \"" + std::string(name) + "\"";
    const std::string_view wrong = wrongPart(name, value);
    return wrong.empty() ? ""
                         : "\"" + std::string(wrong) + "\" is no value for \"" + std::string(name) + "\"";
}

bool isUnreadMeasure(std::string_view name, std::string_view value) {
    // Words such as "auto" and "none" take back what stands before them.
    const bool isWord = std::ranges::all_of(value, [](char c) { return isLetter(c) || c == '-'; });
    if (isWord || !isWordOf(name, value) || isClear(value) || !isStyle(name)) return false;
    // Of "0 auto" the sides that can be read count.
    const std::string_view wrong = wrongPart(name, value);
    return wrong == value || wrong.find('(') != wrong.npos;
}
