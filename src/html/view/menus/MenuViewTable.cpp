// The tags of menus.
#include "html/ViewTable.h"
#include "html/view/menus/ContextMenuView.h"
#include "html/view/menus/JiuGongView.h"
#include "html/view/menus/MenuItemView.h"
#include "html/view/menus/MenuView.h"

ViewTable menuViews() {
    return {
        {TagContextmenu, make<ContextMenuView>},
        {TagJiugong, make<JiuGongView>},
        {TagMenu, make<MenuView>},
        {TagMenuitem, make<MenuItemView>},
    };
}
