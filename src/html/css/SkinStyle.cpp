#include "html/css/SkinStyle.h"

#include "html/HtmlPage.h"
#include "html/css/SkinManager.h"
#include "html/view/core/View.h"

JRef<SkinInfo*> SkinStyle::find(const View& view, int controlType) {
    const HtmlPage* page = view.getPage();
    const JRef<SkinInfo*> themed = page && page->theme ? page->theme->get(controlType) : nullptr;
    return themed ? themed : SkinManager::getInstance()->getControlSkinInfo(controlType, view.getAppId());
}

void SkinStyle::copy(const SkinInfo& skin, std::initializer_list<const char*> names, StyleMap& into) {
    for (const char* name : names) {
        const JRef<String*> value = skin.style.get(name);
        if (!isEmpty(value)) into.put(newString(name), value);
    }
}
