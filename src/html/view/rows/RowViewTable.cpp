// The tags of list rows.
#include "html/ViewTable.h"
#include "html/view/rows/LineItemView.h"
#include "html/view/rows/ListItemView.h"

ViewTable rowViews() {
    return {
        {TagItem, make<ListItemView>},
        {TagListitem, make<OneLineItemView>, "oneline"},
        {TagListitem, make<TwoLineItemView>, "twoline"},
    };
}
