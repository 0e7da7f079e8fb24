#include "html/view/charts/ChartStyle.h"

#include <algorithm>
#include <cmath>

#include "os/base/ArrayList.h"
#include "os/utils/Colours.h"
#include "os/utils/Files.h"
#include "os/utils/Text.h"
#include "platform/base/Ascii.h"

using enum ChartKind;

namespace {

const std::vector<unsigned> BuiltInPalette = {0xffefddd9, 0xffdfc3c0, 0xffc1a8a4, 0xffb1928f, 0xffa07b73};
constexpr std::string_view ValueMark = "$VALUE";
constexpr int WidestCurve = 5;

template <class T>
T byKind(ChartKind kind, T column, T pie, T curve) {
    return kind == Column ? column : kind == Pie ? pie : curve;
}
const char* legendKey(ChartKind kind) {
    return kind == Pie ? "namearea" : "proparea";
}
const char* labelKey(ChartKind kind) {
    return byKind<const char*>(kind, "columnlabelformat", "labelformat", "curvelabelformat");
}
const char* paletteKey(ChartKind kind) {
    return byKind<const char*>(kind, "columncolors", "sectorcolors", "curvecolors");
}

constexpr std::pair<const char*, bool ChartStyle::*> Flags[] = {{"showtitle", &ChartStyle::showTitle},
                                                                {"showtitlex", &ChartStyle::showTitleX},
                                                                {"showtitley", &ChartStyle::showTitleY},
                                                                {"showaxisy", &ChartStyle::showAxisY},
                                                                {"showline", &ChartStyle::showLine}};
constexpr std::pair<const char*, unsigned ChartStyle::*> Inks[] = {{"namecolor", &ChartStyle::nameColor},
                                                                   {"labelcolor", &ChartStyle::labelColor},
                                                                   {"linecolor", &ChartStyle::lineColor}};

LegendPlace legendOf(const std::string& name, ChartKind kind) {
    if (equalsIgnoringCase(name, "right")) return LegendPlace::Right;
    if (equalsIgnoringCase(name, "top")) return LegendPlace::Top;
    if (equalsIgnoringCase(name, "bottom")) return LegendPlace::Bottom;
    return kind == Pie && equalsIgnoringCase(name, "left") ? LegendPlace::Left : LegendPlace::Hidden;
}

/// "1.5em"; any other text gives the default.
double emOf(const std::string& text, double defaultValue) {
    if (!text.ends_with("em")) return defaultValue;
    const double number = Utils::strToDouble(newString(text.substr(0, text.size() - 2)), defaultValue);
    return std::isfinite(number) ? std::max(number, 0.0) : defaultValue;
}

std::vector<std::string> piecesOf(const std::string& list) {
    std::vector<std::string> pieces;
    const JRef<ArrayList*> split = Utils::splitStr(newString(list), ";");
    for (int i = 0; i < split->length(); ++i) pieces.push_back(split->at<String*>(i)->trim()->str());
    if (pieces.empty()) pieces.emplace_back();
    return pieces;
}

std::string withoutLastSemicolon(const std::string& list) {
    return list.size() > 2 && list.back() == ';' ? list.substr(0, list.size() - 1) : list;
}

unsigned parseColor(const std::string& text, unsigned defaultColor) {
    return Utils::parseColorStr(newString(text), defaultColor);
}

/// A note can't be read on nothing, nor in it.
std::string visible(const std::string& color, const char* instead) {
    return equalsIgnoringCase(color, "transparent") ? instead : color;
}
std::string popColorOf(const std::string& text, const char* instead) {
    return Utils::isColorRight(newString(text)) ? visible(text, instead) : instead;
}

std::string existing(const std::string& path) {
    return !path.empty() && Utils::isFileExist(newString(path)) ? path : "";
}

}  // namespace

ChartStyle::ChartStyle(ChartKind chartKind) : kind(chartKind) {
    if (kind != Curve) palette = BuiltInPalette;
}

std::string ChartStyle::labelOf(double value) const {
    char digits[320];
    std::string text(digits, size_t(std::snprintf(digits, sizeof digits, "%.1f", value)));
    if (text.ends_with(".0")) text.resize(text.size() - 2);
    return text + labelSuffix;
}

// ---- Layout

void ChartStyle::parseLayoutClass(const Keys& keys) {
    for (const auto& [key, flag] : Flags) this->*flag = equalsIgnoringCase(keys(key), "true");
    legend = legendOf(keys(legendKey(kind)), kind);
    showTable = kind != Pie && equalsIgnoringCase(keys("xstyle"), "excel");
    setLabelFormat(keys(labelKey(kind)), true);
    if (kind == Column) setScaleRule(keys("ystyle"));
    columnWidth = emOf(keys("column"), 1);
    columnGap = emOf(keys("columngap"), 1);
    columnSpace = emOf(keys("columnspace"), 0);
    verticalLabels = equalsIgnoringCase(keys("columnlabeldirection"), "y");
    curveLineWidth = 1;
    setNodeShapes(keys("curvenodes"));
}

