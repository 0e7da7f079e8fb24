// What tables, rows and cells have in common: children of certain tags only, which scripts can move about,
// and backgrounds and frames.
#pragma once

#include <initializer_list>

#include "html/view/core/BlockView.h"
#include "markup/Element.h"
#include "markup/HtmlDocument.h"
#include "os/image/ImageExt.h"

namespace TableParts {

/// Makes the views of the child elements with these tags anew.
void createChildren(BlockView& block, std::initializer_list<int> tags);
/// The view of an empty element that belongs to no table yet.
JRef<View*> createDetached(HtmlPage* page, const char* tag);

/// False for a view that was removed, is of another page, or lies around the block.
bool mayHold(const BlockView& block, const View& child);
/// At an index of the block's child elements, with the style that it has there.
void insert(BlockView& block, const JRef<View*>& child, int index);
/// Takes the view and its element from their parents. The caller holds the view.
void detach(View& child);

/// The attribute for it, which has another name in apps of the new format; 0 when it isn't written.
int alignmentOf(const View& view);
int verticalAlignmentOf(const View& view);

/// Of the style, else of the "background" attribute.
JRef<ImageExt*> backgroundImageOf(View& view);
void paintBackground(Graphics& graphics, const RectExt& area, unsigned color, const JRef<ImageExt*>& image);

}  // namespace TableParts
