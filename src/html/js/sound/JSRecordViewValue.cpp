#include "html/js/sound/JSRecordViewValue.h"

#include "html/js/dom/ElementRows.h"
#include "html/js/dom/JSElementValue.h"
#include "html/js/sound/JSRecordValue.h"
#include "html/view/record/RecordView.h"

using enum ScriptProperty::Access;

namespace {

ScriptValue valueOf(RecordView& field) {
    return field.getSelectInfo() ? ScriptValue(field.getValue()) : nullptr;
}

ScriptValue fileName(RecordView& field) {
    if (!field.getSelectInfo()) return nullptr;
    const std::string& path = field.getSelectInfo()->filePath;
    return path.substr(path.rfind('/') + 1);
}

}  // namespace

const ScriptClass JSRecordViewValue::recordViewClass_{
    .name = "record",
    .base = &JSElementValue::elementClass_,
    .properties =
        {ElementRows::id(0),
         {"objName", 1, ReadOnly, "record"},
         ElementRows::name(2),
         {"path // the folder of new memos", 3, Enumerable,
          [](RecordView& field) { return field.getRecordFolderPath(); },
          [](RecordView& field, ScriptArgument value) { field.setRecordFolderPath(cText(value.text())); }},
         {"value -> text or null // the memo's file", 4, ReadOnly, valueOf},
         ElementRows::className(5),
         {"filename -> text or null", 6, ReadOnly, fileName},
         {"maxtime // seconds, 1 to 3600: any other number counts as 60", 7, Enumerable,
          [](RecordView& field) { return int(field.maxTime); },
          [](RecordView& field, ScriptArgument value) {
              field.maxTime = JSRecordValue::limitFrom(value.text());
          }},
         {"recordtime // its length in seconds", 8, ReadOnly,
          [](RecordView& field) { return field.getSelectInfo() ? field.getSelectInfo()->totalTime : 0; }}},
};
