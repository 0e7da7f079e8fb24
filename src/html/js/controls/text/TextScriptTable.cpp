// What scripts know of texts and pictures.
#include "html/js/ScriptTable.h"
#include "html/js/controls/text/JSDisplayValues.h"

ScriptTable textScripts() {
    return {
        .controls =
            {
                {TagImg, &JSImgValue::imgClass_},
                {TagText, &JSAnchorValue::anchorClass_},
                {TagMarquee, &JSMarqueeValue::marqueeClass_},
            },
    };
}
