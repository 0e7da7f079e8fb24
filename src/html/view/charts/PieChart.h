// A report of the type "piechart": a sector for each data row. It has no preview; a tap on a sector acts at
// once.
#pragma once

#include "html/view/charts/PieLayout.h"
#include "html/view/charts/ReportView.h"

class PieChart : public ReportView {
  public:
    explicit PieChart(Element* source) : ReportView(source, ChartKind::Pie) {}

    SizeExt setSize(int availableWidth, int availableHeight, int styleWidth, int styleHeight) override;
    int getPreferredSpan(int axis) override;
    const PieLayout& layout();
    /// Leaves the bare pie: no title, no legend, no labels.
    void clearStatus();

  private:
    void forgetLayout() override { layout_.reset(); }
    void paintChart(Graphics& graphics) override;
    void paintSectors(Graphics& graphics);
    /// Outlines the sector under the finger.
    void drawFoucs(Graphics& graphics);
    void paintLabels(Graphics& graphics);
    void paintLegend(Graphics& graphics);
    std::vector<ChartValue> valuesAt(PointExt point) override;

    std::optional<PieLayout> layout_;
};
