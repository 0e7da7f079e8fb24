#include "html/js/util/JSUtilValue.h"

#include "html/js/util/UtilTables.h"

static UtilTable allFunctions() {
    UtilTable all;
    const auto add = [&all](const UtilTable& theme) { all.insert(all.end(), theme.begin(), theme.end()); };
    add(archiveFunctions());
    add(codecFunctions());
    add(constantFunctions());
    add(contactFunctions());
    add(deviceFunctions());
    add(downloadFunctions());
    add(fileFunctions());
    add(jobFunctions());
    add(locationFunctions());
    add(networkFunctions());
    add(patternLockFunctions());
    add(phoneFunctions());
    add(pushFunctions());
    add(settingFunctions());
    add(soundFunctions());
    add(windowFunctions());
    return all;
}

const ScriptClass JSUtilValue::utilClass_{
    .name = "Util",
    .properties = {{"form", 0, ScriptProperty::Enumerable}},
    .methods = allFunctions(),
};
