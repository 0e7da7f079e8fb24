// What a draft keeps of the fields in the rows of a list.
#pragma once

#include <map>
#include <string>
#include <vector>

#include "html/view/form/Field.h"

struct RowsInDraft {
    struct Entry {
        std::string field;  // by its name within the row
        std::string kind;   // see kindInDraft; empty in drafts of earlier releases
        KeptValue kept;
    };
    using Row = std::vector<Entry>;
    /// By what the draft calls the item. Items alike share a name: theirs stand in the order of the items.
    std::multimap<std::string, Row> rows = {};

    /// As the list's text, and the files behind those that are there.
    void writeTo(KeptValue& list) const;
    static RowsInDraft read(const KeptValue& list);
};
