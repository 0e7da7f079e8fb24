#include "html/js/controls/containers/JSContainerValues.h"

#include "html/js/controls/containers/ContainerRows.h"
#include "html/js/dom/ElementRows.h"
#include "html/js/dom/JSElementValue.h"
#include "html/view/containers/DialogView.h"
#include "html/view/containers/FixView.h"
#include "html/view/core/BodyView.h"

using enum ScriptProperty::Access;
using namespace ElementRows;

namespace {

/// A text of the dialog that is kept in a field and changed by a function.
template <auto Field, auto Setter>
ScriptProperty dialogText(const char* name, int number) {
    return {name, number, Enumerable, [](DialogView& dialog) { return dialog.*Field; },
            [](DialogView& dialog, ScriptArgument value) { (dialog.*Setter)(value.text()); }};
}

template <auto Field, auto Setter>
ScriptProperty dialogFlag(const char* name, int number) {
    return {name, number, Enumerable, [](DialogView& dialog) { return dialog.*Field; },
            [](DialogView& dialog, ScriptArgument value) { (dialog.*Setter)(value.boolean(false)); }};
}

/// A plain and an extended div differ in their names only.
ScriptClass divClassNamed(const char* kind) {
    return {
        .name = kind,
        .base = &JSElementValue::elementClass_,
        .properties = {id(0),
                       name(1),
                       innerHtml<DivView>(2),
                       className(3),
                       {"dir", 4, Enumerable},
                       {"lang", 5, Enumerable},
                       {"title", 6, Enumerable},
                       {"href", 7, Enumerable, [](DivView& div) { return div.getHref(); },
                        [](DivView& div, ScriptArgument value) { div.setHref(value.text()); }},
                       {Target, 8, Enumerable, [](DivView& div) { return div.getTarget(); },
                        [](DivView& div, ScriptArgument value) { div.setTarget(value.text()); }},
                       {"objName", 9, ReadOnly, kind}},
        .methods = {appendMethod<DivView>()},
    };
}

}  // namespace

const ScriptClass JSDivValue::divClass_ = divClassNamed("div");
const ScriptClass JSEDivValue::edivClass_ = divClassNamed("ediv");

const ScriptClass JSBodyValue::bodyClass_{
    .name = "body",
    .base = &JSElementValue::elementClass_,
    .properties = {className(0),
                   id(1),
                   {"title // shown nowhere: use document.title", 2, Enumerable,
                    [](BodyView& body) { return body.title; },
                    [](BodyView& body, ScriptArgument value) { body.title = value.text(); }},
                   {"objName", 3, ReadOnly, "body"},
                   innerHtml<TopLevelContainerView>(4)},
    .methods = {appendMethod<TopLevelContainerView>()},
};

const ScriptClass JSLeftContainerValue::leftContainerClass_{
    .name = "leftcontainer",
    .base = &JSElementValue::elementClass_,
    .properties = partOfPage("leftcontainer"),
    .methods = scrollingAnd({appendMethod<TopLevelContainerView>()}),
};

const ScriptClass JSRightContainerValue::rightContainerClass_{
    .name = "rightcontainer",
    .base = &JSElementValue::elementClass_,
    .properties = partOfPage("rightcontainer"),
    .methods = scrollingAnd({appendMethod<TopLevelContainerView>()}),
};

const ScriptClass JSFixValue::fixClass_{
    .name = "fix",
    .base = &JSElementValue::elementClass_,
    .properties = {id(0), innerHtml<FixView>(1), className(2), {"objName", 3, ReadOnly, "fix"}},
};

const ScriptClass JSDialogValue::dialogClass_{
    .name = "dialog",
    .base = &JSElementValue::elementClass_,
    .properties =
        {
            dialogFlag<&DialogView::showTitle, &DialogView::setShowTitle>("isshowtitle", 0),
            id(1),
            dialogText<&DialogView::title, &DialogView::setTitle>("title", 2),
            dialogText<&DialogView::icon, &DialogView::setIcon>("icon", 3),
            innerHtml<DivView>(4),
            dialogFlag<&DialogView::showFooter, &DialogView::setShowFooter>("isshowfooter", 5),
            dialogText<&DialogView::okText, &DialogView::setOkText>("oktext // of the button", 6),
            {"okhref", 7, Enumerable, [](DialogView& dialog) { return dialog.okHref; },
             [](DialogView& dialog, ScriptArgument value) { dialog.okHref = value.text(); }},
            dialogText<&DialogView::okTarget, &DialogView::setOkTarget>("oktarget", 8),
            dialogText<&DialogView::cancelText, &DialogView::setCancenText>("canceltext", 9),
            dialogText<&DialogView::cancelHref, &DialogView::setCancelHref>("cancelhref", 10),
            dialogText<&DialogView::cancelTarget, &DialogView::setCancelTarget>("canceltarget", 11),
            className(12),
            {"objName", 13, ReadOnly, "dialog"},
        },
    .methods = {{"show()", [](DialogView& dialog) { dialog.show(); }},
                {"hide()", [](DialogView& dialog) { dialog.hide(true); }}},
};
