#include "html/view/charts/ScrolledPicture.h"

#include "html/view/core/View.h"
#include "html/view/core/native/ScrollView.h"

void showScrolledPicture(View& view, Extent content) {
    if (!view.sysView && view.isDisplayed() && !view.isHidden()) {
        const auto scroller = std::make_shared<ScrollView>(view.rect.GetCGRect());
        scroller->setWnd(WeakRef<Module>(&view));
        scroller->setBounces(false);
        view.sysView = scroller;
    }
    view.View::createSysView();
    if (view.sysView)
        static_cast<ScrollView&>(*view.sysView)
            .setContentSize({CGFloat(content.width), CGFloat(content.height)});
}
