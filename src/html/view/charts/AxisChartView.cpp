#include "html/view/charts/AxisChartView.h"

#include "event/EventManager.h"
#include "event/OpenPageEvent.h"
#include "html/HtmlPage.h"
#include "html/view/charts/ScrolledPicture.h"
#include "markup/AttributeSet.h"
#include "markup/HtmlIds.h"
#include "os/global/Global.h"
#include "os/graphics/Graphics.h"
#include "os/utils/Encodings.h"

void AxisChartView::load() {
    isPreview_ = attributes->getAttribute_Bool(AttrIspreview, false);
    if (!isPreview_) return ReportView::load();
    const HtmlPage* page = getPage();
    auto* original = page ? dynamic_cast<AxisChartView*>(page->reportOpener.get()) : nullptr;
    if (!original || original->chart_.style.kind != chart_.style.kind) return;
    chartPage_ = original->getPage();
    copyChart(*original);
    chart_.style.backgroundColor = ChartStyle::White;
}

SizeExt AxisChartView::setSize(int availableWidth, int availableHeight, int styleWidth, int styleHeight) {
    // A preview scrolls by itself, so it takes just the room that its page has.
    const int whole = isPreview_ && availableHeight > 0
                          ? availableHeight
                          : int(Global::getGlobal()->getCurrentScreenSize().height);
    const SizeExt size(styleWidth >= 0 ? styleWidth : availableWidth, styleHeight >= 0 ? styleHeight : whole);
    if (size.width != rect.width || size.height != rect.height) forgetLayout();
    rect.setSize(size);
    return size;
}

void AxisChartView::createSysView() {
    if (!isPreview_) return ReportView::createSysView();
    showScrolledPicture(*this, hasPicture() ? layout().size : Extent());
}

void AxisChartView::moveToNewPosition(RectExt) {
    createSysView();
}

std::vector<ChartValue> AxisChartView::valuesAt(PointExt point) {
    if (!isPreview_) return {};
    const AxisLayout& places = layout();
    std::vector<ChartValue> found;
    for (auto [row, end] = places.rowsNear({point.x, point.y, 0, 0}, 1); row < end; ++row)
        for (size_t cell = 0; cell < places.values[row].size(); ++cell)
            if (places.values[row][cell].contains(point.x, point.y)) {
                if (chart_.style.kind == ChartKind::Column) found.clear();  // columns only touch
                found.push_back({row, cell});
            }
    return found;
}

HtmlPage* AxisChartView::scriptPage() {
    return isPreview_ ? chartPage_.get() : getPage();
}

void AxisChartView::drawFoucs(Graphics& graphics, unsigned color, int distance) {
    const std::optional<ChartValue> value = pressedValue();
    if (!value) return;
    RectExt frame = layout().values[value->row][value->cell];
    frame.zoom(distance);
    graphics.drawRoundRect(color, frame, 0, 0, 2);
}

void AxisChartView::onTap(int part) {
    if (isPreview_)
        ReportView::onTap(part);
    else if (chart_.hasDataRows())
        showPreview();
}

void AxisChartView::showPreview() {
    // Ends an edit: the page stays on the screen below the preview, and keys would go on into it.
    if (HtmlPage* const page = getPage()) page->setFocus(this);
    if (!getPage()) return;  // a script of that edit has removed the chart
    const ChartKind kind = chart_.style.kind;
    const bool isCurve = kind == ChartKind::Curve;
    const std::string base =
        isCurve ? "<base href='" + Utils::escapexml(getPageLocationPath())->str() + "'/>" : "";
    // The device has no key that leads back, so the page needs a bar that does.
    const std::string markup = "<html><head><title show='false'/>" + base +
                               "</head><header><titlebar title='@{%common.preview%}@' "
                               "iconhref='script:close' hidericon='true'/></header>"
                               "<body style='background-color:" +
                               (isCurve ? "#000000" : "#FFFFFF") + ";margin:0;padding:0'><report type='" +
                               nameOf(kind) + "' ispreview='true'/></body></html>";
    auto* event = new OpenPageEvent;
    event->content = newString(markup);
    event->isNewPage = true;
    event->appId = getAppId();
    event->reportKind = int(kind);
    event->reportOpener = this;
    EventManager::getInstance()->postEvent(ModuleWindows, event);
}
