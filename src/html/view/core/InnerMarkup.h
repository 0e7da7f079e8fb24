// Reading and replacing the content of a block as markup text, for the page's scripts.
#pragma once

#include "html/view/core/BlockView.h"

namespace InnerMarkup {

/// The markup of the block's children.
JRef<String*> read(const BlockView& block);

/// Replaces the children by the views of the markup, which is read as the content of such a tag. False when
/// it can't be read: they stay.
bool replace(BlockView& block, const JRef<String*>& markup, const char* tag);

/// Adds views after or before the children, in the markup's order. Of a text that holds <wrapper> ...
/// </wrapper> only that stretch counts. False when there is no element in it.
bool append(BlockView& block, const JRef<String*>& markup, const char* wrapper, bool atHead);

/// Toggles find what they show and hide, after a block has come to the page in another way.
void bindToggles(const BlockView& added);

}  // namespace InnerMarkup
