// Reading and replacing the content of a block as markup text, for the page's scripts.
#pragma once

#include "html/view/BlockView.h"

class HtmlDocument;

namespace InnerMarkup {

/// The markup of the block's children.
JRef<String*> read(const BlockView& block);

/// Replaces the children by the views of the markup. tag is the block's own tag name: a text that holds
/// <tag> ... </tag> is cut to that stretch. The document must live as long as the views.
void replace(BlockView& block, const JRef<String*>& markup, const char* tag, JRef<HtmlDocument*>& document);

/// Adds views after or before the children. False when the markup holds no element.
bool append(BlockView& block, const JRef<String*>& markup, const char* wrapper, bool atHead);

}  // namespace InnerMarkup
