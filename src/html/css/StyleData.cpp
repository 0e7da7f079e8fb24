#include "html/css/StyleData.h"

#include <algorithm>
#include <charconv>
#include <optional>

#include "html/css/CSSTable.h"
#include "html/css/StyleCodes.h"
#include "os/global/AppUnits.h"
#include "os/utils/Colours.h"
#include "os/utils/FontSizes.h"
#include "os/utils/Sizes.h"
#include "platform/base/Ascii.h"

namespace {
bool isWord(const JRef<String*>& text, const char* word) {
    return text && text->equalsIgnoreCase(word);
}

int displayOf(const JRef<String*>& text, int defaultDisplay) {
    if (isWord(text, "none")) return DisplayNone;
    return isWord(text, "block") ? DisplayBlock : defaultDisplay;
}

int visibilityOf(const JRef<String*>& text, int defaultVisibility) {
    if (isWord(text, "hidden")) return VisibilityHidden;
    if (isWord(text, "visible")) return VisibilityVisible;
    return isWord(text, "inherit") ? VisibilityInherit : defaultVisibility;
}

signed char horizontalOf(const JRef<String*>& text) {
    if (isWord(text, "left")) return AlignLeft;
    if (isWord(text, "center")) return AlignCenter;
    return isWord(text, "right") ? AlignRight : 0;
}

signed char verticalOf(const JRef<String*>& text) {
    if (isWord(text, "top")) return AlignTop;
    if (isWord(text, "bottom")) return AlignBottom;
    return isWord(text, "middle") ? AlignMiddle : 0;
}

constexpr std::string_view borderSideNames[] = {"border-top-size", "border-right-size", "border-bottom-size",
                                                "border-left-size"};

std::optional<int> readInt(std::string_view digits) {
    int number = 0;
    const auto [end, error] = std::from_chars(digits.data(), digits.data() + digits.size(), number);
    if (error != std::errc() || end == digits.data()) return std::nullopt;
    return number;
}

/// One to four values, as top, right, bottom and left.
void readSides(std::string_view text, StyleLength (&sides)[4]) {
    StyleLength values[4];
    int count = 0;
    while (count < 4 && !(text = trimmedStyleText(text)).empty()) {
        const size_t end = std::min(text.find_first_of(" \t\r\n"), text.size());
        values[count++] = readStyleLength(text.substr(0, end));
        text.remove_prefix(end);
    }
    if (count == 0) return;
    sides[0] = values[0];
    sides[1] = count > 1 ? values[1] : values[0];
    sides[2] = count > 2 ? values[2] : values[0];
    sides[3] = count > 3 ? values[3] : sides[1];
}
}  // namespace

std::string_view trimmedStyleText(std::string_view text) {
    const size_t first = text.find_first_not_of(" \t\r\n");
    if (first == std::string_view::npos) return {};
    return text.substr(first, text.find_last_not_of(" \t\r\n") - first + 1);
}

std::string_view withoutImportance(std::string_view value) {
    const size_t mark = value.rfind('!');
    if (mark == std::string_view::npos) return value;
    const bool isImportance = equalsIgnoringCase(trimmedStyleText(value.substr(mark + 1)), "important");
    return isImportance ? trimmedStyleText(value.substr(0, mark)) : value;
}

StyleLength readStyleLength(std::string_view written) {
    const std::string_view text = trimmedStyleText(written);
    if (text.empty()) return {};
    if (text.ends_with('%')) {
        const auto percent = readInt(text.substr(0, text.size() - 1));
        return percent ? StyleLength{*percent, StyleLength::Percent} : StyleLength{};
    }
    const JRef<String*> copy = newString(std::string(text));
    if (copy->equalsIgnoreCase("fill_parent")) return {SizeFillRest, StyleLength::Pixels};
    const int pixels = text.ends_with("em")
                           ? Utils::getFontSizeByValue(copy, SizeNotSet, true)
                           : Utils::getPixelByData(copy, AppUnits::inForce().defaultDp, SizeNotSet, true);
    return pixels == SizeNotSet ? StyleLength{} : StyleLength{pixels, StyleLength::Pixels};
}

StyleLength readStyleLength(const JRef<String*>& text) {
    return text ? readStyleLength(std::string_view(text->str())) : StyleLength{};
}

void readSideLengths(const StyleData& data, std::string_view name, StyleLength (&sides)[4]) {
    if (const StyleEntry* all = data.find(name)) readSides(all->value->str(), sides);
    constexpr std::string_view suffixes[] = {"-top", "-right", "-bottom", "-left"};
    for (const StyleEntry& one : data.entries) {
        if (!one.key.starts_with(name)) continue;
        const auto* suffix = std::ranges::find(suffixes, one.key.substr(name.size()));
        if (suffix == std::end(suffixes)) continue;
        const StyleLength length = readStyleLength(one.value);
        if (length.kind != StyleLength::Unset) sides[suffix - suffixes] = length;
    }
}

const BoxStyle& StyleData::readBox(unsigned rules) const {
    box_ = {};
    boxRules_ = rules;
    bool hasRadius = false, isFolded = false;
    for (const auto& [key, name, value] : entries) {
        const auto pixels = [&text = value] {
            return Utils::getPixelByData(text, AppUnits::inForce().defaultDp, 0, true);
        };
        if (key == "width") {
            box_.width = readStyleLength(value);
        } else if (key == "height") {
            box_.height = readStyleLength(value);
        } else if (key == "display") {
            box_.display = displayOf(value, -1);
        } else if (key == ClosedFold) {
            isFolded = true;
        } else if (key == "visibility") {
            box_.visibility = visibilityOf(value, -1);
        } else if (key == "text-align") {
            box_.textAlign = horizontalOf(value);
        } else if (key == "align") {
            box_.align = horizontalOf(value);
        } else if (key == "background-color") {
            box_.backgroundColor = Utils::parseColorStr(value, 0);
        } else if (key == "border-color") {
            box_.borderColor = Utils::parseColorStr(value, box_.borderColor);
        } else if (key == "border-size") {
            box_.borderSize = pixels();
        } else if (key == "border-radius") {
            hasRadius = true;
            box_.borderRadius = pixels();
        } else if (key == "background-radius") {
            if (!hasRadius) box_.borderRadius = pixels();
        } else if (key.starts_with("border-")) {
            for (int side = 0; side < 4; ++side) {
                if (key == borderSideNames[side]) box_.borderSides[side] = pixels();
            }
        }
        box_.setsText |= key == "font-size" || key == "color" || key == "font-weight" ||
                         key == "font-style" || key == "text-decoration" || key == "line-height";
    }
    if (isFolded) box_.display = DisplayNone;
    const StyleEntry* vertical = find("text-valign");
    if (!vertical) vertical = find("vertical-align");
    if (vertical) box_.verticalAlign = verticalOf(vertical->value);
    readSideLengths(*this, "margin", box_.margin);
    readSideLengths(*this, "padding", box_.padding);
    for (const StyleLength& side : box_.padding) box_.hasPercentPadding |= side.kind == StyleLength::Percent;
    return box_;
}