void ChartStyle::parseLayoutTag(const Keys& keys) {
    std::string text;
    const auto has = [&](const char* key) { return !(text = keys(key)).empty(); };
    for (const auto& [key, flag] : Flags)
        if (has(key)) this->*flag = equalsIgnoringCase(text, "true");
    if (has(legendKey(kind))) legend = legendOf(text, kind);
    if (has("xstyle")) showTable = kind != Pie && equalsIgnoringCase(text, "excel");
    if (has(labelKey(kind)) && (kind != Pie || !isEmpty(newString(text)->trim())))
        setLabelFormat(text, false);
    if (has("ystyle") || kind == Column) setScaleRule(text);
    if (has("columnwidth")) columnWidth = emOf(text, 1);
    if (has("columngap")) columnGap = emOf(text, 1);
    if (has("columnspace")) columnSpace = emOf(text, columnSpace);
    if (has("columnlabeldirection")) verticalLabels = equalsIgnoringCase(text, "y");
    if (has("curveline"))
        curveLineWidth =
            std::clamp(Utils::parseToInt(newString(text.substr(0, text.find("px"))), 1), 1, WidestCurve);
    setNodeShapes(keys("curvenodes"));
}

void ChartStyle::setLabelFormat(const std::string& written, bool isClass) {
    const std::string format = newString(written)->toUpperCase()->str();
    const bool hasValue = format.find(ValueMark) != format.npos;
    if (kind == Column && isClass && !hasValue) {
        labelSuffix = format;
        return;
    }
    labelShowsValue = hasValue;
    labelShowsName = format.find("$NAME") != format.npos;
    labelShowsPercent = format.find("$PERCENT") != format.npos;
    labelSuffix = hasValue && kind != Pie ? format.substr(ValueMark.size()) : "";
}

void ChartStyle::setScaleRule(const std::string& name) {
    // Columns always grow from 0.
    const ScaleRule trimmed = kind == Curve ? ScaleRule::TightFromLeast : ScaleRule::Tight;
    scaleRule = equalsIgnoringCase(name, "original")     ? ScaleRule::Tight
                : equalsIgnoringCase(name, "original_e") ? trimmed
                                                         : ScaleRule::Rounded;
}

void ChartStyle::setNodeShapes(const std::string& names) {
    if (names.empty()) return;
    nodeShapes.clear();
    for (const std::string& name : piecesOf(names)) {
        nodeShapes.push_back(equalsIgnoringCase(name, "round")       ? CurveShape::Round
                             : equalsIgnoringCase(name, "triangle")  ? CurveShape::Triangle
                             : equalsIgnoringCase(name, "rectangle") ? CurveShape::Rectangle
                                                                     : CurveShape::None);
    }
}

// ---- Colours

unsigned ChartStyle::inkOf(const std::string& text) const {
    const unsigned color = parseColor(text, Black);
    return color == 0 && kind == Curve ? Black : color;
}

void ChartStyle::parseColorClass(const Keys& keys, const Resolver& resolve) {
    backgroundColor = parseColor(keys("backgroundcolor"), Black);
    backgroundImage = kind == Pie ? resolve(keys("backgroundimg")) : existing(keys("backgroundimg"));
    for (const auto& [key, ink] : Inks) this->*ink = inkOf(keys(key));
    hasLabelColor_ = kind == Curve || !keys("labelcolor").empty();

    popColor = keys("popcolor").empty() ? "#000000" : keys("popcolor");
    popBackColor = keys("popbackcolor").empty() ? "#FFFFFF" : keys("popbackcolor");
    if (kind == Pie) {
        popColor = visible(popColor, "black");
        popBackColor = visible(popBackColor, "white");
    }

    const std::string colors = keys(paletteKey(kind));
    palette.clear();
    for (const std::string& piece : piecesOf(kind == Curve ? colors : withoutLastSemicolon(colors)))
        palette.push_back(parseColor(piece, Black));
    if (kind == Column && palette.size() < 2) palette.clear();
}

void ChartStyle::parseColorTag(const Keys& keys, const Resolver& resolve) {
    std::string text;
    const auto has = [&](const char* key) { return !(text = keys(key)).empty(); };
    if (has("backgroundcolor")) {
        backgroundColor = parseColor(text, 0);
        if (kind == Curve) backgroundImage.clear();
    }
    if (has("backgroundimg")) backgroundImage = existing(resolve(text));
    for (const auto& [key, ink] : Inks)
        if (has(key)) this->*ink = inkOf(text);
    hasLabelColor_ |= has("labelcolor");
    if (has("popcolor")) popColor = popColorOf(text, "black");
    if (has("popbackcolor")) popBackColor = popColorOf(text, "white");
    if (has(paletteKey(kind))) changePalette(text);
}

void ChartStyle::changePalette(const std::string& colors) {
    palette.clear();
    for (const std::string& piece : piecesOf(withoutLastSemicolon(colors))) {
        const unsigned color = parseColor(piece, 0);
        if (kind == Pie ? color == 0 : !Utils::isColorRight(newString(piece))) {
            palette = BuiltInPalette;
            return;
        }
        if (color != 0) palette.push_back(color);
    }
}
