// A report of the type "columnchart": a group of columns for each data row.
#pragma once

#include "html/view/charts/AxisChartView.h"
#include "html/view/charts/ColumnLayout.h"

class ColumnchartView : public AxisChartView {
  public:
    explicit ColumnchartView(Element* source) : AxisChartView(source, ChartKind::Column) {}

    const ColumnLayout& layout() override;

  private:
    void forgetLayout() override { layout_.reset(); }
    void paintChart(Graphics& graphics) override;
    void paintScale(Graphics& graphics);
    void paintRow(Graphics& graphics, size_t row, const RectExt& shown);
    void paintLabel(Graphics& graphics, double value, const RectExt& column);
    void paintTableFrame(Graphics& graphics);
    void paintLegend(Graphics& graphics);
    void paintLine(Graphics& graphics, int x1, int y1, int x2, int y2) const;

    std::optional<ColumnLayout> layout_;
};
