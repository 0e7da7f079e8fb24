#include "html/view/menus/MenuItem.h"

#include "markup/Element.h"

MenuItem::MenuItem(const Element& element) {
    const AttributeSet& attributes = *element.getAttributes();
    caption = attributes.getAttribute_Str(AttrCaption, "");
    if (isEmpty(caption)) caption = element.getText();
    id = attributes.getAttribute_Str(AttrId, "");
    value = attributes.getAttribute_Str(AttrValue, "");
    style = attributes.getAttribute_Str(AttrStyle, "");
    onclick = attributes.getAttribute_Str(AttrOnclick, "");
    method = attributes.getAttribute_Str(AttrMethod, "get");
    target = attributes.getAttribute_Str(AttrTarget, "_blank");
    urltype = attributes.getAttribute_Str(AttrUrltype, "");
    filename = attributes.getAttribute_Str(AttrFilename, "");
    selected = attributes.getAttribute_Bool(AttrSelected, false);
    disabled = attributes.getAttribute_Bool(AttrDisabled, false);
    readonly = attributes.getAttribute_Bool(AttrReadonly, false);
    persistNormal = attributes.getAttribute_Bool(AttrIspersistnormal, false);
    multiple = attributes.getAttribute_Bool(AttrMultiple, false);
    display = !attributes.getAttribute_Str(AttrDisplay, "")->equalsIgnoreCase("none");
    addChildItems(element, options);
}

std::vector<Element*> MenuItem::entriesOf(const Element& menu) {
    std::vector<Element*> entries;
    for (int i = 0; i < menu.getElementCount(); ++i) {
        Element* child = menu.getElement(i);
        if (child->tagId != TagText && child->tagId != TagInline) entries.push_back(child);
    }
    return entries;
}

void MenuItem::addChildItems(const Element& menu, ArrayList& into) {
    for (const Element* entry : entriesOf(menu)) {
        const JRef<MenuItem*> item = new MenuItem(*entry);
        item->index = into.length();
        into.addElement(item);
    }
}
