// The tags of the bars of a page.
#include "html/ViewTable.h"
#include "html/view/bars/FooterView.h"
#include "html/view/bars/HeaderView.h"
#include "html/view/bars/PopPageTitleBarView.h"
#include "html/view/bars/TitleBarView.h"
#include "html/view/bars/TitleView.h"
#include "html/view/bars/menubar/MenuBarView.h"
#include "html/view/bars/radial/AnimationMenuView.h"
#include "html/view/bars/tabbar/TabBarView.h"

ViewTable barViews() {
    return {
        {TagHeader, make<HeaderView>},
        {TagFooter, make<FooterView>},
        {TagTitlebar, make<TitleBarView>},
        {TagTitle, make<TitleView>},
        {TagPoppagetitle, make<PopPageTitleBarView>},
        {TagTabbar, make<TabBarView>},
        {TagMenubar, make<MenuBarView>},
        {TagAnimationmenu, make<AnimationMenuView>},
    };
}
