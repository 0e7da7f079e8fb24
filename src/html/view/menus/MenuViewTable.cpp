// The tags of menus.
#include "html/ViewTable.h"
#include "html/view/menus/MenuItemView.h"
#include "html/view/menus/MenuView.h"

ViewTable menuViews() {
    return {
        {TagMenu, make<MenuView>},
        {TagMenuitem, make<MenuItemView>},
    };
}
