// Which view stands for which tag. Every folder of views has one table of such rows; ViewTables.cpp lists
// them.
#pragma once

#include <vector>

#include "markup/HtmlIds.h"

class Element;
class View;

struct ViewRow {
    int tag;
    View* (*make)(Element*);
    /// In lower case; only for tags whose views differ by their "type". A row without one is for all others.
    const char* type = nullptr;
};

using ViewTable = std::vector<ViewRow>;

/// For rows: `{TagDiv, make<DivView>}`.
template <class V>
View* make(Element* element) {
    return new V(element);
}

/// The tables of all folders.
std::vector<ViewTable> allViewTables();
