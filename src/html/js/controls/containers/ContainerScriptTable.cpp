// What scripts know of the blocks that hold other elements.
#include "html/js/ScriptTable.h"
#include "html/js/controls/containers/JSContainerValues.h"

ScriptTable containerScripts() {
    return {
        .controls =
            {
                {TagDiv, &JSDivValue::divClass_},
                {TagBody, &JSBodyValue::bodyClass_},
                {TagLeftcontainer, &JSLeftContainerValue::leftContainerClass_},
                {TagRightcontainer, &JSRightContainerValue::rightContainerClass_},
                {TagFix, &JSFixValue::fixClass_},
                {TagDialog, &JSDialogValue::dialogClass_},
            },
    };
}
