// The base of column and curve charts. In a page they show the rows that fit, and a tap opens a preview: a
// page of its own in which the whole chart scrolls and single values can be tapped.
#pragma once

#include "html/view/charts/AxisLayout.h"
#include "html/view/charts/ReportView.h"

class AxisChartView : public ReportView {
  public:
    SizeExt setSize(int availableWidth, int availableHeight, int styleWidth, int styleHeight) override;
    void createSysView() override;
    void moveToNewPosition(RectExt to) override;
    void onTap(int part) override;

    /// For the present size; the chart must have a picture.
    virtual const AxisLayout& layout() = 0;

  protected:
    using ReportView::ReportView;

    bool isPreview() const { return isPreview_; }
    void load() override;
    Extent pictureSize() override { return layout().size; }
    std::vector<ChartValue> valuesAt(PointExt point) override;
    HtmlPage* scriptPage() override;
    /// Frames the value under the finger.
    void drawFoucs(Graphics& graphics, unsigned color, int distance);

  private:
    void showPreview();

    bool isPreview_ = false;
    WeakRef<HtmlPage> chartPage_;  // of a preview: that of its chart, which scripts may write anew meanwhile
};
