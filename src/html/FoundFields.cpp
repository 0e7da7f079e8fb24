#include "html/FoundFields.h"

#include <algorithm>

#include "html/view/containers/paged/PageControlView.h"
#include "html/view/core/ViewTree.h"
#include "html/view/lists/ListView.h"
#include "markup/HtmlIds.h"

/// Another tab may have something of that name, and be there this time or not.
static std::string tabInDraft(const View& view) {
    auto* tab = viewAbove<PageControlView>(view);
    return tab && !isEmpty(tab->getID()) ? "\n\n" + tab->getID()->str() : "";
}

std::string nameInDraft(View& view) {
    if (!isEmpty(view.getID())) return view.getID()->str();
    const std::string name = view.getAttribute(AttrName)->str();
    if (name.empty()) return "";
    const bool isBox = dynamic_cast<BoxRole*>(&view);
    return tabInDraft(view) + "\n" + name + (isBox ? "\n" + view.getAttribute(AttrValue)->str() : "");
}

std::string kindInDraft(const JRef<String*>& ctrlName) {
    static constexpr std::string_view texts[] = {"",       "text",   "textarea", "autocompletetext",
                                                 "decode", "eselect"};
    static constexpr std::string_view ticks[] = {"checkbox", "switch", "item", "oneline", "twoline"};
    const std::string kind = ctrlName->trim()->toLowerCase()->str();
    if (std::ranges::count(texts, kind) > 0) return "text";
    return std::ranges::count(ticks, kind) > 0 ? "checkbox" : kind;
}

bool takesTick(View& field) {
    return dynamic_cast<BoxRole*>(&field) || field.getCtrlName()->equalsIgnoreCase("hidden");
}

static void findFields(View& view, std::vector<FoundField>& found, FieldNames& names) {
    if (auto* field = dynamic_cast<Field*>(&view)) {
        std::string name = nameInDraft(view);
        // A second text field may be called like a box with the value "2", which gets a number then.
        for (int number = name.empty() ? 1 : ++names[name]; number > 1; number = ++names[name])
            name += "\n" + std::to_string(number);
        found.push_back({&view, field, name});
    }
    const auto* list = dynamic_cast<ListView*>(&view);
    if (auto* block = dynamic_cast<BlockView*>(&view))
        for (const JRef<View*>& child : block->children)
            if (!list || !list->isTemplate(*child)) findFields(*child, found, names);
}

std::vector<FoundField> fieldsBelow(View* view, FieldNames* names) {
    std::vector<FoundField> found;
    FieldNames own;
    if (view) findFields(*view, found, names ? *names : own);
    return found;
}
