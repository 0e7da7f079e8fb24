// The tag of lists with an index.
#include "html/ViewTable.h"
#include "html/view/indexbar/IndexbarView.h"

ViewTable indexbarViews() {
    return {{TagIndexbar, make<IndexbarView>}};
}
