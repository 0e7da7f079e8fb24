// How the lines and polygons of a map look. The map's own style gives the defaults, and a script may pass a
// style text with the same keys for each shape: "line-color:#ff0000;line-size:4".
#pragma once

#include <string>

#include "platform/map/ShapeLayer.h"

class CSSTable;

struct ShapeStyle {
    static constexpr unsigned Purple = 0xff800080;

    unsigned lineColor = Purple;
    int lineSize = 1;
    unsigned polygonLineColor = Purple;
    float polygonLineOpacity = 1;
    int polygonLineSize = 1;
    unsigned polygonBackgroundColor = 0;
    float polygonBackgroundOpacity = 0;

    static ShapeStyle ofView(const CSSTable& style);
    /// What can't be read in the text stays as it is.
    ShapeStyle withText(const std::string& styleText) const;
    /// A shape of this look, still without points.
    MKOverlay overlay(bool isPolygon) const;
};
