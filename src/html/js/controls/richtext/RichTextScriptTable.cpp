// What scripts know of rich text.
#include "html/js/ScriptTable.h"
#include "html/js/controls/richtext/JSEFontValue.h"

ScriptTable richTextScripts() {
    return {
        .controls = {{TagEfont, &JSEFontValue::eFontClass_}},
        .classes = {&JSEFontValue::eFontClass_},
    };
}
