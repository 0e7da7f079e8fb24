// The folders that bring script classes, in the order of the alphabet.
#include "html/js/ScriptTable.h"

ScriptTable albumScripts();
ScriptTable barScripts();
ScriptTable browserScripts();
ScriptTable captureScripts();
ScriptTable chartScripts();
ScriptTable clientScripts();
ScriptTable componentScripts();
ScriptTable contactScripts();
ScriptTable containerScripts();
ScriptTable dataScripts();
ScriptTable deviceScripts();
ScriptTable fileScripts();
ScriptTable formScripts();
ScriptTable gridScripts();
ScriptTable indexbarScripts();
ScriptTable listScripts();
ScriptTable mapScripts();
ScriptTable menuScripts();
ScriptTable netScripts();
ScriptTable noticeScripts();
ScriptTable penScripts();
ScriptTable pickerScripts();
ScriptTable richTextScripts();
ScriptTable rowScripts();
ScriptTable sharingScripts();
ScriptTable sliderScripts();
ScriptTable soundScripts();
ScriptTable tableScripts();
ScriptTable textScripts();
ScriptTable treeScripts();
ScriptTable utilScripts();

static std::vector<ScriptTable> collectTables() {
    std::vector<ScriptTable> tables;
    tables.push_back(albumScripts());
    tables.push_back(barScripts());
    tables.push_back(browserScripts());
    tables.push_back(captureScripts());
    tables.push_back(chartScripts());
    tables.push_back(clientScripts());
    tables.push_back(componentScripts());
    tables.push_back(contactScripts());
    tables.push_back(containerScripts());
    tables.push_back(dataScripts());
    tables.push_back(deviceScripts());
    tables.push_back(fileScripts());
    tables.push_back(formScripts());
    tables.push_back(gridScripts());
    tables.push_back(indexbarScripts());
    tables.push_back(listScripts());
    tables.push_back(mapScripts());
    tables.push_back(menuScripts());
    tables.push_back(netScripts());
    tables.push_back(noticeScripts());
    tables.push_back(penScripts());
    tables.push_back(pickerScripts());
    tables.push_back(richTextScripts());
    tables.push_back(rowScripts());
    tables.push_back(sharingScripts());
    tables.push_back(sliderScripts());
    tables.push_back(soundScripts());
    tables.push_back(tableScripts());
    tables.push_back(textScripts());
    tables.push_back(treeScripts());
    tables.push_back(utilScripts());
    return tables;
}

const std::vector<ScriptTable>& allScriptTables() {
    static const std::vector<ScriptTable> tables = collectTables();
    return tables;
}
