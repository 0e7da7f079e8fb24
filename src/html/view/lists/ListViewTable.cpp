// The tags of lists.
#include "html/ViewTable.h"
#include "html/view/lists/ListView.h"

ViewTable listViews() {
    return {
        {TagList, make<ListView>},
    };
}
