// What scripts know of file fields, attachments and the file chooser.
#include "html/js/ScriptTable.h"
#include "html/js/controls/files/JSFileChoiceValue.h"
#include "html/js/controls/files/JSFileSetValue.h"
#include "html/js/controls/files/JSInputFileValue.h"

ScriptTable fileScripts() {
    return {
        .controls = {{TagInput, &JSInputFileValue::fileClass_, "file"},
                     {TagFileset, &JSFileSetValue::fileSetClass_}},
        .classes = {&JSFileChoiceValue::fileChoiceClass_},
    };
}
