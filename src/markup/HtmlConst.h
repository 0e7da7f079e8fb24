// The tables that turn the names of tags and attributes into the numbers of HtmlIds.h and back. They are
// built once and never change, so looking up needs no lock.
#pragma once

#include <algorithm>
#include <string_view>

#include "markup/HtmlIds.h"
#include "os/base/JRef.h"
#include "os/base/String.h"

/// One more than the highest number of a tag.
constexpr int TagCount = 1 + std::max({
#define TAG(id, number, name, kind) number,
#include "markup/HtmlTags.inc"
#undef TAG
                             });

class HtmlConst {
  public:
    static HtmlConst* getInstace();
    /// Kept for the client's shutdown; the tables hold nothing that must be freed.
    static void releaseInstance() {}

    /// Letter case doesn't count; "uixml" is another name for "html"; -1 for an unknown name.
    _HTMLID tagNameToId(const JRef<String*>& name) const { return name ? tagId(name->str()) : TagUnknown; }
    HtmlAttrId attrNameToId(const JRef<String*>& name) const {
        return name ? attrId(name->str()) : AttrUnknown;
    }
    /// The name that styles know a tag by. It is no inverse of tagNameToId: several tags, "label" and "li"
    /// among them, are "unknown" here, as is every number without a name.
    static const char* TagIdToName(int id);

    /// The name of a tag with a number, shared by all its elements.
    static const JRef<String*>& tagName(_HTMLID id);
    static _HTMLID tagId(std::string_view name);
    /// Silent for a number without a tag.
    static TagKind kindOf(int tag);
    /// Whether such an element holds others that are shown.
    static bool isContainer(int tag) { return kindOf(tag) >= TagKind::Box; }
    static HtmlAttrId attrId(std::string_view name);
};
