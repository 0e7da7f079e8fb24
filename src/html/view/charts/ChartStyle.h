// How a chart looks. Classes of the style file set all of it, elements in the page change single keys. Each
// kind of chart uses the fields that it knows.
#pragma once

#include <functional>
#include <string>
#include <vector>

#include "html/view/charts/ChartKind.h"
#include "html/view/charts/ChartScale.h"

enum class LegendPlace { Hidden, Right, Left, Top, Bottom };
enum class CurveShape { None, Round, Triangle, Rectangle };

struct ChartStyle {
    static constexpr unsigned Black = 0xff000000;
    static constexpr unsigned White = 0xffffffff;

    explicit ChartStyle(ChartKind chartKind = ChartKind::Column);

    ChartKind kind;

    bool showTitle = false;
    bool showTitleX = false;
    bool showTitleY = false;
    LegendPlace legend = LegendPlace::Hidden;
    bool showTable = false;  // the values stand below the plot, in place of a legend
    ScaleRule scaleRule = ScaleRule::Rounded;
    bool showAxisY = false;
    bool showLine = false;
    bool labelShowsValue = false;
    bool labelShowsName = false;
    bool labelShowsPercent = false;
    std::string labelSuffix;
    bool verticalLabels = false;
    double columnWidth = 1;  // in em, as the next two
    double columnGap = 1;    // around a group
    double columnSpace = 0;  // inside a group
    int curveLineWidth = 1;
    std::vector<CurveShape> nodeShapes = {CurveShape::None, CurveShape::Round, CurveShape::Triangle,
                                          CurveShape::Rectangle};

    unsigned backgroundColor = 0;
    std::string backgroundImage;
    std::vector<unsigned> palette;
    unsigned nameColor = Black;
    unsigned labelColor = Black;
    unsigned lineColor = Black;
    std::string popColor = "#000000";  // as written: both go into the markup of a note
    std::string popBackColor = "#FFFFFF";

    unsigned colorOf(size_t series) const {
        return palette.empty() ? Black : palette[series % palette.size()];
    }
    CurveShape shapeOf(size_t series) const { return nodeShapes[series % nodeShapes.size()]; }
    /// With one decimal where it isn't 0, and the suffix.
    std::string labelOf(double value) const;
    std::string noteColor() const { return hasLabelColor_ ? popColor : "#000000"; }

    /// The text of a key; empty when it is missing.
    using Keys = std::function<std::string(const char* key)>;
    /// The file that a path of the page means.
    using Resolver = std::function<std::string(const std::string& path)>;

    // A class of the style file sets every key, an element in the page only those that it has.
    void parseLayoutClass(const Keys& keys);
    void parseColorClass(const Keys& keys, const Resolver& resolve);
    void parseLayoutTag(const Keys& keys);
    void parseColorTag(const Keys& keys, const Resolver& resolve);

  private:
    void setLabelFormat(const std::string& format, bool isClass);
    void setScaleRule(const std::string& name);
    void setNodeShapes(const std::string& names);
    void changePalette(const std::string& colors);
    unsigned inkOf(const std::string& text) const;

    bool hasLabelColor_ = true;  // a class of columns or pies without one shows its notes in black
};
