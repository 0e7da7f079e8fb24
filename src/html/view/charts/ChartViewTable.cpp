// The tags of charts, the sheet and the canvas.
#include "html/ViewTable.h"
#include "html/view/charts/CanvasView.h"
#include "html/view/charts/ColumnchartView.h"
#include "html/view/charts/CurveChartView.h"
#include "html/view/charts/PieChart.h"
#include "html/view/charts/SheetView.h"

ViewTable chartViews() {
    return {
        {TagReport, make<ColumnchartView>, "columnchart"},
        {TagReport, make<PieChart>, "piechart"},
        {TagReport, make<CurveChartView>, "curvechart"},
        {TagSheet, make<SheetView>},
        {TagCanvas, make<CanvasView>},
    };
}
