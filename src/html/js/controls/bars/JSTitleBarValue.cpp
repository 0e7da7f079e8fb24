#include "html/js/controls/bars/JSTitleBarValue.h"

#include "html/js/dom/ElementRows.h"
#include "html/js/dom/JSElementValue.h"
#include "html/view/bars/TitleBarView.h"
#include "markup/AttributeSet.h"

using enum ScriptProperty::Access;
using namespace ElementRows;

namespace {

using Side = TitleBarView::Button TitleBarView::*;

template <int Attribute>
ScriptProperty icon(const char* name, int number) {
    return {name, number, Enumerable, [](TitleBarView& bar) { return bar.getAttribute(Attribute); },
            [](TitleBarView& bar, ScriptArgument value) { bar.setIcon(Attribute, value.text()); }};
}

template <Side Button, int Attribute>
ScriptProperty caption(const char* name, int number) {
    return {name, number, Enumerable, [](TitleBarView& bar) { return (bar.*Button).caption; },
            [](TitleBarView& bar, ScriptArgument value) {
                (bar.*Button).caption = value.text();
                bar.attributes->setAttribute(Attribute, (bar.*Button).caption);
                bar.redrawSelf();
            }};
}

template <Side Button>
ScriptProperty isHidden(const char* name, int number) {
    return {name, number, Enumerable, [](TitleBarView& bar) { return (bar.*Button).isHidden; },
            [](TitleBarView& bar, ScriptArgument value) {
                (bar.*Button).isHidden = value.boolean(false);
                bar.redrawSelf();
            }};
}

}  // namespace

const ScriptClass JSTitleBarValue::titleBarClass_{
    .name = "titlebar",
    .base = &JSElementValue::elementClass_,
    .properties = {id(0),
                   {"objName", 1, ReadOnly, "titlebar"},
                   name(2),
                   {"title", 3, Enumerable, [](TitleBarView& bar) { return bar.title; },
                    [](TitleBarView& bar, ScriptArgument value) {
                        bar.title = value.text();
                        bar.redrawSelf();
                    }},
                   icon<AttrIcon>("icon // 'none' takes it away, as with ricon", 4),
                   icon<AttrClickicon>("clickicon", 5),
                   {"iconhref", 6, Enumerable, [](TitleBarView& bar) { return bar.getLeftBtnHref(); },
                    [](TitleBarView& bar, ScriptArgument value) { bar.setLeftBtnHref(value.text()); }},
                   icon<AttrRicon>("ricon", 7),
                   icon<AttrClickricon>("clickricon", 8),
                   {"riconhref", 9, Enumerable, [](TitleBarView& bar) { return bar.getRightBtnHref(); },
                    [](TitleBarView& bar, ScriptArgument value) { bar.setRightBtnHref(value.text()); }},
                   caption<&TitleBarView::left, AttrCaption>("caption", 10),
                   caption<&TitleBarView::right, AttrRcaption>("rcaption", 11),
                   isHidden<&TitleBarView::left>("ishideicon // whether the left button is missing", 12),
                   isHidden<&TitleBarView::right>("ishidericon // whether the right one is", 13)},
};
