#include "html/js/controls/text/JSDisplayValues.h"

#include "html/js/controls/form/FormRows.h"
#include "html/js/dom/JSElementValue.h"
#include "html/view/text/ImgView.h"
#include "html/view/text/LabelView.h"
#include "html/view/text/MarqueeView.h"
#include "markup/AttributeSet.h"
#include "markup/HtmlIds.h"
#include "os/global/AttributeLink.h"
#include "os/utils/Paths.h"

using enum ScriptProperty::Access;
using namespace ElementRows;

namespace {

template <auto Getter, auto Setter>
ScriptProperty imageText(const char* name, int number) {
    return {name, number, Enumerable, [](ImgView& image) { return (image.*Getter)(); },
            [](ImgView& image, ScriptArgument value) { (image.*Setter)(value.text()); }};
}

// All runs inside one link share its record.
JRef<AttributeLink*> linkOf(LabelView& text) {
    return jrefCast<AttributeLink*>(text.attributes->getAttribute(AttrLinkRecord));
}

JRef<String*> linkTarget(LabelView& text) {
    const JRef<AttributeLink*> link = linkOf(text);
    return Utils::getTargetType(link ? link->target : char{LinkTargetBlank});
}

void setLinkTarget(LabelView& text, ScriptArgument value) {
    const JRef<AttributeLink*> link = linkOf(text);
    if (!link) return;
    for (const char target : {LinkTargetSelf, LinkTargetBlank, LinkTargetParent, LinkTargetTop}) {
        if (value.text()->equals(Utils::getTargetType(target))) link->target = target;
    }
}

void setLinkAddress(LabelView& text, ScriptArgument value) {
    text.attributes->setAttribute(AttrHref, value.text());
    if (const JRef<AttributeLink*> link = linkOf(text)) link->link = value.text();
}

JRef<String*> number(int value) {
    return newString(std::to_string(value));
}

}  // namespace

const ScriptClass JSImgValue::imgClass_{
    .name = "img",
    .base = &JSElementValue::elementClass_,
    .properties = {imageText<&ImgView::getAlt, &ImgView::setAlt>("alt // writing it has no effect", 0),
                   id(1),
                   name(2),
                   imageText<&ImgView::getSrc, &ImgView::setSrc>("src", 3),
                   imageText<&ImgView::getClickSrc, &ImgView::setClickSrc>(
                       "clicksrc // the picture under a finger", 4),
                   imageText<&ImgView::getHref, &ImgView::setHref>("href", 5),
                   imageText<&ImgView::getTarget, &ImgView::setTarget>(Target, 6),
                   className(7),
                   {"objName", 8, ReadOnly, "image"}},
};

const ScriptClass JSAnchorValue::anchorClass_{
    .name = "anchor",
    .base = &JSElementValue::elementClass_,
    .properties = {{"href", 0, Enumerable,
                    [](LabelView& text) {
                        const JRef<AttributeLink*> link = linkOf(text);
                        return link ? link->link : String::nullString();
                    },
                    setLinkAddress},
                   id(1, "form // the same as id"),
                   id(2),
                   name(3),
                   {"innerHTML // plain text: write & and < as they are", 4, Enumerable,
                    [](LabelView& text) { return text.getValue(); },
                    [](LabelView& text, ScriptArgument value) { text.setValue(value.text()); }},
                   {Target, 5, Enumerable, linkTarget, setLinkTarget},
                   className(6),
                   {"objName", 7, ReadOnly, "anchor"}},
    .methods = {{"blur()", [](LabelView& text) { text.setFocus(false); }},
                {"focus()", [](LabelView& text) { text.setFocus(true); }},
                {"click()", [](LabelView& text) { text.imitateClick(); }}},
};

const ScriptClass JSMarqueeValue::marqueeClass_{
    .name = "marquee",
    .base = &JSElementValue::elementClass_,
    .properties =
        {
            id(0),
            name(1),
            {"behavior", 2, Enumerable, [](MarqueeView& marquee) { return marquee.behavior; },
             [](MarqueeView& marquee, ScriptArgument value) { marquee.setBehavior(value.text()); }},
            {"scrolldelay // milliseconds between two steps", 3, Enumerable,
             [](MarqueeView& marquee) { return number(marquee.scrollDelay); },
             [](MarqueeView& marquee, ScriptArgument value) { marquee.setScrollDelay(value.integer(0)); }},
            {"direction", 4, Enumerable, [](MarqueeView& marquee) { return marquee.direction; },
             [](MarqueeView& marquee, ScriptArgument value) { marquee.setDirection(value.text()); }},
            {"href", 5, Enumerable, [](MarqueeView& marquee) { return marquee.href; },
             [](MarqueeView& marquee, ScriptArgument value) { marquee.href = value.text(); }},
            {Target, 6, Enumerable,
             [](MarqueeView& marquee) { return marquee.target == LinkTargetSelf ? "_self" : "_blank"; },
             [](MarqueeView& marquee, ScriptArgument value) {
                 marquee.target = value.text()->equalsIgnoreCase("_self") ? LinkTargetSelf : LinkTargetBlank;
             }},
            {"loop", 7, Enumerable, [](MarqueeView& marquee) { return number(marquee.loop); },
             [](MarqueeView& marquee, ScriptArgument value) { marquee.loop = value.integer(0); }},
            className(8),
            {"objName", 9, ReadOnly, "marquee"},
        },
    .methods = {FormRows::blur(), FormRows::focus()},
};
