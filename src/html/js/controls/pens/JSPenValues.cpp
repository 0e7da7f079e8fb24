#include "html/js/controls/pens/JSPenValues.h"

#include "html/js/controls/form/FormRows.h"
#include "html/js/dom/JSElementValue.h"
#include "html/view/pens/HandSignView.h"
#include "html/view/pens/HandWritingView.h"

using namespace ElementRows;
using namespace FormRows;

namespace {

/// An object that is no function changes nothing; all other values take the function away.
void setSignFinish(HandSignView& field, ScriptArgument value) {
    if (value.function() || !value.isObject()) field.onSignFinish = value.function();
}

void openPad(HandSignView& field) {
    field.showIdiographView();
    field.setFocus(true);
}

}  // namespace

const ScriptClass JSHandsignValue::handsignClass_{
    .name = "handsign",
    .base = &JSElementValue::elementClass_,
    .properties =
        {disabled(0),
         id(1),
         ElementRows::name(2),
         {"penSize", 3, Enumerable, [](HandSignView& field) { return std::to_string(field.getPenSize()); },
          [](HandSignView& field, ScriptArgument size) { field.setPenSize(size.integer(0)); }},
         {"penColor // '#2f7de1'", 4, Enumerable, [](HandSignView& field) { return field.getPenColorText(); },
          [](HandSignView& field, ScriptArgument text) { field.setPenColor(text.text()); }},
         ofScript("bgColor", 5),
         {"onsignfinish -> function() // after the tick, also when nothing was drawn: ask getSignPath()",
          6,
          Enumerable,
          {},
          setSignFinish},
         {"timerinterval // seconds from the tick until onsignfinish runs, 3 at first. A page that closes "
          "before never hears of it: set 0",
          7, Enumerable, [](HandSignView& field) { return field.timerInterval; },
          [](HandSignView& field, ScriptArgument seconds) { field.timerInterval = seconds.integer(0); }},
         objName(8, "handsign"),
         className(9)},
    .methods = {blur(),
                {"focus() // opens the field to sign in", openPad},
                {"clear()", [](HandSignView& field) { field.clearPaintPlane(); }},
                {"getSignPath() -> text", [](HandSignView& field) { return field.getHandSignImagePath(); }}},
};

const ScriptClass JSHandWritingValue::handWritingClass_{
    .name = "handwriting",
    .base = &JSElementValue::elementClass_,
    .properties = {id(0),
                   ElementRows::name(1),
                   {"objName", 2, ReadOnly, "handwriting"},
                   {"foldername // for load", 3, Enumerable,
                    [](HandWritingView& field) { return field.getShortFolderName(); }},
                   {"filepath // the picture", 4, Enumerable,
                    [](HandWritingView& field) { return field.filePath(); }},
                   {"prompt", 5, Enumerable, [](HandWritingView& field) { return field.getPrompt(); },
                    [](HandWritingView& field, ScriptArgument text) { field.setPrompt(text.text()); }}},
    .methods =
        {{"load(folderName) -> boolean // the writing of an earlier foldername. That folder is shared, not "
          "copied. False when there is none: the field then keeps what it holds, so reset the form before",
          [](HandWritingView& field, ScriptCall& call) { return field.preLoad(cText(call[0].text())); }}},
};
