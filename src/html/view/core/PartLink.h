// The link of one part of a view that has many, such as a tree's item or a run of rich text.
#pragma once

#include "os/base/String.h"

class Element;
class View;

struct PartLink {
    JRef<String*> href = String::nullString();
    JRef<String*> target = String::nullString();
    JRef<String*> urltype = String::nullString();
    JRef<String*> filename = String::nullString();  // under which a download is kept

    /// From the attributes of these names.
    static PartLink of(const Element& element);
    static PartLink of(const Element& element, int hrefId, int targetId, int urltypeId, int filenameId);
    /// Opens it for the view; an empty link opens nothing.
    void open(View& source) const;
};
