// The charts that a report element can be. They share one vocabulary and differ in small things.
#pragma once

enum class ChartKind { Column, Pie, Curve };

/// The element's "type", which also names the chart's groups in the style file.
constexpr const char* nameOf(ChartKind kind) {
    return kind == ChartKind::Column ? "columnchart" : kind == ChartKind::Pie ? "piechart" : "curvechart";
}
