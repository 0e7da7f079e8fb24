#include "html/view/lists/RowsInDraft.h"

#include <algorithm>
#include <cstdlib>

#include "os/json/JsonNode.h"
#include "platform/device/NSFileManager.h"

// The text is an object with an array for each item. That has one for each field: name, text, number of files
// with the field's kind behind a space, and details.

void RowsInDraft::writeTo(KeptValue& list) const {
    JsonNode whole{JsonNode::Object, {}, {}, {}};
    for (const auto& [item, entries] : rows) {
        JsonNode& row = whole.children.emplace_back(JsonNode{JsonNode::Array, {}, escapeJson(item), {}});
        for (const auto& [field, kind, kept] : entries) {
            // A draft has all files of a list or nothing of it: one photo that is gone mustn't cost the rest.
            const auto isThere = [](const std::string& file) {
                return NSFileManager::fileExistsAtPath(file);
            };
            if (!std::ranges::all_of(kept.files, isThere)) continue;
            JsonNode& entry = row.children.emplace_back(JsonNode{JsonNode::Array, {}, {}, {}});
            const auto add = [&entry](const std::string& text) {
                entry.children.push_back({JsonNode::Text, escapeJson(text), {}, {}});
            };
            add(field);
            add(kept.text);
            add(std::to_string(kept.files.size()) + (kind.empty() ? "" : " " + kind));
            std::ranges::for_each(kept.details, add);
            list.files.insert(list.files.end(), kept.files.begin(), kept.files.end());
        }
    }
    list.text = whole.write();
}

RowsInDraft RowsInDraft::read(const KeptValue& list) {
    RowsInDraft draft;
    const JsonNode whole = JsonNode::parse(list.text).value_or(JsonNode());
    auto file = list.files.begin();
    for (const JsonNode& row : whole.children) {
        Row& entries = draft.rows.emplace(unescapeJson(row.label), Row())->second;
        for (const JsonNode& entry : row.children) {
            std::vector<std::string> texts;
            for (const JsonNode& each : entry.children) texts.push_back(each.plainText());
            if (texts.size() < 3) continue;  // pages can write the table
            KeptValue kept{.text = texts[1], .details = {texts.begin() + 3, texts.end()}};
            for (long left = std::atol(texts[2].c_str()); left > 0 && file != list.files.end(); --left)
                kept.files.push_back(*file++);
            const size_t space = texts[2].find(' ');
            const std::string kind = space == std::string::npos ? "" : texts[2].substr(space + 1);
            entries.push_back({texts[0], kind, std::move(kept)});
        }
    }
    return draft;
}
