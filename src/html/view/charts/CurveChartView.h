// A report of the type "curvechart": a line for each series, through a point for each data row.
#pragma once

#include "html/view/charts/AxisChartView.h"
#include "html/view/charts/CurveLayout.h"

class CurveChartView : public AxisChartView {
  public:
    explicit CurveChartView(Element* source) : AxisChartView(source, ChartKind::Curve) {}

    const CurveLayout& layout() override;

  private:
    void forgetLayout() override { layout_.reset(); }
    /// A header alone gives axes and legend.
    bool hasPicture() const override { return !chart_.rows().empty() && chart_.seriesCount > 0; }
    void paintChart(Graphics& graphics) override;
    void paintLegend(Graphics& graphics);
    void paintTable(Graphics& graphics, size_t firstRow, size_t endRow);
    void paintScale(Graphics& graphics);
    void paintCurve(Graphics& graphics, size_t series, size_t firstRow, size_t endRow);
    void paintLabels(Graphics& graphics, size_t row);

    std::optional<CurveLayout> layout_;
};
