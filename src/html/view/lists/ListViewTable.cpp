// The tags of lists and toggles.
#include "html/ViewTable.h"
#include "html/view/lists/ListView.h"
#include "html/view/lists/ToggleView.h"

ViewTable listViews() {
    return {
        {TagList, make<ListView>},
        {TagToggle, make<ToggleView>},
    };
}
