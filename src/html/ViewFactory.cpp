#include "html/ViewFactory.h"

#include <array>

#include "html/MarkupNotes.h"
#include "html/ViewTable.h"
#include "markup/ControlType.h"
#include "markup/Element.h"
#include "markup/HtmlConst.h"

namespace {

/// For each tag its rows, those with a type before the one for all other types.
std::array<ViewTable, TagCount> rowsByTag() {
    std::array<ViewTable, TagCount> byTag;
    for (const ViewTable& table : allViewTables()) {
        for (const ViewRow& row : table) {
            ViewTable& rows = byTag[static_cast<size_t>(row.tag)];
            rows.insert(row.type ? rows.begin() : rows.end(), row);
        }
    }
    return byTag;
}

}  // namespace

View* ViewFactory::create(Element* element) {
    // Pages of ten thousand elements come through here.
    static const auto byTag = rowsByTag();
    if (!element || element->tagId >= TagCount) return nullptr;
    static const ViewTable noRows;
    const ViewTable& rows = element->tagId < 0 ? noRows : byTag[static_cast<size_t>(element->tagId)];
    if (!rows.empty() && !rows.front().type) return rows.front().make(element);

    const JRef<String*> type = controlTypeOf(element->tagId, *element->getAttributes());
    for (const ViewRow& row : rows)
        if (!row.type || type->equals(row.type)) return row.make(element);
    MarkupNotes::addViewless(*element, !rows.empty());
    return nullptr;
}
