// Reading and replacing the content of a block as markup text, for the page's scripts.
#pragma once

#include "html/view/core/BlockView.h"
#include "markup/Element.h"
#include "markup/HtmlDocument.h"

namespace InnerMarkup {

/// Elements of a piece of markup. A view made from one holds the document; until then this record must.
struct Parsed {
    JRef<HtmlDocument*> document;
    std::vector<JRef<Element*>> elements;
};

/// Reads the markup as the content of such a tag, for views that adopt their children in their own way. The
/// elements name the owner's element as their parent, but aren't among its children yet. None for markup
/// with a fault.
Parsed parse(View& owner, const JRef<String*>& markup, const char* tag);
/// The same; of a text that holds <tag> ... </tag> only that stretch counts.
Parsed parseStretch(View& owner, const JRef<String*>& markup, const char* tag);

/// The markup of the block's children.
JRef<String*> read(const BlockView& block);

/// Replaces the children by the views of the markup, which is read as the content of such a tag.
void replace(BlockView& block, const JRef<String*>& markup, const char* tag);

/// Adds views after or before the children, in the markup's order. Of a text that holds <wrapper> ...
/// </wrapper> only that stretch counts. False when there is no element in it.
bool append(BlockView& block, const JRef<String*>& markup, const char* wrapper, bool atHead);

}  // namespace InnerMarkup
