// What scripts know of the bars of a page.
#include "html/js/ScriptTable.h"
#include "html/js/controls/bars/JSAnimationmenuValue.h"
#include "html/js/controls/bars/JSFooterValue.h"
#include "html/js/controls/bars/JSHeaderValue.h"
#include "html/js/controls/bars/JSMenuBarValue.h"
#include "html/js/controls/bars/JSTabBarValue.h"
#include "html/js/controls/bars/JSTitleBarValue.h"

ScriptTable barScripts() {
    return {
        .controls =
            {
                {TagHeader, &JSHeaderValue::headerClass_},
                {TagFooter, &JSFooterValue::footerClass_},
                {TagTitlebar, &JSTitleBarValue::titleBarClass_},
                {TagTabbar, &JSTabBarValue::tabBarClass_},
                {TagMenubar, &JSMenuBarValue::menuBarClass_},
                {TagAnimationmenu, &JSAnimationmenuValue::animationmenuClass_},
            },
    };
}
