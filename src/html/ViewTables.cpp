// The folders that bring views, in the order of the alphabet.
#include "html/ViewTable.h"

ViewTable barViews();
ViewTable browserViews();
ViewTable captureViews();
ViewTable chartViews();
ViewTable componentViews();
ViewTable containerViews();
ViewTable coreViews();
ViewTable desktopViews();
ViewTable fileViews();
ViewTable formViews();
ViewTable gridViews();
ViewTable indexbarViews();
ViewTable listViews();
ViewTable mapViews();
ViewTable menuViews();
ViewTable noticeViews();
ViewTable penViews();
ViewTable pickerViews();
ViewTable recordViews();
ViewTable previewViews();
ViewTable richTextViews();
ViewTable rowViews();
ViewTable sliderViews();
ViewTable tableViews();
ViewTable textViews();
ViewTable treeViews();

std::vector<ViewTable> allViewTables() {
    std::vector<ViewTable> tables;
    tables.push_back(barViews());
    tables.push_back(browserViews());
    tables.push_back(captureViews());
    tables.push_back(chartViews());
    tables.push_back(componentViews());
    tables.push_back(containerViews());
    tables.push_back(coreViews());
    tables.push_back(desktopViews());
    tables.push_back(fileViews());
    tables.push_back(formViews());
    tables.push_back(gridViews());
    tables.push_back(indexbarViews());
    tables.push_back(listViews());
    tables.push_back(mapViews());
    tables.push_back(menuViews());
    tables.push_back(noticeViews());
    tables.push_back(penViews());
    tables.push_back(pickerViews());
    tables.push_back(recordViews());
    tables.push_back(previewViews());
    tables.push_back(richTextViews());
    tables.push_back(rowViews());
    tables.push_back(sliderViews());
    tables.push_back(tableViews());
    tables.push_back(textViews());
    tables.push_back(treeViews());
    return tables;
}
