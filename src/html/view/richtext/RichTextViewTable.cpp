// The tags of rich text and of blocks that are as wide as their content.
#include "html/ViewTable.h"
#include "html/view/richtext/EDivView.h"
#include "html/view/richtext/EFontView.h"

ViewTable richTextViews() {
    return {{TagEdiv, make<EDivView>}, {TagEfont, make<EFontView>}};
}
