// The tag of trees.
#include "html/ViewTable.h"
#include "html/view/tree/TreeView.h"

ViewTable treeViews() {
    return {{TagTree, make<TreeView>}};
}
