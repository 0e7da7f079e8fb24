// What a draft keeps of the fields in the rows of a list, beside the first box of each.
#pragma once

#include <map>
#include <string>

#include "html/view/form/Field.h"

struct RowsInDraft {
    struct Entry {
        std::string field;  // by its name within the row
        KeptValue kept;
    };
    std::multimap<std::string, Entry> entries = {};  // by what the draft calls the item

    /// Adds them behind the details that are there, of which none is empty.
    void writeTo(KeptValue& list) const;
    static RowsInDraft read(const KeptValue& list);
};
