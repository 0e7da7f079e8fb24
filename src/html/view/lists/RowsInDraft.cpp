#include "html/view/lists/RowsInDraft.h"

#include <algorithm>
#include <cstdlib>

void RowsInDraft::writeTo(KeptValue& list) const {
    if (entries.empty()) return;
    std::vector<std::string>& into = list.details;
    into.emplace_back();  // they begin here
    for (const auto& [item, entry] : entries) {
        const auto& [text, files, details] = entry.kept;
        into.insert(into.end(),
                    {item, entry.field, text, std::to_string(files.size()), std::to_string(details.size())});
        into.insert(into.end(), details.begin(), details.end());
        list.files.insert(list.files.end(), files.begin(), files.end());
    }
}

RowsInDraft RowsInDraft::read(const KeptValue& list) {
    RowsInDraft rows;
    auto next = std::ranges::find(list.details, "");
    auto file = list.files.begin();
    if (next != list.details.end()) ++next;
    while (list.details.end() - next >= 5) {
        Entry entry{next[1], {.text = next[2]}};
        const long files = std::clamp(std::atol(next[3].c_str()), 0L, long(list.files.end() - file));
        const long details = std::clamp(std::atol(next[4].c_str()), 0L, long(list.details.end() - next - 5));
        entry.kept.files.assign(file, file + files);
        entry.kept.details.assign(next + 5, next + 5 + details);
        rows.entries.emplace(next[0], std::move(entry));
        file += files;
        next += 5 + details;
    }
    return rows;
}
