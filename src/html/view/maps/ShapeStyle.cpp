#include "html/view/maps/ShapeStyle.h"

#include <functional>
#include <map>
#include <sstream>

#include "html/css/CSSTable.h"
#include "os/base/Texts.h"
#include "os/utils/Colours.h"
#include "os/utils/Sizes.h"
#include "os/utils/Text.h"
#include "platform/device/NSString.h"

namespace {

std::map<std::string, std::string> parseLineStyle(const std::string& text) {
    std::map<std::string, std::string> values;
    std::istringstream items(text);
    for (std::string item; std::getline(items, item, ';');) {
        item = NSString::trim(item);
        const size_t colon = item.find(':');
        if (colon != std::string::npos && colon == item.rfind(':'))
            values[item.substr(0, colon)] = item.substr(colon + 1);
    }
    return values;
}

/// All but the size of lines, which the two kinds of style count differently.
void read(ShapeStyle& style, const std::function<JRef<String*>(const char* key)>& valueOf) {
    const auto readColor = [&](const char* key, unsigned& color) {
        if (const JRef<String*> text = valueOf(key); !isEmpty(text))
            color = Utils::parseColorStr(text, color);
    };
    const auto readOpacity = [&](const char* key, float& opacity) {
        if (const JRef<String*> text = valueOf(key)) opacity = std::min(1.0f, text->parseToFloat(opacity));
    };
    readColor("line-color", style.lineColor);
    readColor("polygon-line-color", style.polygonLineColor);
    readColor("polygon-background-color", style.polygonBackgroundColor);
    readOpacity("polygon-line-opacity", style.polygonLineOpacity);
    readOpacity("polygon-background-opacity", style.polygonBackgroundOpacity);
    if (const JRef<String*> text = valueOf("polygon-line-size"); !isEmpty(text))
        style.polygonLineSize = Utils::getPixelByDp(text, style.polygonLineSize);
}

/// No colour at all stays unseen.
UIColor withOpacity(unsigned color, float opacity) {
    return toUIColor(color).colorWithAlphaComponent(color == 0 ? 0 : opacity);
}

}  // namespace

ShapeStyle ShapeStyle::ofView(const CSSTable& style) {
    ShapeStyle shapes;
    read(shapes, [&style](const char* key) { return style.get(key); });
    shapes.lineSize = Utils::getPixelByDp(style.get("line-size"), shapes.lineSize);
    return shapes;
}

ShapeStyle ShapeStyle::withText(const std::string& styleText) const {
    auto values = parseLineStyle(styleText);
    ShapeStyle shapes = *this;
    read(shapes, [&values](const char* key) { return newString(values[key]); });
    if (const std::string& size = values["line-size"]; !size.empty())
        shapes.lineSize = Utils::parseToInt(newString(size), lineSize);
    return shapes;
}

MKOverlay ShapeStyle::overlay(bool isPolygon) const {
    const CGFloat width = std::max(1, isPolygon ? polygonLineSize : lineSize);
    if (!isPolygon) return {.coordinates = {}, .strokeColor = toUIColor(lineColor), .lineWidth = width};
    return {.coordinates = {},
            .isPolygon = true,
            .strokeColor = withOpacity(polygonLineColor, polygonLineOpacity),
            .fillColor = withOpacity(polygonBackgroundColor, polygonBackgroundOpacity),
            .lineWidth = width};
}
