#include "html/js/ControlClasses.h"

#include <unordered_map>

#include "html/js/ScriptTable.h"
#include "html/js/dom/JSElementValue.h"
#include "html/view/core/View.h"
#include "markup/ControlType.h"

namespace {

constexpr const ScriptClass* anyElement = &JSElementValue::elementClass_;

/// What holds for a view that no folder's table names.
const ControlRow DefaultRows[] = {
    {TagP2, nullptr},      {TagP, nullptr},      {TagMenu, nullptr},   {TagMarqueelist, nullptr},
    {TagJiugong, nullptr}, {TagRecord, nullptr}, {TagTitle, nullptr},  {TagStyle, nullptr},
    {TagLink, nullptr},    {TagInput, nullptr},  {TagObject, nullptr},
};

/// For each tag its rows in the order in which they are asked: those with a type first, the defaults last.
std::unordered_map<int, std::vector<ControlRow>> rowsByTag() {
    std::unordered_map<int, std::vector<ControlRow>> byTag;
    for (const ScriptTable& table : allScriptTables()) {
        for (const ControlRow& row : table.controls) {
            std::vector<ControlRow>& rows = byTag[row.tag];
            rows.insert(row.type ? rows.begin() : rows.end(), row);
        }
    }
    for (const ControlRow& row : DefaultRows) byTag[row.tag].push_back(row);
    return byTag;
}

}  // namespace

const ScriptClass* controlClass(View& view) {
    static const auto byTag = rowsByTag();
    const auto rows = byTag.find(view.getTagType());
    if (rows == byTag.end()) return anyElement;
    const JRef<String*> type = controlTypeOf(view.getTagType(), *view.getAttributes());
    for (const ControlRow& row : rows->second)
        if (!row.type || type->equals(row.type)) return row.scriptClass;
    return anyElement;
}
