#include "html/js/controls/capture/JSDecodeValues.h"

#include "html/HtmlPage.h"
#include "html/js/FieldRows.h"
#include "html/js/controls/form/FormRows.h"
#include "html/js/dom/JSElementValue.h"
#include "html/view/capture/code/DecodeView.h"

using namespace ElementRows;
using namespace FormRows;

namespace {

void click(DecodeView& input) {
    if (input.isUsable()) input.startDecode();
}

void startDecode(JSDecodeWindowValue& window, ScriptCall& call) {
    if (HtmlPage* page = call.page()) window.showDecodeView(*page);
}

}  // namespace

const ScriptClass JSDecodeValue::decodeClass_{
    .name = "decode",
    .base = &JSElementValue::elementClass_,
    .construct = [](ScriptCall&) -> Object* { return nullptr; },
    .properties = {disabled(0),
                   id(1),
                   ElementRows::name(2),
                   {"type", 3, ReadOnly, "decode"},
                   value(4),
                   className(5),
                   readonly(6),
                   objName(7, "decode"),
                   {"isneededit // whether the user may type, too", 8, Enumerable,
                    [](DecodeView& input) { return input.isNeededit(); },
                    [](DecodeView& input, ScriptArgument flag) { input.setNeededit(flag.boolean(true)); }},
                   ofScript("mode", 9),
                   ofScript("dim", 10)},
    .methods = {blur(), focus(), {"click()", click}},
};

const ScriptClass JSDecodeWindowValue::decodeWindowClass_{
    .name = "Decode",
    .construct = [](ScriptCall&) { return new JSDecodeWindowValue; },
    .properties = {{"mode", 0, ReadOnly},
                   ofScript("dim", 1),
                   FieldRows::callback<&JSDecodeWindowValue::onCallback>(
                       2,
                       "onCallback -> function() // when a code has been read; not after Back. Who starts "
                       "again there may read the same label once more: skip the codes that you have"),
                   objName(3, "decodewindow"),
                   {"result // the code's text", 5, Enumerable,
                    [](DecodeWindow& window) { return window.result(); }},
                   {"time // when it was read", 6, Enumerable,
                    [](DecodeWindow& window) { return window.time(); }}},
    .methods = {{"isSuccess() -> boolean", [](DecodeWindow& window) { return window.isSuccess(); }},
                {"startDecord|startDecode()", startDecode}},
};
