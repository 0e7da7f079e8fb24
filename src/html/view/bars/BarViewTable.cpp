// The tags of the bars of a page.
#include "html/ViewTable.h"
#include "html/view/bars/FooterView.h"
#include "html/view/bars/HeaderView.h"
#include "html/view/bars/TitleBarView.h"
#include "html/view/bars/TitleView.h"

ViewTable barViews() {
    return {
        {TagHeader, make<HeaderView>},
        {TagFooter, make<FooterView>},
        {TagTitlebar, make<TitleBarView>},
        {TagTitle, make<TitleView>},
    };
}
