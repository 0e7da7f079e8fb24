// What scripts know of the blocks that hold other elements.
#include "html/js/ScriptTable.h"
#include "html/js/controls/containers/JSContainerValues.h"
#include "html/js/controls/containers/JSDragRefreshViewValue.h"
#include "html/js/controls/containers/JSHDivValue.h"
#include "html/js/controls/containers/JSPageValue.h"
#include "html/js/controls/containers/JSScrollValue.h"
#include "html/js/controls/containers/JSSlidingContainerValue.h"
#include "html/js/controls/containers/JSSlidingItemValue.h"

ScriptTable containerScripts() {
    return {
        .controls =
            {
                {TagDiv, &JSDivValue::divClass_},
                {TagEdiv, &JSEDivValue::edivClass_},
                {TagBody, &JSBodyValue::bodyClass_},
                {TagLeftcontainer, &JSLeftContainerValue::leftContainerClass_},
                {TagRightcontainer, &JSRightContainerValue::rightContainerClass_},
                {TagFix, &JSFixValue::fixClass_},
                {TagDialog, &JSDialogValue::dialogClass_},
                {TagPage, &JSPageValue::pageClass_},
                {TagScroll, &JSScrollValue::scrollClass_},
                {TagHdiv, &JSHDivValue::hdivClass_},
                {TagDragrefresh, &JSDragRefreshViewValue::dragRefreshClass_},
                {TagSlidingcontainer, &JSSlidingContainerValue::slidingContainerClass_},
                {TagSlidingitem, &JSSlidingItemValue::slidingItemClass_},
            },
        .classes = {&JSHDivValue::hdivClass_, &JSSlidingItemValue::looseItemClass_},
    };
}
