#include "html/js/controls/richtext/JSEFontValue.h"

#include "html/js/controls/form/FormRows.h"
#include "html/js/dom/JSElementValue.h"
#include "html/view/richtext/EFontView.h"
#include "os/utils/Paths.h"

using namespace ElementRows;
using namespace FormRows;

namespace {
/// Unknown names become "_blank".
ScriptProperty knownTarget(int number) {
    ScriptProperty row = linkTarget<AttrTarget>(ElementRows::Target, number);
    row.write = [](View& view, ScriptArgument name) {
        if (name.isNull()) return;
        const auto code = static_cast<char>(Utils::getTargetTypebyString(name.text()));
        view.getAttributes()->setAttribute(AttrTarget, Utils::getTargetType(code));
    };
    return row;
}
}  // namespace

const ScriptClass JSEFontValue::eFontClass_{
    .name = "efont",
    .base = &JSElementValue::elementClass_,
    .construct = [](ScriptCall&) -> Object* { return nullptr; },
    .properties = {attribute<AttrHref>("href", 0),
                   id(1, "id|form"),
                   name(2),
                   {"innerHTML // the markup inside", 3, Enumerable,
                    [](EFontView& text) { return text.getInnerHTML(); },
                    [](EFontView& text, ScriptArgument markup) { text.setInnerHTML(markup.text()); }},
                   knownTarget(4),
                   className(5),
                   objName(6, "efont")},
};
